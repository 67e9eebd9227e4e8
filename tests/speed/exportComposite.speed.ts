// Pass "composite" with cuts, a moving crop, captions, title, watermark, grade and music, against the bare limit.
import { median } from '../../shared/framing/median.ts';
import { bareLimit, composite, heavyJob, makeFootage } from '../drivers/heavyExport.ts';

const ROUNDS = 3;

await makeFootage();
const ratios: number[] = [];
const cpuRatios: number[] = [];
// Alternating: other programs disturb both alike.
for (let round = 0; round < ROUNDS; round++) {
  const ours = await composite(heavyJob(60));
  const bare = await bareLimit(ours.outputSec);
  ratios.push(ours.sec / bare.sec);
  cpuRatios.push(ours.cpuSec / bare.cpuSec);
  console.log(`  composite ${ours.sec.toFixed(1)} s, bare limit ${bare.sec.toFixed(1)} s`);
}
console.log(`pass "composite", everything on, to the bare limit: ${median(ratios).toFixed(2)} (at most 1.1)`);
console.log(`the same in processor time: ${median(cpuRatios).toFixed(2)}`);
