import { existsSync } from 'node:fs';
import { join } from 'node:path';
import type { DesktopApp } from '../../../desktop/types.ts';
import { getLogger } from '../../logging/logger.ts';

export type ToolName = 'ffmpeg' | 'ffprobe';

interface BinPlaces {
  platform: NodeJS.Platform;
  resourcesPath: string | null;
  devBinDir: string;
  packaged: boolean;
  exists: (path: string) => boolean;
  onPathFallback: (name: ToolName, bundled: string) => void;
}

/** The program that ships with the app, else the developer's, else whatever the system finds by its name. */
function resolveBin(name: ToolName, places: BinPlaces): string {
  const { platform, resourcesPath, devBinDir, packaged, exists, onPathFallback } = places;
  const file = platform === 'win32' ? `${name}.exe` : name;
  const bundled = join(resourcesPath ?? '', 'engine', 'bin', file);
  if (resourcesPath && exists(bundled)) return bundled;
  const own = join(devBinDir, file);
  if (exists(own)) return own;
  if (packaged) onPathFallback(name, bundled);
  return name;
}

/** Looks anew at every use: a tool that is added or removed is noticed at the next run. */
export function createToolPaths({
  platform,
  resourcesPath,
  isPackaged,
}: Pick<DesktopApp, 'platform' | 'resourcesPath' | 'isPackaged'>): (name: ToolName) => string {
  const reported = new Set<ToolName>();
  const places: BinPlaces = {
    platform,
    resourcesPath,
    // In a source tree the resources are built into "build/resources".
    devBinDir: join(resourcesPath, '../../engine/bin'),
    packaged: isPackaged,
    exists: existsSync,
    onPathFallback(name, bundled) {
      if (reported.has(name)) return;
      reported.add(name);
      getLogger('bins').error(
        `[LMX-SYS-5004] bundled ${name} is missing — falling back to "${name}" on PATH`,
        { bundled },
      );
    },
  };
  return (name) => resolveBin(name, places);
}
