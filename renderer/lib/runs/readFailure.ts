import { DISK_FULL, isDiskFull } from '../../../shared/errors/diskFull.ts';

const FALLBACK = 'Something went wrong.';
/** `String(error)` puts another "Error:" before it. */
const IPC_WRAP = /^\s*(?:Error\s*:\s*)?Error invoking remote method '[^']*'\s*:\s*/i;
const NOISE = /^\s*(?:Uncaught\s+)?(?:AppError|Error|TypeError|RangeError)\s*:\s*/i;
const CODE = /\s*\(\s*LMX-[A-Z]+-\d+\s*\)|\[?\bLMX-[A-Z]+-\d+\b\]?/g;

interface Failure {
  /** What a person reads. */
  sentence: string;
  /** The whole text for support, when it says more. */
  detail: string | null;
}

const withoutWrapping = (text: string): string =>
  text
    .replace(IPC_WRAP, '')
    .replace(NOISE, '')
    .replace(CODE, '')
    .replace(/\s{2,}/g, ' ')
    .replace(/^[\s.,;:—-]+/, '')
    .replace(/[\s,;:—-]+$/, '')
    .trim() || FALLBACK;

/** A failure without its wrapper, error type and codes, and without what a program says of a full disk. */
export function readFailure(raw: string | null | undefined): Failure {
  const full = (raw ?? '').trim();
  const sentence = full.includes(DISK_FULL) || isDiskFull(full) ? DISK_FULL : withoutWrapping(full);
  return { sentence, detail: full !== '' && full !== sentence ? full : null };
}
