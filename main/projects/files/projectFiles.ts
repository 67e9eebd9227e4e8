/*
 * Opens, saves and rewrites project files for a page that names an open project by its handle.
 * Opening and saving as each build a `HandleEntry` and issue a handle for it; `write` looks the
 * entry up again, so it needs one of those two first. A text from the page becomes a checked
 * draft, is completed from the entry and the owner, serialised, and then put on disk. Successive
 * writes share the entry: its path, mode, account, known media facts and the stamp of the version
 * last read or written. Reads and writes of a path take turns in its lane.
 */
import { existsSync } from 'node:fs';
import { dirname, join, parse, resolve } from 'node:path';
import type { DesktopWindow, Dialogs } from '../../../desktop/types.ts';
import { bounded } from '../../../shared/general/bounded.ts';
import { isStr } from '../../../shared/general/typeGuards.ts';
import { MOST_NAME_BYTES, withinBytes } from '../../../shared/general/withinBytes.ts';
import { hasMediaExt } from '../../../shared/media/extensions.ts';
import {
  FACTS_UNKNOWN_SIZE,
  isTessary,
  PROJECT_EXT,
  PROJECT_MAX_BYTES,
  type ProjectDraft,
  type ProjectFile,
  type ProjectOpenResult,
  type ProjectSaveAsResult,
  type ProjectWriteReason,
  type ProjectWriteResult,
} from '../../../shared/records/projectFile.ts';
import { createSerial } from '../../lanes/serial.ts';
import { createProjectPlans } from '../../multicam/seeding/projectPlans.ts';
import type { SeedingServices } from '../../multicam/seeding/seedAnalysis.ts';
import { PROJECT_DIALOG_FILTERS, VIDEO_DIALOG_FILTERS } from '../../paths/dialogFilters.ts';
import type { RecentProjects } from '../../recent/recentProjects.ts';
import { fileName } from '../../start/launchArguments.ts';
import { parseProjectDraft } from '../format/checkProject.ts';
import { dropStaleFraming } from '../framingVersion.ts';
import { completeDraft, type LiveOwner, withClipsRecord } from './completeDraft.ts';
import { createHandles, type HandleEntry } from './handles.ts';
import { createMediaStats, STAT_LIMIT_MS, WRITE_BOUND_MS } from './mediaStats.ts';
import { atomicWrite, headerCheck, readProject, removeLeftOversOf } from './projectOnDisk.ts';

interface ProjectFilesSettings {
  appVersion: string;
  documentsFolder: string;
  /** The hash of the account whose work is in the window; `isNewEditor` as an account's editor opens. */
  owner(isNewEditor?: boolean): Promise<string | null>;
  dialogs: Pick<Dialogs, 'open' | 'save'>;
  recent: Pick<RecentProjects, 'add' | 'forget'>;
  addRecentDocument(path: string): void;
  multicam: Pick<SeedingServices, 'folders' | 'planRunLive'>;
}

/**
 * The window a dialog belongs to, not the account: that one is a `LiveOwner`.
 */
type Owner = DesktopWindow | null;

/**
 * Leaves room for the dot and the extension, so that the whole suggested name keeps within the
 * limit.
 */
const MOST_STEM_BYTES = MOST_NAME_BYTES - `.${PROJECT_EXT}`.length;

/**
 * The type parameter keeps the reason a literal, so that a refusal fits the narrower union of each
 * caller.
 */
const refuse = <Reason extends string>(reason: Reason) => ({ ok: false, reason }) as const;

export const projectName = (path: string): string => parse(fileName(path)).name;

/**
 * Null stands for every kind of unusable text: no string, too many bytes, broken JSON, a refused
 * draft, or a draft of another mode than the one expected. The size is counted in UTF-8 bytes and
 * tested first, so that an oversized text is never parsed.
 */
function parseDraft(mode: unknown, text: unknown): ProjectDraft | null {
  if (!isStr(text) || Buffer.byteLength(text) > PROJECT_MAX_BYTES) return null;
  try {
    const checked = parseProjectDraft(JSON.parse(text));
    return checked.ok && checked.document.mode === mode ? checked.document : null;
  } catch {
    return null;
  }
}

