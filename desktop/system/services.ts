import type { SystemServices } from '../types.ts';
import { createBatteryProbe } from './battery.ts';
import { keepAwake } from './keepAwake.ts';
import type { Outside } from './outside.ts';

export function createSystemServices(name: string, outside: Outside): SystemServices {
  return {
    openPath: outside.open,
    async openExternal(url) {
      const error = await outside.open(url);
      if (error) throw new Error(error);
    },
    showItemInFolder: outside.reveal,
    canNotify: outside.canNotify,
    notify(options) {
      outside.notify(name, options).then(
        (clicked) => clicked && options.onClick?.(),
        () => {},
      );
    },
    keepAwake: (reason) => keepAwake(name, reason),
    onBattery: createBatteryProbe(),
  };
}
