import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createClipsHost } from '../../tests/drivers/fakeHosts/clipsHost.ts';
import { useClips } from '../store/clips/useClips.ts';
import { useEditor } from '../store/editor/useEditor.ts';
import type { MulticamHooks } from '../store/multicam/context.ts';
import { installMulticamMode } from '../store/multicam/multicamMode.ts';
import * as multicam from '../store/multicam/useMulticam.ts';
import { dismissToast, getToast, runToastAction } from '../store/shell/toast.ts';
import { useConfirm } from '../store/shell/useConfirm.ts';
import { installHandOvers, takeClip } from './handOvers.ts';

let hooks: MulticamHooks = {};
const mode = () => useEditor.getState().mode;
const settled = () => new Promise((resolve) => setTimeout(resolve, 20));

beforeEach(() => {
  createClipsHost();
  installMulticamMode();
  vi.spyOn(multicam, 'setMulticamHooks').mockImplementation((given) => {
    hooks = given;
  });
  installHandOvers();
});
afterEach(() => {
  useClips.getState().reset();
  multicam.useMulticam.getState().reset();
  dismissToast();
});

it.each([
  ['from another mode', 'edit', () => {}],
  [
    'while Clips exports',
    'multicam',
    () => useClips.setState({ sourcePath: '/talk.mp4', hash: 'talk', exporting: true }),
  ],
] as const)('an episode waits for its button %s', async (_, from, begin) => {
  useEditor.getState().setMode(from);
  begin();
  expect(await hooks.openInClips!('/episode.mp4', [])).toBeNull();
  expect([mode(), getToast()?.text, useClips.getState().sourcePath === '/episode.mp4']).toEqual([
    from,
    'The episode is ready.',
    false,
  ]);
  runToastAction();
  await settled();
  useConfirm.getState().answer(true);
  await settled();
  expect([mode(), useClips.getState().sourcePath]).toEqual(['clips', '/episode.mp4']);
});

it('an episode opens by itself where the user waits for it', async () => {
  useEditor.getState().setMode('multicam');
  await hooks.openInClips!('/episode.mp4', []);
  expect([mode(), useClips.getState().sourcePath]).toEqual(['clips', '/episode.mp4']);
});

it('cameras dropped on Edit replace those of Multi-cam only when the user says so', async () => {
  const { setCameras } = multicam.useMulticam.getState();
  const cameras = () => multicam.useMulticam.getState().cameras;
  setCameras(['/old/a.mp4', '/old/b.mp4']);
  useEditor.getState().setMode('edit');
  for (const [answer, left] of [
    [false, '/old/a.mp4'],
    [true, '/new/a.mp4'],
  ] as const) {
    const taking = takeClip(['/new/a.mp4', '/new/b.mp4'], false);
    expect(useConfirm.getState().req?.title).toBe('Replace every camera?');
    useConfirm.getState().answer(answer);
    await taking;
    expect([cameras()[0], mode()]).toEqual([left, answer ? 'multicam' : 'edit']);
  }
});
