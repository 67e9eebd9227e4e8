/*
 * Runs the street export, its bar, the interview wizard and the project section on the real
 * stores, with the host bridge and the job API faked. Before each test three interviews are
 * dropped and the wizard is confirmed with a title and a question. A test then only sets the cut
 * it needs and makes a fake fail where that is the point.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { StreetJob } from '../../../shared/records/renderJob.ts';
import { createStreetHost, interview } from '../../../tests/drivers/fakeHosts/streetHost.ts';
import { api } from '../../lib/api/api.ts';
import { createMediaTable } from '../../lib/projects/mediaTable.ts';
import { streetBar } from '../../lib/street/exportRules.ts';
import { useEditor } from '../editor/useEditor.ts';
import { useRender } from '../exports/useRender.ts';
import { exportVideo } from './exportStreet.ts';
import { streetProject } from './streetProject.ts';
import { useStreet } from './useStreet.ts';
import { useStreetInterview } from './useStreetInterview.ts';

const street = useStreet.getState;
const setup = useStreetInterview.getState;
let jobCount = 0;

/**
 * Adds the export calls to the street host's bridge and puts it on `window`. The members made with
 * `vi.fn` can be given other answers by single tests.
 */
function createHost() {
  const members = {
    outputDir: async () => '/out',
    pickSavePath: vi.fn(async (path: string): Promise<string | null> => path),
    getSessionToken: vi.fn(async () => 'credential'),
    startRender: vi.fn(async (_job: StreetJob) => 'run-1'),
    imageDataUrl: async (path: string) => `data:${path}`,
  };
  const bridge = Object.assign(createStreetHost().bridge, members);
  vi.stubGlobal('window', {
    lumvex: bridge,
    lumvexExtras: {
      runEnding: async () => null,
      prepareExport() {},
      freeVideoPath: async (path: string) => path,
    },
  });
  return bridge;
}

/** Each piece is the number of its interview, its start and its end. */
const cutTo = (...pieces: [number, number, number][]) =>
  useStreet.setState(({ sources }) => ({
    timeline: pieces.map(([source, start, end], index) => ({
      id: `${index}`,
      sourceId: sources[source]!.id,
      start,
      end,
    })),
  }));

let host = createHost();
beforeEach(async () => {
  vi.useFakeTimers();
  // Made anew for each test, since some tests leave its mocks rejecting.
  host = createHost();
  vi.spyOn(api, 'baseUrl', 'get').mockReturnValue('');
  vi.spyOn(api, 'startJob').mockImplementation(async () => ({ jobId: `job-${++jobCount}` }) as never);
  vi.spyOn(api, 'releaseJob').mockResolvedValue({ state: 'refunded', refunded: 5 } as never);
  await street().dropSources(['a', 'b', 'c'].map((name) => interview(name)));
  // Timers are fake, so this lets the work that dropping has left pending run before the wizard is
  // filled in.
  await vi.advanceTimersByTimeAsync(0);
  setup().setOptions({ questionTitle: 'Town', questionText: ' Why? ' });
  setup().confirm();
});
// The stores outlive a test, so the interviews, the wizard and the render card are cleared for the
// next one.
afterEach(() => {
  street().reset();
  setup().reset();
  useRender.getState().dismiss();
  vi.restoreAllMocks();
  vi.useRealTimers();
});

it('is asked for once, though its button is pressed again before the save dialog comes', async () => {
  cutTo([0, 0, 1]);
  // The second call begins before the first has its save path. One run id and one null show that
  // only a single export went through.
  expect(await Promise.all([exportVideo(), exportVideo()])).toEqual(['run-1', null]);
});

it('sends the interviews that the cut shows in list order, and the pieces in playing order', async () => {
  // The first interview isn't in the cut, so the indexes shift: in the job, interview 1 becomes
  // source 0 and interview 2 becomes source 1.
  cutTo([2, 4, 6], [1, 0, 1.1]);
  useEditor.setState({ resolution: '4k' });
  expect(await exportVideo()).toBe('run-1');
  // The pieces last 2 s and 1.1 s, together 3.1 s, and the price is asked for 4 whole seconds.
  expect(api.startJob).toHaveBeenCalledWith(expect.objectContaining({ mode: 'street', durationSec: 4 }));
  const [job] = host.startRender.mock.lastCall!;
  // The chosen 4k comes out as 1080p, and the question has lost the spaces around it.
  expect(job).toMatchObject({
    ...{ input: '/b', inputs: ['/b', '/c'], outputPath: '/out/street-interview.mp4', resolution: '1080p' },
    segments: [
      { source: 1, start: 4, end: 6 },
      { source: 0, start: 0, end: 1.1 },
    ],
    title: { enabled: true, mode: 'user', text: 'Why?' },
    streetTitle: { text: 'Town' },
    watermark: null,
    reframeTimelines: [{ width: 1920 }, { width: 1920 }],
  });
  // Words move from interview time to cut time. The first piece starts at 4 s, so `w4` lands on 0
  // and `w5` on 1; the second piece follows after 2 s, which is where `w0` lands.
  expect(job.words?.slice(0, 3).map(({ text, start }) => `${text} ${start}`)).toEqual([
    'w4 0',
    'w5 1',
    'w0 2',
  ]);

  // The question still has its text, so only the editor's switch can turn the title off here.
  useEditor.setState(({ title }) => ({ title: { ...title, enabled: false } }));
  await exportVideo();
  expect(host.startRender.mock.lastCall![0].title.enabled).toBe(false);
});

