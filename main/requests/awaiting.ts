import { codedMessage, ERROR_CODES } from '../../shared/errors/catalogue.ts';
import { checkClipsJob, checkRenderJob } from '../policy/jobPolicy.ts';
import { refuseJob } from '../policy/refuseJob.ts';
import type { Asker, RequestHandlers } from './hostBridge.ts';
import type { HostServices } from './services.ts';

const fails = (message: string) => (): never => {
  throw new Error(message);
};

/**
 * Members whose service isn't built yet. Each answers as it will when its service can't do the work, so the page
 * never takes silence for success. A topic that lands takes its members out of here; in the end the file goes.
 */
export function awaiting({ runs, jobPolicy }: Pick<HostServices, 'runs' | 'jobPolicy'>) {
  const refuseRun = ({ send }: Asker, refusal: string | null) =>
    refuseJob(
      (event) => send('onProgress', event),
      `run-${runs.nextNumber()}`,
      refusal ?? ERROR_CODES['LMX-ENGINE-3001'].message,
    );

  return {
    // Accounts
    apiFetch: () => ({ status: 403, ok: false, body: '' }),
    getSessionToken: () => '',
    googleAuthStart: () => false,
    googleAuthCancel: () => undefined,

    // Media and previews
    probeDuration: () => 0,
    firstFrame: () => null,
    clipsProbeStream: () => null,
    clipsMakeProxy: fails(codedMessage('LMX-CLIPS-6004')),
    clipsProxyPath: fails('invalid proxy hash'),
    clipsCancelProxy: () => undefined,
    mediaUrl: fails('media path not permitted'),
    timelineFilmstrip: () => null,
    timelineWaveform: () => null,
    timelineOnsetEnvelope: () => null,
    previewCaptions: () => null,

    // Engine runs
    previewReframe: () => null,
    followPerson: () => null,
    scanFaces: () => null,
    startRender: (asker, job) => refuseRun(asker, checkRenderJob(job, jobPolicy)),
    clipsAnalyze: (asker, job) => refuseRun(asker, checkClipsJob(job, jobPolicy)),

    // Fonts and sounds
    listFonts: () => [],
    ensureFont: (_, family) => fails(`Couldn't load "${family}" — the font service could not be reached.`)(),
    previewFont: (_, family) => fails(`Couldn't load "${family}" — the font service could not be reached.`)(),
    readFont: fails('refused: outside font cache'),
    presetFonts: () => [],
    pickFont: () => null,
    typingTaps: () => null,

    // Clips and Street records
    clipsLoadProject: () => null,
    clipsSaveProject: fails('invalid project hash'),
    streetLoadProject: () => null,
    streetSaveProject: fails('invalid street project hash'),
    clipsWriteMetadata: () => null,

    // Multi-camera
    multicamAnalyze: (asker) => refuseRun(asker, null),
    multicamHasTranscript: () => false,
    multicamRecutCheck: () => 'none',
    multicamRender: (asker) => refuseRun(asker, null),
    multicamReadAnalysis: () => null,
    multicamNudgeOffset: () => null,
    multicamSetAudioCamera: () => ({ ok: false, reason: 'unreadable' }),
    multicamOutputPath: fails('multicam inputs must be local video files'),
    multicamSeedAnalysis: () => 'none',
    multicamMasterFresh: () => false,
    multicamExportMaster: fails("The episode can't be saved there. Choose another folder."),
    multicamEngineOrder: fails('multicam inputs must be local video files'),
    multicamMeasure: () => null,
    multicamMeasureStop: () => undefined,

    // Project files
    projectSaveAs: () => null,
    projectWrite: () => ({ ok: false, reason: 'unknown-handle' }),
    projectOpen: () => null,
    projectOpenPath: () => ({ ok: false, reason: 'not-found' }),
    projectLocate: () => null,
    mediaStat: (_, paths) => (Array.isArray(paths) ? paths.map(() => ({ exists: false, size: 0 })) : []),
  } satisfies Partial<RequestHandlers>;
}
