import { fieldsOf, isListOf, isNum, isRec, isRecOf, isStr, listOf } from '../general/typeGuards.ts';
import type { AnalysedCamera, CutStyle, MulticamAnalysis, Shot, SpeakerPart } from '../records/multicam.ts';
import { type Span, secondsBetween } from '../records/time.ts';
import { finiteOr0, isIndex, isSegmentList, isSpeakerPick } from './planFields.ts';
import { trustedSampledWide } from './sampledCut.ts';

/** How far a shot may start from the end of the one before it. */
const TILE_TOLERANCE = 0.016;

const textOf = (value: unknown): string => String(value ?? '');
const signatureOf = ({ signature }: { signature?: unknown }) =>
  isStr(signature) && signature ? { signature } : {};

function parseSpans(value: unknown): Span[] {
  return listOf(value).flatMap((entry) => {
    const [start, end] = Array.isArray(entry) ? entry : [fieldsOf(entry).start, fieldsOf(entry).end];
    return isNum(start) && isNum(end) && end > start ? [{ start, end }] : [];
  });
}

function parseCamera(value: unknown): AnalysedCamera | null {
  if (!isRec(value)) return null;
  const { segments } = value;
  if (segments !== undefined && !isSegmentList(segments)) return null;
  const coverage = parseSpans(value.coverage);
  return {
    id: textOf(value.id),
    path: textOf(value.path),
    role: value.role === 'wide' ? 'wide' : 'closeup',
    offsetSec: finiteOr0(value.offsetSec),
    syncConfidence: finiteOr0(value.syncConfidence),
    proxyPath: isStr(value.proxyPath) ? value.proxyPath : null,
    ...signatureOf(value),
    ...(segments && {
      segments: segments.map((segment) => ({
        path: segment.path,
        offsetSec: segment.offsetSec,
        durationSec: segment.durationSec,
        syncConfidence: segment.syncConfidence,
        placedBy: segment.placedBy,
        ...signatureOf(segment),
      })),
    }),
    ...(coverage.length > 0 && { coverage: coverage.map(({ start, end }) => [start, end]) }),
  };
}

/** Null unless the shots name known cameras and lie end to end up to the master's end. */
function parseShots(value: unknown, cameraCount: number, masterEnd: number): Shot[] | null {
  const entries = listOf(value);
  if (entries.includes(null)) return null;
  const shots = entries.map(fieldsOf).map(({ start, end, camera, reason }) => ({
    start: finiteOr0(start),
    end: finiteOr0(end),
    camera: Math.trunc(finiteOr0(camera)) || 0,
    reason: textOf(reason ?? 'auto'),
  }));
  const fits = ({ camera, end }: Shot, index: number) =>
    camera >= 0 &&
    camera < cameraCount &&
    Math.abs(secondsBetween(end, shots[index + 1]?.start ?? masterEnd)) <= TILE_TOLERANCE;
  return shots.every(fits) ? shots : null;
}

function parseCut(value: unknown): CutStyle | null {
  const { pace, wideFrequency, reactions, wideIndex, speakerPicks } = fieldsOf(value);
  if (!isStr(pace) || !isStr(wideFrequency) || typeof reactions !== 'boolean') return null;
  if (wideIndex !== null && !(isNum(wideIndex) && Number.isInteger(wideIndex))) return null;
  return {
    pace,
    wideFrequency,
    reactions,
    wideIndex,
    ...(isListOf(speakerPicks, isSpeakerPick) && {
      speakerPicks: speakerPicks.map(({ part, speaker, camera }) => ({ part, speaker, camera })),
    }),
  };
}

function parseSpeakerPart(value: unknown): SpeakerPart | null {
  const { start, end, margin, sure, by, cameras, doubt } = fieldsOf(value);
  if (!isNum(start) || !isNum(end) || !isNum(margin) || typeof sure !== 'boolean') return null;
  if (by !== 'auto' && by !== 'user') return null;
  if (!isRecOf(cameras, (camera): camera is number | null => camera === null || isIndex(camera))) return null;
  return {
    start,
    end,
    margin,
    sure,
    by,
    cameras,
    ...(isListOf(doubt, isIndex) && doubt.length > 0 && { doubt }),
  };
}

const allThere = <T>(entries: (T | null)[]): entries is T[] => entries.length > 0 && !entries.includes(null);

/** The plan as the page gets it. Single fields are repaired or dropped; null only when the whole is of no use. */
export function parseMulticamAnalysis(plan: unknown): MulticamAnalysis | null {
  if (!isRec(plan)) return null;
  const cameras = listOf(plan.cameras).map(parseCamera);
  if (!allThere(cameras)) return null;
  const span = fieldsOf(plan.masterSpan);
  const masterSpan = { start: finiteOr0(span.start), end: finiteOr0(span.end) };
  const shots = parseShots(plan.shots, cameras.length, masterSpan.end);
  if (!shots) return null;

  const cut = parseCut(plan.cut);
  const speakerParts = listOf(plan.speakerParts).map(parseSpeakerPart);
  const sessions = parseSpans(plan.sessions);
  const warnings = cameras.some(({ segments }) => segments)
    ? [...new Set(listOf(plan.warnings).filter(isStr))].filter(Boolean)
    : [];
  return {
    cameras,
    masterAudioCamera: textOf(plan.masterAudioCamera),
    masterSpan,
    shots,
    words: listOf(plan.words) as MulticamAnalysis['words'],
    stages: fieldsOf(plan.stages) as MulticamAnalysis['stages'],
    ...(cut && { cut }),
    ...(allThere(speakerParts) && { speakerParts }),
    ...(sessions.length > 0 && { sessions }),
    ...(warnings.length > 0 && { warnings }),
    ...(trustedSampledWide(plan, cameras.length) !== null && { sampled: true }),
  };
}
