// The program that `startRecogniser` runs: it answers each sound with what is said in it.
import { loadRecogniser } from './loadRecogniser.ts';

const loading = loadRecogniser();

process.on('message', async (samples: Float32Array) => {
  process.send?.(await (await loading)(samples));
  // The collector doesn't see the models' results, and would let hundreds of megabytes of them pile up.
  globalThis.gc?.();
});
process.on('disconnect', () => process.exit());
