/*
 * Opens the multicam services to the page and keeps the saved mix in a file. What an invalid rig
 * does depends on the request: measuring, edits and paths assert it and so fail, while questions
 * about a transcript, a recut or an earlier analysis get a plain negative answer. Jobs are passed
 * on as they came, and analysis and rendering also get a sender for their progress.
 */
import { join } from 'node:path';
import { isRec } from '../../shared/general/typeGuards.ts';
import { rigLeads } from '../../shared/multicam/rig.ts';
import { progressSender } from '../engine/progressSender.ts';
import { assertMulticamRig, rigOrNull } from '../multicam/rigArguments.ts';
import { masterPathOf } from '../multicam/rigFolders.ts';
import { readJson } from '../paths/readJson.ts';
import { writeFileAtomic } from '../paths/writeFileAtomic.ts';
import type { RequestHandlers } from './hostBridge.ts';
import type { HostServices } from './services.ts';

export function multicamRequests({ app, multicam }: Pick<HostServices, 'app' | 'multicam'>) {
  const { folders, plans, edits, masters, launches } = multicam;
  // One file holds the mix for all rigs, since no rig is part of its name.
  const mixFile = join(app.path('userData'), 'multicam-mix.json');
  return {
    multicamAnalyze: (asker, job, options) =>
      launches.analyze(job, isRec(options) && options.recut === true, progressSender(app, asker, true)),
    multicamRender: (asker, job) => launches.render(job, progressSender(app, asker, true)),
    multicamMeasure: (_, cameras) => launches.measure(assertMulticamRig(cameras)),
    multicamMeasureStop: (_, cameras) => launches.stopMeasuring(assertMulticamRig(cameras)),

    multicamMix: () => readJson(mixFile),
    multicamSaveMix(_, mix) {
      // Anything but a record is ignored, which leaves the saved mix as it was.
      if (isRec(mix)) writeFileAtomic(mixFile, JSON.stringify(mix));
    },

    multicamHasTranscript(_, cameras) {
      const rig = rigOrNull(cameras);
      return rig ? plans.transcriptCheck(rig) : false;
    },
    multicamRecutCheck(_, cameras, pick) {
      const rig = rigOrNull(cameras);
      return rig ? plans.recutCheck(rig, pick) : 'none';
    },
    multicamReadAnalysis(_, cameras) {
      const rig = rigOrNull(cameras);
      // Without a valid rig its null is itself the answer.
      return rig && plans.readAnalysis(rig);
    },
    async multicamEngineOrder(_, cameras) {
      const rig = assertMulticamRig(cameras);
      // The rig's own leads stand in only when the plans give null or undefined; an order that is
      // empty is answered as it is.
      return (await plans.engineOrderFor(rig)) ?? rigLeads(rig);
    },

    multicamNudgeOffset: (_, cameras, camera, seconds) =>
      edits.nudgeOffset(assertMulticamRig(cameras), camera, seconds),
    multicamSetAudioCamera: (_, cameras, lead) => edits.setAudioCamera(assertMulticamRig(cameras), lead),

    multicamOutputPath: (_, cameras) => masterPathOf(folders.rigWorkdir(assertMulticamRig(cameras))),
    multicamMasterFresh: (_, job) => masters.isFresh(job),
    multicamEpisodeCopy: (_, cameras) => masters.episodeCopy(assertMulticamRig(cameras)),
    multicamExportMaster: (_, job, destination) => masters.exportMaster(job, destination),
  } satisfies Partial<RequestHandlers>;
}
