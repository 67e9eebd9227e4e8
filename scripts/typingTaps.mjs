// Makes the typing sound: eight different key taps of 0.05 s, back to back, as 16-bit mono at 48 kHz.
const RATE = 48_000;
const SLOT = 2_400;
const TAPS = 8;

/** The same sound on every machine. */
const noiseFrom = (seed) => () => {
  seed = (Math.imul(seed, 1_664_525) + 1_013_904_223) >>> 0;
  return seed / 2 ** 31 - 1;
};

/** A ringing body: what a short knock sounds like on wood, plastic or metal. */
function resonator(hz, decaySec) {
  const radius = Math.exp(-1 / (decaySec * RATE));
  const turn = 2 * radius * Math.cos((2 * Math.PI * hz) / RATE);
  let last = 0;
  let before = 0;
  return (input) => {
    const output = (1 - radius) * input + turn * last - radius * radius * before;
    before = last;
    last = output;
    return output;
  };
}

const atPeak = (samples, peak) => {
  const loudest = samples.reduce((most, sample) => Math.max(most, Math.abs(sample)), 0);
  return samples.map((sample) => (sample / loudest) * peak);
};

function tap(index) {
  const noise = noiseFrom(index * 7_919 + 17);
  const pitch = 1 + 0.14 * noise();
  // The key goes down, and a moment later hits the board.
  const strike = Array.from({ length: SLOT }, (_, at) => {
    const down = Math.exp(-at / RATE / 0.0008);
    const bottom = at > 340 ? 0.55 * Math.exp(-(at - 340) / RATE / 0.0012) : 0;
    return noise() * (down + bottom);
  });
  const bodies = [
    [strike, 0.3],
    [strike.map(resonator(2_700 * pitch, 0.0028)), 0.75],
    [strike.map(resonator(5_400 * pitch, 0.0014)), 0.45],
    [strike.map(resonator(310 * pitch, 0.006)), 0.28],
  ].map(([samples, level]) => atPeak(samples, level));
  // Silent at its end: a tap is cut off there.
  const mixed = strike.map(
    (_, at) => bodies.reduce((sum, body) => sum + body[at], 0) * Math.min(1, (SLOT - 1 - at) / 480),
  );
  return atPeak(mixed, 0.42 + 0.07 * noise());
}

export function typingTaps() {
  const samples = Array.from({ length: TAPS }, (_, index) => tap(index)).flat();
  const data = Buffer.alloc(44 + samples.length * 2);
  data.write('RIFF', 0);
  data.writeUInt32LE(data.length - 8, 4);
  data.write('WAVEfmt ', 8);
  data.writeUInt32LE(16, 16);
  data.writeUInt16LE(1, 20);
  data.writeUInt16LE(1, 22);
  data.writeUInt32LE(RATE, 24);
  data.writeUInt32LE(RATE * 2, 28);
  data.writeUInt16LE(2, 32);
  data.writeUInt16LE(16, 34);
  data.write('data', 36);
  data.writeUInt32LE(samples.length * 2, 40);
  for (const [at, sample] of samples.entries()) data.writeInt16LE(Math.round(sample * 32_767), 44 + at * 2);
  return data;
}
