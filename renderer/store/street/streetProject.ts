/*
 * Turns the open Street work into a section of a project file and back. Saving takes the current
 * record and swaps each interview's path for a media id. Opening looks the paths up by those ids,
 * hashes the files as they are now, saves a record made with those hashes and lets the store
 * restore from it. The setup options travel beside the record and are put back last, once the
 * restore has succeeded.
 */
import { lumvex } from '../../../bridge/client.ts';
import type { StreetInterviewOptions } from '../../../shared/looks/streetOptions.ts';
import type { ProjectAdapter } from '../../lib/projects/projectAdapter.ts';
import { runIsGoing } from '../../lib/projects/projectTexts.ts';
import { type FiledStreetProject, rehashStreetProject } from '../../lib/street/rehashStreetProject.ts';
import { isExporting, useRender } from '../exports/useRender.ts';
import { useLayoutDoc } from '../framing/useLayoutDoc.ts';
import { currentStreetProject } from './currentStreetProject.ts';
import { framingOf } from './framing/derivedFramings.ts';
import { flushStreet, isRecordSaved } from './persistence.ts';
import { readPicture } from './revealPicture.ts';
import { scanOf, useFaceScan } from './useFaceScan.ts';
import { useStreet } from './useStreet.ts';
import { useStreetInterview } from './useStreetInterview.ts';

interface StreetSection {
  project: FiledStreetProject;
  setup: StreetInterviewOptions;
}

const street = useStreet.getState;

export const streetProject: ProjectAdapter = {
  stores: [useStreet, useStreetInterview, useLayoutDoc, useFaceScan],
  hasWork: () => street().sources.length > 0,

  slices() {
    const { sources, timeline, people, whoTalks } = street();
    // Five entries for each interview, also for one that has no framing yet: its first four are
    // then undefined. So the places of the others don't shift when a framing appears.
    const framings = sources.flatMap(({ id }) => {
      const entry = framingOf(id);
      return [entry?.dirty, entry?.doc, entry?.handEdited, entry?.provisional, scanOf(id)];
    });
    return [sources, timeline, people, whoTalks, useStreetInterview.getState().options, ...framings];
  },

  build(media): StreetSection | null {
    const record = currentStreetProject();
    if (!record) return null;
    // The filed source carries a media id in place of its path, and apply needs that id to find
    // the file again.
    const sources = record.sources.map(({ path, ...source }) => ({
      ...source,
      mediaId: media.add(path, source.hash),
    }));
    return { project: { ...record, sources }, setup: useStreetInterview.getState().options };
  },

  notReady() {
    const [first] = street().sources;
    return first?.hashFailed ? `Couldn't read “${first.name}”, so this project can't be saved.` : null;
  },

  /** The file's record becomes the interviews' own, and they are reopened from that. */
  async apply(section, { paths }) {
    const { project, setup } = section as StreetSection;
    const liveHashes = new Map<string, string>();
    // Every file is located and hashed before anything is written, so a missing one throws while
    // the open work is still untouched. The map leads from the filed hash to the one read now.
    for (const { mediaId, hash } of project.sources) {
      const path = paths.get(mediaId);
      if (!path) throw new Error('A Street interview was not located');
      liveHashes.set(hash, await lumvex().clipsHash(path));
    }
    const record = rehashStreetProject(project, liveHashes, paths);
    const [first] = record.sources;
    if (!first) throw new Error('The Street project has no interviews');
    // Comes before the restore, which replaces the open work that this flush is about.
    await flushStreet();
    await lumvex().streetSaveProject(record, { aside: true });
    if (!(await street().restore(first.path, { autoTranscribe: false })))
      throw new Error('The Street project could not be opened');

    const { setOptions, setReferenceImage } = useStreetInterview.getState();
    const picture = setup.referenceImagePath;
    // The picture is held back until it has been read. If that fails, the other options are in
    // place already and the picture stays null.
    setOptions({ ...setup, referenceImagePath: null });
    // A picture that can't be read here would be invisible on the stage and make every export fail.
    const url = picture && (await readPicture(picture));
    setReferenceImage(url ? picture : null, url);
  },

  reset: () => street().reset(),

  running: () => (isExporting('street') ? 'the Street interview export' : null),
  isKept: isRecordSaved,
  refusal() {
    const { status, flow } = useRender.getState();
    return status === 'running' && flow.mode === 'street' ? runIsGoing('street') : null;
  },
  chargedAgain: () => null,
};
