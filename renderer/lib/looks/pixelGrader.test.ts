/*
 * Grades one pixel for each case and compares the exact bytes.
 */
import { expect, it } from 'vitest';
import { IDENTITY_LOOK } from '../../../shared/looks/pictureLook.ts';
import type { PictureLook } from '../../../shared/records/looks.ts';
import { pixelGrader } from './pixelGrader.ts';

const fill = (mode: PictureLook['fill']['mode']) => ({
  fill: { on: true, hex: '#FF0000', opacity: 0.5, mode },
});

// Exposure 1.6 takes 200 past full, where it is held at 1, so contrast 0.5 gives (1 − 0.5) × 0.5 +
// 0.5 = 0.75, or 191.
it.each<[Partial<PictureLook>, number[]]>([
  [{}, [200, 100, 0]],
  [{ exposure: 1.6, contrast: 0.5 }, [191, 144, 64]],
  [{ saturation: 0 }, [114, 114, 114]],
  [{ saturation: 2 }, [255, 86, 0]],
  [fill('multiply'), [200, 50, 0]],
  [fill('overlay'), [227, 50, 0]],
])('grades a pixel with %j', (change, graded) => {
  const pixels = Uint8ClampedArray.of(200, 100, 0, 255);
  pixelGrader({ ...IDENTITY_LOOK, ...change })(pixels);
  expect([...pixels]).toEqual([...graded, 255]);
});
