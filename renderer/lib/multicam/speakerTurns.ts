/*
 * Groups transcript words into turns, then gives each turn its camera chip and the list of cameras
 * to choose from. The chip and the list find a turn's part again by its index, so they need the
 * same parts that multicamTurns was given. A camera of null means the wide shot, while undefined
 * means that nothing is known; the two must not be merged.
 */
import type { SpeakerPart } from '../../../shared/records/multicam.ts';
import type { TranscriptWord } from '../../../shared/records/words.ts';
import { paletteColor } from '../framing/speakerColors.ts';
import type { SpeakerChip } from '../transcript/paragraphs.ts';

/** A run of words, `first` to `last`, that one speaker says within one speaker part. */
export interface MulticamTurn {
  /**
   * Built from part, speaker and first word. A word opens at most one turn, so ids don't repeat
   * within a list.
   */
  id: string;
  part: number;
  speaker: number;
  first: number;
  last: number;
}

type Parts = readonly SpeakerPart[];

/** The key of the choice that stands for the wide shot. */
export const WIDE_CHOICE = 'wide';

/**
 * The end is exclusive: with parts 0–5 and 5–9, second 5 belongs to the later one. A time in a gap
 * gives -1.
 */
const partIndexAt = (parts: Parts, masterSec: number): number =>
  parts.findIndex(({ start, end }) => start <= masterSec && masterSec < end);

const isDoubted = (part: SpeakerPart, speaker: number): boolean => !!part.doubt?.includes(speaker);

/** Null is the wide shot; undefined: the part says nothing about this speaker. */
const cameraOf = (part: SpeakerPart, speaker: number): number | null | undefined => part.cameras[speaker];

/**
 * A part counts once, whether it is unsure as a whole or doubts one or more speakers.
 */
export const unsureCount = (parts: Parts): number =>
  parts.filter((part) => !part.sure || part.doubt?.length).length;

export function multicamTurns(words: readonly TranscriptWord[], parts: Parts): MulticamTurn[] {
  const turns: MulticamTurn[] = [];
  for (const [index, { speaker, start }] of words.entries()) {
    // Only the word's start decides, so a word that runs across a border stays in the earlier
    // part.
    const part = partIndexAt(parts, start);
    if (speaker === undefined || part < 0) continue;
    const open = turns.at(-1);
    // The turn grows only if the word just before belongs to it. If words 0, 1 and 3 have the same
    // speaker and word 2 has none, the turns are 0–1 and 3–3.
    if (open?.last === index - 1 && open.part === part && open.speaker === speaker) open.last = index;
    else turns.push({ id: `${part}:${speaker}:${index}`, part, speaker, first: index, last: index });
  }
  return turns;
}

/**
 * Without a wide camera the index is -1, which takes the first palette colour.
 */
const wideColor = (wide: number): string => paletteColor(Math.max(0, wide));
const named = (camera: number) => ({ label: `Cam ${camera + 1}`, color: paletteColor(camera) });

/** `wide` is the wide camera's index, or -1. */
export function turnChip(
  { id, part: partIndex, speaker }: MulticamTurn,
  parts: Parts,
  wide: number,
): SpeakerChip {
  const part = parts[partIndex]!;
  const camera = cameraOf(part, speaker);
  // Null passes this check, because the wide shot is a known answer.
  if (!part.sure || camera === undefined || isDoubted(part, speaker))
    return { turnId: id, label: 'Who’s this?', color: wideColor(wide), low: true };
  return {
    turnId: id,
    ...(camera === null ? { label: 'Wide', color: wideColor(wide) } : named(camera)),
    low: false,
  };
}

/** The cameras that a turn's speaker can be given. */
export function whoItems(
  { part: partIndex, speaker }: MulticamTurn,
  parts: Parts,
  cameraCount: number,
  wide: number,
) {
  const part = parts[partIndex];
  // In an unsure part this stays undefined, which equals neither a camera nor null, so no item is
  // marked active.
  const current = part?.sure ? cameraOf(part, speaker) : undefined;
  // The wide camera is left out, as the last item stands for it: three cameras with wide 0 leave 1
  // and 2.
  const closeUps = Array.from({ length: cameraCount }, (_, camera) => camera).filter(
    (camera) => camera !== wide,
  );
  return [
    ...closeUps.map((camera) => ({
      ...named(camera),
      key: String(camera),
      mark: String(camera + 1),
      active: current === camera,
    })),
    {
      key: WIDE_CHOICE,
      label: 'No camera (wide)',
      mark: 'W',
      color: wideColor(wide),
      active: current === null,
    },
  ];
}
