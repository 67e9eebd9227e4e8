/** What a paid job is priced on, by the page that asks and the backend that charges. */
export interface JobDescription {
  mode: 'edit' | 'clips' | 'multicam' | 'street';
  durationSec: number;
  /** Paid for before, and not charged again. */
  reuseTranscript?: boolean;
  reuseTitle?: boolean;
}
