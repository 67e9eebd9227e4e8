import { join } from 'node:path';
import type { DesktopApp } from '../../desktop/types.ts';
import { createDriveWatch } from './drives/driveWatch.ts';
import { createMediaReads } from './drives/mediaReads.ts';
import { createFirstFrame } from './firstFrame.ts';
import { createDurationProbe } from './probes/durationProbe.ts';
import { noteLateProbes } from './probes/lateProbes.ts';
import { createStreamProbe } from './probes/streamProbe.ts';
import { createHardware } from './proxy/hardware.ts';
import { createProxies } from './proxy/proxies.ts';
import { createMediaScheme } from './scheme/mediaScheme.ts';
import { createAudioSummaries } from './timeline/audioSummaries.ts';
import { createFilmstrip } from './timeline/filmstrip.ts';
import { createSourceMeta } from './timeline/sourceMeta.ts';
import { createTimelineTools } from './timeline/timelineTools.ts';
import { createMediaTools } from './tools/mediaTools.ts';
import { createToolNotes } from './tools/toolNotes.ts';
import { createToolPaths } from './tools/toolPaths.ts';

const timelineCacheRoot = (userData: string): string => join(userData, 'timeline');

/** Everything the host does with ffmpeg and ffprobe, and the way of local files to the page's players. */
export function createMediaServices(app: DesktopApp, fileThreads: number) {
  const userData = app.path('userData');
  const root = timelineCacheRoot(userData);
  const sheets = join(root, 'sprites');
  const toolNotes = createToolNotes(join(userData, 'running-tools.json'));
  const tools = createMediaTools(createToolPaths(app), toolNotes);
  const hardware = createHardware(tools, app.platform);
  const driveAnswers = createDriveWatch();
  const readMedia = createMediaReads(fileThreads);
  const scheme = createMediaScheme(readMedia);
  const probes = noteLateProbes(tools);
  const streams = createStreamProbe(probes.tools);
  const timeline = createTimelineTools(tools);
  const sourceMeta = createSourceMeta(tools, sheets);
  return {
    tools,
    endLeftOverTools: toolNotes.endLeftOver,
    scheme,
    driveAnswers,
    readMedia,
    streams,
    probeDuration: createDurationProbe(probes.tools, streams),
    probeWasLate: probes.wasLate,
    firstFrame: createFirstFrame(tools, join(userData, 'thumbs')),
    proxies: createProxies({ app, tools, hardware, streams, driveAnswers }),
    filmstripSheet: createFilmstrip({ folder: sheets, timeline, sourceMeta, hardware, scheme }),
    ...createAudioSummaries({ root, timeline, sourceMeta }),
    killTimelineFfmpeg: timeline.killTimelineFfmpeg,
  };
}

export type MediaServices = ReturnType<typeof createMediaServices>;
