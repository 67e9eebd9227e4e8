/*
 * Chooses the label and colour for a track, a frame cell or a turn, with a muted theme where no
 * card or person is found. It also tells why the frame can't go closer and who is talking or
 * framed at a given second.
 */
import { isWholeShot } from '../../../../shared/framing/tracks.ts';
import type { FramingLayout, LayoutDoc } from '../../../../shared/records/framing.ts';
import type { StreetPerson } from '../../../../shared/records/streetProject.ts';
import { paletteColor } from '../../framing/speakerColors.ts';
import { segmentHolding } from '../framing/streetDoc.ts';
import { type SpeakerTurn, turnAt } from '../turns/speakerTurns.ts';
import { faceCardOf, type PersonCard } from './personCards.ts';

/** How a lane, a box or a menu names and colours somebody. */
export interface Theme {
  label: string;
  color: string;
}

const muted = (label: string): Theme => ({ label, color: 'var(--muted)' });

export function themeForTrack(cards: readonly PersonCard[], track: number): Theme {
  const card = faceCardOf(cards, track);
  return card ? { label: card.label, color: card.color } : muted('Person');
}

/**
 * The layout is tested first, so `track` plays no part in a split.
 */
export function frameCellTheme(layout: FramingLayout, track: number, cards: readonly PersonCard[]): Theme {
  if (layout === 'split') return muted('Two people');
  return isWholeShot(track) ? muted('Whole shot') : themeForTrack(cards, track);
}

export function themeForTurn(turn: SpeakerTurn, roster: readonly StreetPerson[]): Theme {
  const person = roster.find(({ id }) => id === turn.person);
  if (person) return { label: person.name, color: paletteColor(person.color) };
  // "Nobody" needs both a forced turn and a null person; a forced turn whose id isn't in the
  // roster still asks who it is.
  return muted(turn.forced && turn.person === null ? 'Nobody' : "Who's this?");
}

/** Why the frame can't go closer on this track; null when it can. */
export function closerReason(track: number): string | null {
  // Tested before the sign, so that a whole shot gets its own reason whatever its number.
  if (isWholeShot(track)) return 'The whole shot shows everyone';
  return track < 0 ? 'Two people are on screen here' : null;
}

/**
 * Where no turn or segment is found, this gives null and an empty list.
 */
export const activeAt = (
  doc: LayoutDoc | null | undefined,
  turns: readonly SpeakerTurn[],
  sourceSec: number,
): { talking: string | null; framed: number[] } => ({
  talking: turnAt(turns, sourceSec)?.person ?? null,
  framed: segmentHolding(doc, sourceSec)?.regions.map(({ track }) => track) ?? [],
});
