import { ERROR_CODES } from '../../shared/errors/catalogue.ts';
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
export function awaiting({ runs }: Pick<HostServices, 'runs'>) {
  const refuseRun = ({ send }: Asker) =>
    refuseJob(
      (event) => send('onProgress', event),
      `run-${runs.nextNumber()}`,
      ERROR_CODES['LMX-ENGINE-3001'].message,
    );

  return {
    // Street records
    streetLoadProject: () => null,
    streetSaveProject: fails('invalid street project hash'),

    // Multi-camera
    multicamAnalyze: (asker) => refuseRun(asker),
    multicamHasTranscript: () => false,
    multicamRecutCheck: () => 'none',
    multicamRender: (asker) => refuseRun(asker),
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
  } satisfies Partial<RequestHandlers>;
}
