import type { MiddlewareHandler } from 'hono';
import { refuse } from './service.ts';

/** Refuses what is too long before reading it; a body that doesn't tell its length could be endless. */
export const shortBodies =
  (maxBytes: number): MiddlewareHandler =>
  async (c, next) => {
    const length = Number(c.req.header('content-length') ?? 0);
    return length > maxBytes || c.req.header('transfer-encoding')
      ? refuse(c, 413, 'too_long', 'That is more than this service takes at once.')
      : next();
  };
