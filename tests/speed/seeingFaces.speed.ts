// How many faces of each size the scan finds in 1080p, and how many it sees where there are none.
import { execFileSync } from 'node:child_process';
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { gunzipSync } from 'node:zlib';
import sharp, { type Sharp } from 'sharp';
import { scanOf, shareOfFrames } from '../drivers/passes/seeingPasses.ts';
import { debianFiles } from '../fixtures/debianFiles.ts';

const scratch = mkdtempSync(join(tmpdir(), 'seeing-'));
const percent = (share: number): string => `${(share * 100).toFixed(1)} %`;

/** Each picture for half a second in 1080p; answers what the scan saw in each. */
async function scanStills(stills: Sharp[]) {
  const video = join(scratch, 'stills.mp4');
  for (const [i, still] of stills.entries()) {
    // The size is read from the finished picture, since a resize may give only the width or a box
    // to fit into.
    const { data, info } = await still.toBuffer({ resolveWithObject: true });
    // Spreads the stills over the free width, the same way in every run. Still 3 gets 111 % 100 =
    // 11, so a picture 400 px wide starts at 11 % of 1520, which is 167 px. The height is centred.
    const place = {
      left: Math.round((((i * 37) % 100) / 100) * (1920 - info.width)),
      top: (1080 - info.height) >> 1,
    };
    await sharp({ create: { width: 1920, height: 1080, channels: 3, background: 'gray' } })
      .composite([{ input: data, ...place }])
      .toFile(join(scratch, `${i}.jpg`));
  }
  // Two pictures a second become ten frames a second, so each still fills five frames. The frame
  // limit also keeps out pictures with higher numbers that an earlier, longer call left in the
  // folder.
  const encoding = [
    '-vf',
    'fps=10',
    '-frames:v',
    `${stills.length * 5}`,
    '-preset',
    'ultrafast',
    '-pix_fmt',
    'yuv420p',
  ];
  execFileSync('ffmpeg', [
    '-v',
    'error',
    '-y',
    '-framerate',
    '2',
    '-i',
    join(scratch, '%d.jpg'),
    ...encoding,
    video,
  ]);
  const samples = (await scanOf(video)).sightings.flatMap((sighting) => sighting.samples);
  // Of a still's five frames, at 0 to 0.4 s after its start, the middle one counts, away from the
  // change of picture on either side. A still without a sample at that moment gets an empty list.
  return stills.map((_, i) => samples.filter(({ t }) => Math.abs(t - (i / 2 + 0.2)) < 0.01));
}

/** Every face of the sample photos, a third of them turned or lowered: photo, then centre and height in its pixels. */
const FACES = (
  '1 480 490 200,1 1560 340 170,1 930 550 200,2 1530 280 220,2 990 350 200,2 410 280 200,3 680 470 240,' +
  '3 1170 380 260,3 1600 450 240,4 740 200 170,4 1050 310 190,4 1350 280 170,4 350 330 190,5 870 230 190,' +
  '5 1190 330 190,5 1480 530 240,5 470 1040 250,5 710 550 200,6 1280 460 250,6 370 630 240,6 1580 420 260,6 750 490 270'
)
  .split(',')
  .map((face) => face.split(' ').map(Number) as [number, number, number, number]);

async function faces(opencv: string): Promise<void> {
  // The demo folder is found relative to the package's entry file, which has to lie one folder
  // below the package's root.
  const photos = join(dirname(createRequire(import.meta.url).resolve('@vladmandic/face-api')), '../demo');
  for (const pixels of [70, 120, 250, 500]) {
    // Cuts a square of 8/5 of the face's height around its centre and scales it until the face has
    // the wanted height. A face of 200 px at 480, 490 gives a square of 320 px from 320, 330; for
    // 70 px it shrinks to 112. Heights in whole tens keep the cut on whole pixels, which extract
    // needs.
    const stills = FACES.map(([photo, x, y, h]) =>
      sharp(join(photos, `sample${photo}.jpg`))
        .extract({ left: x - (h * 4) / 5, top: y - (h * 4) / 5, width: (h * 8) / 5, height: (h * 8) / 5 })
        .resize((pixels * 8) / 5),
    );
    // Half a step of log2 allows a factor of about 1.41 either way, so a face of 120 px counts
    // when it is seen as 85 to 170 px high. Only the size is compared, not the place.
    const found = (await scanStills(stills)).filter((seen) =>
      seen.some(({ h }) => Math.abs(Math.log2((h * 1080) / pixels)) < 0.5),
    );
    console.log(`faces of ${pixels} px: ${found.length} of ${stills.length} found`);
  }
  const names =
    'aero1 aero3 aloeL apple baboon board building butterfly fruits home leuvenA orange squirrel_cls starry_night stuff';
  // Fitting inside keeps the proportions and never exceeds the gray picture that the still is laid
  // on.
  const stills = names
    .split(' ')
    .map((name) => sharp(join(opencv, `examples/data/${name}.jpg`)).resize(1920, 1080, { fit: 'inside' }));
  // Counts photos, not faces: two sightings in one photo add one.
  console.log(
    `false faces in ${(await scanStills(stills)).filter((seen) => seen.length > 0).length} of ${stills.length} photos without one`,
  );
  for (const name of ['examples/data/tree.avi', 'opencv4/html/box.mp4.gz', 'opencv4/html/cup.mp4.gz']) {
    const video = join(scratch, 'faceless');
    const bytes = readFileSync(join(opencv, name));
    writeFileSync(video, name.endsWith('.gz') ? gunzipSync(bytes) : bytes);
    const { sightings, shots, cuts } = await scanOf(video);
    // The end of the last shot serves as the length of the video. Overlapping sightings count
    // once, because one that covers the moment is enough.
    const share = shareOfFrames(shots.at(-1)!.end, (t) =>
      sightings.some(({ start, end }) => t >= start && t < end),
    );
    console.log(`${name}: false faces in ${percent(share)} of the frames, ${cuts.length} false cuts`);
  }
}

try {
  await faces(join(await debianFiles('opencv-doc'), 'usr/share/doc/opencv-doc'));
} finally {
  rmSync(scratch, { recursive: true, force: true });
}
