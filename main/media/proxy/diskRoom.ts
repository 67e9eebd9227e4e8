/** 4 Mbit/s of picture and 160 kbit/s of sound. */
const PROXY_BYTES_PER_SEC = (4_000_000 + 160_000) / 8;
const DISK_HEADROOM_BYTES = 512 * 2 ** 20;

export const estimatedProxyBytes = (seconds: number): number =>
  Number.isFinite(seconds) && seconds > 0 ? Math.ceil(seconds * PROXY_BYTES_PER_SEC) : 0;

/** Bytes missing on a disk; an unknown free space counts as enough. */
export const diskShortfall = (
  freeBytes: number | null,
  neededBytes: number,
  headroom = DISK_HEADROOM_BYTES,
): number => (freeBytes === null || neededBytes === 0 ? 0 : Math.max(0, neededBytes + headroom - freeBytes));

export const isDiskFull = (error: unknown): boolean => {
  const { code, message, errors } = (error ?? {}) as { code?: unknown; message?: unknown; errors?: unknown };
  return code === 'ENOSPC' || /No space left on device/i.test(`${message}\n${errors}`);
};
