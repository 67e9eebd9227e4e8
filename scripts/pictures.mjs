// `npm run pictures`: makes the README's pictures anew.
import { buildAll } from './build.mjs';
import { runProgram } from './runProgram.mjs';
import { setUp } from './setup.mjs';

await setUp('test');
await buildAll();
process.exitCode = (await runProgram('tests/pictures/readmePictures.ts')) ?? 1;
