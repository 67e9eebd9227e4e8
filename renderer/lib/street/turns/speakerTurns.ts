import { isNum } from '../../../../shared/general/typeGuards.ts';
import type { ForcedTurn, SpeakerEdits } from '../../../../shared/records/streetProject.ts';
import { inOrder, middleOf, type Span, wholeMs } from '../../../../shared/records/time.ts';

/** A turn from the voices that is less sure than this is shown as unsure. */
export const SPEAKER_LOW_CONF = 0.7;
export const MIN_TURN_SEC = 0.2;
export const TURN_EPS = 0.001;

/** Who talks during a stretch of one interview, in its own seconds. */
export interface SpeakerTurn extends Span {
  id: string;
  /** The voice's label; null for a turn marked by hand, for unlabelled words, and for several voices joined. */
  speaker: number | null;
  /** Null: not known or, in a turn marked by hand, nobody. */
  person: string | null;
  conf: number;
  /** Marked by hand. */
  forced: boolean;
}

export type VoicedWord = Span & { speaker?: number | undefined; speakerConf?: number | undefined };

const labelOf = ({ speaker }: VoicedWord): number | null => (Number.isInteger(speaker) ? speaker! : null);
const weightOf = ({ start, end }: Span): number => Math.max(TURN_EPS, end - start);
const isKeepable = ({ start, end }: Span): boolean => end - start >= TURN_EPS;
const voiceTurnId = (speaker: number | null, start: number): string =>
  `a:${speaker ?? 'x'}:${wholeMs(start)}`;

/** Runs of words in one voice; none at all when no word has a label. */
export function autoRuns(words: readonly VoicedWord[]): SpeakerTurn[] {
  if (words.every((word) => labelOf(word) === null)) return [];
  const runs: VoicedWord[][] = [];
  for (const word of words) {
    const run = runs.at(-1);
    if (run && labelOf(run[0]!) === labelOf(word)) run.push(word);
    else runs.push([word]);
  }
  return runs.map((run) => {
    const [speaker, { start }, { end }] = [labelOf(run[0]!), run[0]!, run.at(-1)!];
    let [sum, weight] = [0, 0];
    for (const word of run) {
      sum += weightOf(word) * (isNum(word.speakerConf) ? word.speakerConf : Number(speaker !== null));
      weight += weightOf(word);
    }
    return {
      id: voiceTurnId(speaker, start),
      start,
      end,
      speaker,
      person: null,
      conf: sum / weight,
      forced: false,
    };
  });
}

/** What is left of a stretch beside another one: itself, a piece before, a piece after, both or nothing. */
function around<T extends Span>(stretch: T, cover: Span): T[] {
  if (stretch.end <= cover.start || stretch.start >= cover.end) return [stretch];
  return [
    { ...stretch, end: cover.start },
    { ...stretch, start: cover.end },
  ].filter(isKeepable);
}

const isValid = (turn: ForcedTurn): boolean => isNum(turn.start) && isNum(turn.end) && isKeepable(turn);

/** Sorted and without overlaps: a later entry wins over an earlier one. The same list when it is so already. */
export function normaliseForced(forced: readonly ForcedTurn[]): readonly ForcedTurn[] {
  if (forced.every((turn, at) => isValid(turn) && (at === 0 || turn.start >= forced[at - 1]!.end)))
    return forced;
  const taken = new Set(forced.map(({ id }) => id));
  const freeId = (id: string): string => {
    let free = `${id}:r`;
    for (let n = 2; taken.has(free); n++) free = `${id}:r${n}`;
    taken.add(free);
    return free;
  };
  let painted: ForcedTurn[] = [];
  for (const turn of forced.filter(isValid)) {
    const remnants = (old: ForcedTurn) =>
      around(old, turn).map((piece, at) => (at === 0 ? piece : { ...piece, id: freeId(old.id) }));
    painted = [...painted.flatMap(remnants), turn];
  }
  return inOrder(painted);
}

/** Neighbouring voice turns of one person are one turn, across any pause between them. */
function joined(turns: readonly SpeakerTurn[]): SpeakerTurn[] {
  const result: SpeakerTurn[] = [];
  let weight = 0;
  for (const turn of turns) {
    const last = result.at(-1);
    if (last && !last.forced && !turn.forced && last.person !== null && last.person === turn.person) {
      const conf = (last.conf * weight + turn.conf * weightOf(turn)) / (weight + weightOf(turn));
      const speaker = last.speaker === turn.speaker ? last.speaker : null;
      result[result.length - 1] = { ...last, end: Math.max(last.end, turn.end), conf, speaker };
      weight += weightOf(turn);
    } else {
      result.push(turn);
      weight = weightOf(turn);
    }
  }
  return result;
}

/** The turns of one interview in order: those of its voices, and over them those marked by hand. */
export function resolveTurns(words: readonly VoicedWord[], edits: SpeakerEdits): SpeakerTurn[] {
  const forced = normaliseForced(edits.forced);
  const voiced = autoRuns(words)
    .filter(isKeepable)
    .flatMap((run) => {
      const person = run.speaker === null ? null : (edits.map[run.speaker] ?? null);
      return forced
        .reduce((pieces, cover) => pieces.flatMap((piece) => around(piece, cover)), [run])
        .map((piece) => ({ ...piece, person, id: voiceTurnId(run.speaker, piece.start) }));
    });
  const marked = forced.map(({ id, start, end, person }) => ({
    id,
    start,
    end,
    speaker: null,
    person,
    conf: 1,
    forced: true,
  }));
  return joined(inOrder([...voiced, ...marked]));
}

/** Turns are marked to a tenth of a second. */
export const turnTime = (sourceSec: number): number => Math.round(sourceSec * 10) / 10;

export const turnAt = (turns: readonly SpeakerTurn[], sourceSec: number): SpeakerTurn | null =>
  turns.find(({ start, end }) => start <= sourceSec && sourceSec < end) ?? null;

export const personAtWord = (turns: readonly SpeakerTurn[], word: Span): SpeakerTurn | null =>
  turnAt(turns, middleOf(word));

export const isUnsure = ({ forced, conf }: SpeakerTurn): boolean => !forced && conf < SPEAKER_LOW_CONF;
