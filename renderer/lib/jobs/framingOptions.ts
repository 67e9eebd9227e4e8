/*
 * Lists the tracking modes and people counts to choose from, with their hints, and turns the
 * chosen count into the cap that a job carries.
 */
import type { PeopleCount, TrackingMode } from '../../../shared/records/framing.ts';

interface FramingOption<K> {
  key: K;
  label: string;
  hint: string;
}

export const TRACKING_MODE_OPTIONS: readonly FramingOption<TrackingMode>[] = [
  {
    key: 'lock',
    label: 'Lock on',
    hint: 'Picks one frame for each person and holds it. Best for seated interviews.',
  },
  { key: 'follow', label: 'Follow', hint: 'The frame follows each person as they move.' },
];

const capTo = (people: string): string => `Caps and merges detected faces down to ${people}.`;

/**
 * The counts are numbers and not strings because maxPeopleForJob passes them on unchanged: 3 stays
 * 3, and only 'auto' is translated, to null.
 */
export const PEOPLE_COUNT_OPTIONS: readonly FramingOption<PeopleCount>[] = [
  { key: 'auto', label: 'Auto', hint: 'Detects how many people are in the video automatically.' },
  { key: 1, label: '1', hint: capTo('one person') },
  { key: 2, label: '2', hint: capTo('two people') },
  { key: 3, label: '3', hint: capTo('three people') },
  { key: 4, label: '4', hint: capTo('four people') },
];

/** The people cap as the engine takes it: null lets it count by itself. */
export const maxPeopleForJob = (people: PeopleCount): number | null => (people === 'auto' ? null : people);
