import { useEditor } from '../../../renderer/store/editor/useEditor.ts';
import type { ProjectDraft, ProjectMode } from '../../../shared/records/projectFile.ts';
import { highlightOf } from './highlightOf.ts';

const WORDS = ['It', 'costs', 'a$&b', '$1', 'today'].map((text, at) => ({
  text,
  start: at * 0.5,
  end: at * 0.5 + 0.4,
}));
const EDITS = { overrides: { '0|It': 'This' }, hidden: [], cut: ['500|costs'], cutGaps: [] };
const ZOOM = { id: 'z1', start: 1, end: 2, scale: 1.2, ease: 'snap', origin: 'user' } as const;

const queue = {
  sectionVersion: 1,
  queue: [
    {
      ...{ mediaId: 'm1', name: 'talk.mp4', durationSec: 4, trim: { start: 0, end: 3 }, wordEdits: EDITS },
      ...{
        zooms: [ZOOM],
        title: { text: 'Own title', mode: 'user' },
        sourceDims: { width: 320, height: 180 },
      },
      pieces: [
        { id: 'a', start: 2, end: 3 },
        { id: 'b', start: 0, end: 1.5 },
      ],
    },
  ],
  previews: [
    {
      words: WORDS.map(({ text, ...span }) => ({ word: text, ...span })),
      title: 'Heard',
      paid: { start: 0, end: 4 },
    },
  ],
};

const SECTIONS: Partial<Record<ProjectMode, object>> = {
  edit: queue,
  bulk: queue,
  multicam: { sectionVersion: 1, cameras: ['m1'], controls: {}, mix: {} },
  clips: {
    project: {
      ...{
        version: 6,
        words: WORDS,
        wordOverrides: EDITS.overrides,
        hiddenWords: [],
        cutWords: EDITS.cut,
        cutGaps: [],
      },
      ...{ autoCutWords: [], autoCutGaps: [], runSeq: 1, createdAt: '2026-01-01', updatedAt: '2026-01-02' },
      highlights: [{ ...highlightOf('h1', 0, 3.5), zooms: [ZOOM] }],
      source: { mediaId: 'm1', durationSec: 4 },
    },
  },
};

/** A small project of one video of four seconds, with a little of every kind of work in it. */
export const draftOf = (mode: ProjectMode, video = '/videos/talk.mp4'): ProjectDraft => ({
  format: 'tessary-project',
  version: 1,
  mode,
  look: useEditor.getState().getLook(),
  media: [{ id: 'm1', path: video, name: 'talk.mp4', hash: null }],
  [mode]: structuredClone(SECTIONS[mode]),
});

/** The same as the host would write it. */
export function fileOf(mode: ProjectMode, video?: string) {
  const draft = draftOf(mode, video);
  const media = draft.media.map((entry) => ({ ...entry, rel: null, size: 0, mtimeMs: 0 }));
  return { ...draft, app: '0.1.0', savedAt: '2026-01-02', owner: null, media };
}

/** A copy with one value replaced, or removed when it is undefined: `withValue(file, 'edit.queue.0.name', 7)`. */
export function withValue<T>(record: T, path: string, value: unknown): T {
  const copy = structuredClone(record);
  const keys = path.split('.');
  const holder = keys
    .slice(0, -1)
    .reduce<Record<string, unknown> | undefined>(
      (at, key) => Object(at)[key],
      copy as Record<string, unknown>,
    );
  if (typeof holder === 'object' && holder !== null) holder[keys.at(-1)!] = value;
  return JSON.parse(JSON.stringify(copy));
}
