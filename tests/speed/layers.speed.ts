/*
 * Compares two ways of turning caption states into stills, both on the same set of hidden browser
 * pages. One hands the whole output to renderOverlays, which spreads it over the pages and saves
 * the result; the other borrows a single page and captures state after state. A first render,
 * timed apart, bears the start of the browser, so that the rounds after it meet warm pages. The
 * rounds alternate the two ways, and the medians of their times per still are set against each
 * other.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { cpus, tmpdir } from 'node:os';
import { join } from 'node:path';
import { openHiddenDesk } from '../../desktop/hidden/hiddenDesk.ts';
import { captureLayers } from '../../main/overlayRender/captureLayers.ts';
import { createOverlayPages, pagesAtOnce } from '../../main/overlayRender/overlayPages.ts';
import { renderOverlays } from '../../main/overlayRender/renderOverlays.ts';
import { captionLayerStates } from '../../shared/caption/layerStates.ts';
import { TEMPLATES } from '../../shared/looks/builtInLooks.ts';
import type { OverlayOutput } from '../../shared/records/overlays.ts';

/** 150 caption stills, drawn and saved by all pages, against one page that captures one still at a time. */
const STILLS = 150;
const ROUNDS = 5;

const span = (at: number) => ({ start: at, end: at + 1 });
/**
 * Each phrase has its own number in its text, so no two stills look alike. It lasts one second and
 * counts as a single word, and with the animation set to none below it needs only one picture.
 */
const phrases = Array.from({ length: STILLS }, (_, at) => {
  const text = `we really won ${at}`;
  return { text, ...span(at), words: [{ text, ...span(at) }] };
});
const out: OverlayOutput = {
  ...{ id: 'a', baseVideo: '', outputPath: '', playW: 1080, playH: 1920, fps: 30, durationSec: 999 },
  caption: { style: { ...TEMPLATES[1]!.config.caption, anim: 'none' }, phrases },
};
const states = captionLayerStates(out.caption, out.fps);

/**
 * Sorts a copy, as the values are readonly. For an even count it takes the upper of the two middle
 * values.
 */
const median = (values: readonly number[]): number =>
  [...values].sort((a, b) => a - b)[Math.floor(values.length / 2)]!;
const timed = async (work: () => Promise<unknown>): Promise<number> => {
  const startedAt = performance.now();
  await work();
  return performance.now() - startedAt;
};

const folder = mkdtempSync(join(tmpdir(), 'tessary-speed-'));
const desktop = await openHiddenDesk('Tessary');
try {
  desktop.server.serveFolder('/', 'build/page');
  const fontsDir = join(process.cwd(), 'build/resources/engine/fonts');
  const pages = createOverlayPages({ desktop, fontsDir, fontCache: folder, count: pagesAtOnce() });
  // Kept out of the medians and printed on its own at the end.
  const start = await timed(() => renderOverlays(pages, { outputs: [{ ...out, id: 'first' }] }, folder));
  const together: number[] = [];
  const alone: number[] = [];
  for (let round = 0; round < ROUNDS; round++) {
    together.push((await timed(() => renderOverlays(pages, { outputs: [out] }, folder))) / STILLS);
    // Each round takes the next ten states, 0 to 9, then 10 to 19, up to 49 in the fifth, so the
    // single page never captures the same one twice. More rounds need enough stills to fill their
    // slices.
    const some = states.slice(round * 10, round * 10 + 10);
    const oneByOne = () =>
      pages.use([], async (page) => {
        // One state per call, each awaited before the next, keeps this side free of any gain from
        // batches or from other pages.
        for (const state of some) await captureLayers(page, { out, states: [state], spread: 1 });
      });
    alone.push((await timed(oneByOne)) / some.length);
  }
  const [ours, single] = [median(together), median(alone)];
  console.log(`${STILLS} caption stills on ${cpus().length} cores, ${pages.count} pages`);
  console.log(`  each still, drawn and saved:        ${ours.toFixed(1)} ms (wanted: 8 at most)`);
  console.log(`  one page, one still at a time:      ${single.toFixed(1)} ms`);
  console.log(`  ratio:                              ${(ours / single).toFixed(2)} (wanted: 0.20 at most)`);
  console.log(`  the first time, with the browser:   ${(start / 1000).toFixed(1)} s`);
} finally {
  // The desk closes before its folder goes, since the pages use that folder as their font cache.
  await desktop.close();
  rmSync(folder, { recursive: true, force: true });
}