// Each row holds a name, what goes wrong, the expected error and how often the job is handed back.
// The long cut is 31 pieces of 20 s, so 620 s against a limit of 600. Closing the save dialog is
// no error, hence the null.
it.each<[string, () => unknown, RegExp | null, number]>([
  ['an empty cut', () => cutTo(), /LMX-STREET-7001/, 0],
  ['too long a cut', () => cutTo(...Array(31).fill([0, 0, 20])), /up to 10 minutes.*7002/, 0],
  ['a closed save dialog', () => host.pickSavePath.mockResolvedValue(null), null, 0],
  ['a refused job', () => vi.mocked(api.startJob).mockRejectedValue(new Error('down')), /down/, 0],
  ['a lost credential', () => host.getSessionToken.mockRejectedValue(new Error('lost')), /lost.*5/, 1],
  ['a host that fails', () => host.startRender.mockRejectedValue(new Error('broken')), /broken.*5/, 1],
])('%s starts nothing and keeps no tokens', async (_, arrange, error, handBacks) => {
  arrange();
  expect(await exportVideo()).toBeNull();
  expect(street()).toMatchObject({ rendering: false, error: error && expect.stringMatching(error) });
  expect(useRender.getState().status).toBe('idle');
  // Only the last two rows fail after `startJob` has made a job, so only they have one to release,
  // and their message names the 5 refunded tokens.
  expect(api.releaseJob).toHaveBeenCalledTimes(handBacks);
});

// The limit itself is allowed: 600 s can be exported and 600.001 s can't. A partly heard interview
// counts as heard, while one with an error holds the export back.
it.each([
  [[], 0, { blocked: 'Drop your interviews', job: null }],
  [['ready', 'transcribing'], 9, { working: 'Listening…', job: null }],
  [['ready', 'error'], 9, { label: 'Try again', blocked: null, isHeard: false, job: null }],
  [['ready', 'partial'], 600, { label: 'Export video', job: { durationSec: 600 } }],
  [['ready'], 600.001, { blocked: 'Cut to 10 min to export', job: null }],
  [['ready'], 0, { blocked: 'Nothing in the cut', job: null }],
] as const)('the bar for %j and %d s', (statuses, cutSec, expected) => {
  expect(streetBar(statuses, cutSec, false)).toMatchObject(expected);
});

it('a cancelled wizard brings back the picture that it opened with, and an incomplete one stays open', () => {
  setup().setReferenceImage('/a.png', 'data:a');
  setup().openDialog();
  setup().setReferenceImage('/b.png', 'data:b');
  // A title of one space counts as missing, so the confirm below leaves the dialog open.
  setup().setOptions({ questionTitle: ' ' });
  setup().confirm();
  expect(setup().dialogOpen).toBe(true);
  setup().cancelDialog();
  expect(setup()).toMatchObject({
    previewUrl: null,
    options: { questionTitle: 'Town', referenceImagePath: '/a.png' },
  });
});

it.each([
  ['/a.png', '/a.png'],
  ['//server/a.png', null],
])('a project section comes back on other files, with the picture %s as %s', async (picture, reopened) => {
  cutTo([2, 4, 6], [0, 0, 1]);
  setup().setReferenceImage(picture, null);
  // The clone cuts the section loose from the live stores before they are reset, and would throw
  // on a value that can't be copied, such as a function.
  const section = structuredClone(streetProject.build(createMediaTable()));
  streetProject.reset();
  setup().reset();
  const paths = new Map(['m1', 'm2', 'm3'].map((id) => [id, `/moved/${id}`]));
  await streetProject.apply(section, { paths, ownerMatches: true, handle: '' });
  expect(street().sources.map(({ path, hash }) => `${path} ${hash}`)).toEqual([
    '/moved/m1 m1',
    '/moved/m2 m2',
    '/moved/m3 m3',
  ]);
  // Only the last letter of the source id is compared, and it names the interview. The playing
  // order survives, and interview b comes back although no piece uses it.
  expect(street().timeline.map(({ sourceId, start }) => `${sourceId.at(-1)} ${start}`)).toEqual([
    'c 4',
    'a 0',
  ]);
  expect(setup().options).toMatchObject({ questionTitle: 'Town', referenceImagePath: reopened });
});