/** Saves and opens project files for the page. No operation fails: each answers what kept it from its work. */
export function createProjectFiles(settings: ProjectFilesSettings) {
  const { appVersion, documentsFolder, dialogs, recent } = settings;
  const handles = createHandles();
  const stats = createMediaStats();
  const serial = createSerial();

  // Three answers: a hash, null if there is no account or the lookup failed, and undefined if the
  // limit passed first. The catch comes before the bound, so a failed lookup does not count as a
  // late one.
  const liveOwner = (limitMs: number, isNewEditor?: boolean): Promise<LiveOwner> =>
    bounded(
      settings.owner(isNewEditor).catch(() => null),
      limitMs,
      undefined,
    );

  const plans = createProjectPlans({
    ...settings.multicam,
    stats,
    liveOwner: () => liveOwner(STAT_LIMIT_MS),
  });

  // Must run in the lane of the entry's path: it hands over the entry's stamp and then replaces
  // it, and two runs at once would both start from the same old stamp.
  async function writeDraft(
    draft: ProjectDraft,
    entry: HandleEntry,
    owner: LiveOwner,
  ): Promise<ProjectWriteResult> {
    const { file, partial } = await completeDraft(draft, entry, owner, { appVersion, stats });
    const { text, late } = await plans.serialise(file, entry);
    // Measured again because completing and serialising can lengthen a draft that was within the
    // limit, and `readProject` refuses a file above it.
    if (Buffer.byteLength(text) > PROJECT_MAX_BYTES) return refuse('invalid');
    // A null stamp, as in a first save, replaces whatever stands there; a known one has
    // `atomicWrite` look for a project there first.
    const written = await atomicWrite(entry.path, text, entry.stamp);
    if (!written.ok) return written;
    const { stamp, keptAside } = written;
    // Without this the next write would compare the disk with an outdated stamp and take our own
    // text for another version.
    entry.stamp = stamp;
    return { ok: true, ...((partial || late) && { partial: true }), ...(keptAside && { keptAside }) };
  }

  // A job that throws is answered as 'io', so the page gets a reason and no rejection.
  const writeInTurn = <T>(path: string, job: () => Promise<T>) =>
    serial(path, job).catch(() => refuse<ProjectWriteReason>('io'));

  function issue(entry: HandleEntry, opening: boolean): { handle: string; name: string } {
    recent.add(entry.path);
    settings.addRecentDocument(entry.path);
    void removeLeftOversOf(entry.path);
    return { handle: handles.issue(entry, { opening }), name: projectName(entry.path) };
  }

  /** Takes note of what the file says of its videos, and answers where they lie if they have moved with it. */
  function takeInMedia({ media }: ProjectFile, entry: HandleEntry): Record<string, string> {
    const relPaths: [string, string][] = [];
    for (const { id, path, rel, size, mtimeMs } of media) {
      // With the project in `/b` and a `rel` of `../v/a.mp4`, this is `/v/a.mp4`. Without a `rel`
      // the saved path stands. Whether a file lies there is not tested here.
      const beside = rel === null ? path : resolve(dirname(entry.path), rel);
      if (rel !== null) relPaths.push([id, beside]);
      // Kept by id even when the size is unknown; only real facts are remembered below, under both
      // places, as the video may lie at either.
      entry.known.set(id, { size, mtimeMs });
      if (size !== FACTS_UNKNOWN_SIZE)
        for (const place of [path, beside]) stats.remember(place, { size, mtimeMs });
    }
    return Object.fromEntries(relPaths);
  }

  async function openPath(given: unknown): Promise<ProjectOpenResult> {
    // The dash is looked for before `resolve`, which would put a folder in front of it.
    if (!isStr(given) || given.startsWith('-') || !isTessary(given)) return refuse('not-tessary');
    const path = resolve(given);
    const read = await serial(path, () => readProject(path));
    if (!read.ok) {
      // A folder that is missing too may be on a drive that comes back.
      if (read.reason === 'not-found' && existsSync(dirname(path))) recent.forget(path);
      return read;
    }
    const project = withClipsRecord(read.document, (record) => dropStaleFraming(record, appVersion));
    const account = (await liveOwner(STAT_LIMIT_MS)) ?? null;
    // The owner falls back on the one the file names, but `account` holds only what was confirmed
    // now: null if there was none or the answer came late. `write` compares the live owner with
    // `account`, not with `owner`.
    const entry: HandleEntry = {
      path,
      mode: project.mode,
      owner: account ?? project.owner,
      account,
      known: new Map(),
      stamp: read.stamp,
    };
    // Comes before `plans.hold`, which is given both the filled entry and these paths.
    const relPaths = takeInMedia(project, entry);
    // Two nulls are no match: a file without an owner belongs to nobody in particular.
    const ownerMatches = account !== null && account === project.owner;
    return {
      ok: true,
      ...issue(entry, true),
      project: plans.hold(project, entry, relPaths),
      ownerMatches,
      relPaths,
    };
  }

  async function pick(window: Owner, options: Parameters<Dialogs['open']>[1]): Promise<string | null> {
    const [path] = await dialogs.open(window, options);
    if (path) stats.notePicked(path);
    return path || null;
  }

  return {
    openPath,
    mediaStat: stats.mediaStat,
    seedAnalysis: (handle: unknown, cameras: unknown) =>
      plans.seedAnalysis(isStr(handle) ? handles.get(handle) : undefined, cameras),
    pathOf: (handle: unknown): string | null => (isStr(handle) && handles.get(handle)?.path) || null,
    /** The first autosave would else find the owner late. */
    warmOwner: (): void => void liveOwner(STAT_LIMIT_MS, true),

    async saveAs(window: Owner, mode: unknown, text: unknown): Promise<ProjectSaveAsResult | null> {
      const draft = parseDraft(mode, text);
      // Checked before the dialog, so that nobody picks a name for a text that cannot be saved.
      if (!draft) return refuse('invalid');
      // Named after the first video: `interview.mov` suggests `interview`, and a project without
      // media falls back on `Untitled`.
      const stem = withinBytes(projectName(draft.media[0]?.name ?? ''), MOST_STEM_BYTES);
      const suggested = `${stem || 'Untitled'}.${PROJECT_EXT}`;
      const chosen = await dialogs.save(window, {
        defaultPath: join(documentsFolder, suggested),
        filters: PROJECT_DIALOG_FILTERS,
      });
      if (!chosen) return null;
      stats.notePicked(chosen);
      const path = resolve(isTessary(chosen) ? chosen : `${chosen}.${PROJECT_EXT}`);
      const entry: HandleEntry = {
        path,
        mode: draft.mode,
        owner: null,
        account: null,
        known: new Map(),
        stamp: null,
      };
      return writeInTurn(path, async (): Promise<ProjectSaveAsResult> => {
        // The dialog has not asked about this name.
        const header = isTessary(chosen) ? 'ok' : await headerCheck(path);
        // 'gone' is the good case here: nothing stands yet under the name with the extension
        // added.
        if (header !== 'ok' && header !== 'gone') return refuse(header);
        const owner = await liveOwner(STAT_LIMIT_MS);
        plans.adoptHeldPlan(entry, draft, owner, handles.all());
        const written = await writeDraft(draft, entry, owner);
        // The handle and the recent entry follow a successful write only, so a failed save leaves
        // neither.
        return written.ok ? { ...written, ...issue(entry, false) } : written;
      });
    },

    async write(handle: unknown, text: unknown): Promise<ProjectWriteResult> {
      if (!isStr(handle) || !isStr(text)) return refuse('unknown-handle');
      const entry = handles.get(handle);
      if (!entry) return refuse(handles.isRevoked(handle) ? 'gone' : 'unknown-handle');
      const draft = parseDraft(entry.mode, text);
      if (!draft) return refuse('invalid');
      return writeInTurn(entry.path, async (): Promise<ProjectWriteResult> => {
        // Asked again, as the handle may have been revoked while this write waited for its turn.
        const header = handles.isRevoked(handle) ? 'gone' : await headerCheck(entry.path);
        if (header !== 'ok') return refuse(header);
        const owner = await liveOwner(WRITE_BOUND_MS);
        // Refuses only if both accounts are known and differ; a late or missing answer does not
        // stop the save.
        if (owner && entry.account && owner !== entry.account) return refuse('account-changed');
        return writeDraft(draft, entry, owner);
      });
    },

    async open(window: Owner): Promise<ProjectOpenResult | null> {
      const path = await pick(window, { filters: PROJECT_DIALOG_FILTERS });
      return path === null ? null : openPath(path);
    },

    async locate(window: Owner, name: unknown): Promise<string | null> {
      const path = await pick(window, {
        title: `Locate ${isStr(name) ? name : ''}`,
        filters: VIDEO_DIALOG_FILTERS,
      });
      // A picked file without a media extension is answered like a cancelled dialog.
      return path !== null && hasMediaExt(path) ? path : null;
    },
  };
}

export type ProjectFiles = ReturnType<typeof createProjectFiles>;
