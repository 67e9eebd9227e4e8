/*
 * Runs the built layers command as a separate Node process and inspects what it leaves on disk. A
 * request with a single caption goes in as JSON, and the manifest that comes out leads to the
 * picture whose pixels are checked. The build must exist beforehand, since the command is taken
 * from the build folder.
 */
import { execFile } from 'node:child_process';
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { promisify } from 'node:util';
import sharp from 'sharp';
import { expect, onTestFinished, test } from 'vitest';
import { groupPhrases } from '../../shared/caption/phrases.ts';
import { caption0 } from '../../shared/looks/defaultLooks.ts';
import type { OverlayManifest, OverlayOutput } from '../../shared/records/overlays.ts';

const COMMAND = fileURLToPath(new URL('../../build/host/layers.mjs', import.meta.url));

test('the layers command leaves pictures and their manifest, with no editor running', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'tessary-layers-'));
  // Registered before the command runs, so the folder goes away even if a later step fails.
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  const out: OverlayOutput = {
    ...{ id: 'a', baseVideo: '', outputPath: '', playW: 1080, playH: 1920, fps: 30, durationSec: 2 },
    caption: { style: caption0(), phrases: groupPhrases([{ text: 'hello', start: 0, end: 1 }]) },
  };
  writeFileSync(join(folder, 'request.json'), JSON.stringify({ outputs: [out] }));
  // Both names are relative, so the command has to resolve them against its working directory.
  await promisify(execFile)(process.execPath, [COMMAND, 'request.json', 'layers'], { cwd: folder });

  const manifest: OverlayManifest = JSON.parse(
    readFileSync(join(folder, 'layers/overlays.manifest.json'), 'utf8'),
  );
  const { captions, captionBand } = manifest.outputs[0]!;
  expect(captions).toEqual([{ png: expect.stringMatching(/layers.a_caption_0000\.png$/), start: 0, end: 1 }]);
  const { data, info } = await sharp(captions[0]!.png)
    .extractChannel('alpha')
    .raw()
    .toBuffer({ resolveWithObject: true });
  // The picture spans the full width of the frame but is only as tall as the caption band.
  expect([info.width, info.height]).toEqual([1080, captionBand!.h]);
  // Transparent first and last pixels and full opacity somewhere between them: there is text, and
  // no background fills the picture.
  expect([data[0], data.at(-1), data.includes(255)]).toEqual([0, 0, true]);
});
