import { existsSync, statSync } from 'node:fs';
import { open, stat } from 'node:fs/promises';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { finished, pipeline, Readable } from 'node:stream';
import { extensionOf, hasPlayableExt } from '../../../shared/media/extensions.ts';
import { isSafeLocalInput } from '../../paths/guards.ts';
import type { ReadMedia } from '../drives/mediaReads.ts';
import { parseRange } from './range.ts';

const MEDIA_SCHEME = 'lumvex-media';
const PREFIX = `${MEDIA_SCHEME}:///`;
/** Where the window's own server answers for the scheme: what follows "lumvex-media:///" follows this. */
export const MEDIA_PATH = '/media/';
/** Small pieces would make the disk and the player wait for each other. */
const PIECE_BYTES = 512 * 1024;
/**
 * The browser opens six connections at most, and a player keeps its own for as long as its answer lasts. Further
 * players get one piece an answer: else six of them would hold up every picture and every long save.
 */
const MOST_LONG_ANSWERS = 4;
/** For the same reason no answer waits longer for its drive. The player asks again, and goes on once the drive is back. */
const DRIVE_LIMIT_MS = 3_000;

const MIME_BY_EXT: Readonly<Record<string, string>> = {
  mov: 'video/quicktime',
  webm: 'video/webm',
  mp3: 'audio/mpeg',
  m4a: 'audio/mp4',
  aac: 'audio/aac',
  wav: 'audio/wav',
  jpg: 'image/jpeg',
  jpeg: 'image/jpeg',
  png: 'image/png',
  webp: 'image/webp',
};

/** A stretch of the file, last byte included. It fails where the file ends too early. */
async function* readPieces(path: string, start: number, end: number, read: ReadMedia) {
  const file = await read(path, () => open(path));
  try {
    for (let at = start; at <= end; ) {
      const length = Math.min(PIECE_BYTES, end - at + 1);
      const { bytesRead, buffer } = await read(path, () =>
        file.read(Buffer.allocUnsafe(length), 0, length, at),
      );
      // A file made anew meanwhile is shorter than told: the player must not wait for the rest.
      if (bytesRead === 0) throw new Error('the file became shorter while it was played');
      yield buffer.subarray(0, bytesRead);
      at += bytesRead;
    }
  } finally {
    await read(path, () => file.close());
  }
}

const mimeFor = (path: string): string => MIME_BY_EXT[extensionOf(path)] ?? 'video/mp4';

/** Local files that the page may play: only what the host has handed out is ever served. */
export interface MediaScheme {
  /** Hands out a playable file; fails with a text for the page. */
  mediaUrl(path: unknown, bust?: unknown): string;
  /** Hands out any file of the host's own. */
  allowMediaPath(path: string): string;
  pathFromUrl(url: string): string | null;
  /** Answers requests below `MEDIA_PATH`. */
  serve(request: IncomingMessage, response: ServerResponse): Promise<void>;
}

export function createMediaScheme(readMedia: ReadMedia, driveLimitMs = DRIVE_LIMIT_MS): MediaScheme {
  const allowed = new Set<string>();
  /** By path: the last address, and the version of the file that it was given for. */
  const given = new Map<string, { version: string; address: string }>();
  let mediaUrlGen = 0;
  let longAnswers = 0;

  const allowMediaPath = (path: string): string => {
    allowed.add(path);
    return PREFIX + encodeURIComponent(path);
  };

  const pathFromUrl = (url: string): string | null => {
    try {
      const path = decodeURIComponent(url.replace(PREFIX, '').replace(/\?.*$/s, ''));
      return allowed.has(path) ? path : null;
    } catch {
      return null;
    }
  };

  return {
    allowMediaPath,
    pathFromUrl,
    mediaUrl(path, bust) {
      const playable = typeof path === 'string' && hasPlayableExt(path);
      if (playable && !existsSync(path)) throw new Error(`media file not found: ${path}`);
      if (!playable || !isSafeLocalInput(path)) throw new Error('media path not permitted');
      const url = allowMediaPath(path);
      const { size, mtimeMs } = statSync(path);
      const version = `${size}:${mtimeMs}`;
      const last = given.get(path);
      // A player keeps what it loaded from an address for minutes: it would show the last card's video for the next's.
      const isFresh = bust || (last && last.version !== version);
      const address = isFresh ? `${url}?g=${++mediaUrlGen}` : (last?.address ?? url);
      given.set(path, { version, address });
      return address;
    },
    async serve(request, response) {
      const refuse = (status: number, text: string) =>
        void response.writeHead(status, { 'content-type': 'text/plain' }).end(text);
      const path = pathFromUrl(PREFIX + (request.url ?? '').slice(MEDIA_PATH.length));
      if (path === null) return refuse(403, 'forbidden');
      const read: ReadMedia = async (file, step) => {
        const late = setTimeout(() => response.destroy(), driveLimitMs);
        return readMedia(file, step).finally(() => clearTimeout(late));
      };
      const facts = await read(path, () => stat(path)).catch(() => null);
      if (response.destroyed) return;
      if (!facts?.isFile()) return refuse(404, 'not found');

      const { size } = facts;
      const range = parseRange(request.headers.range, size);
      const { start, end: wantedEnd } = range ?? { start: 0, end: size - 1 };
      const isCrowded = range && longAnswers >= MOST_LONG_ANSWERS;
      const end = isCrowded ? Math.min(wantedEnd, start + PIECE_BYTES - 1) : wantedEnd;
      if (end - start >= PIECE_BYTES) {
        longAnswers++;
        finished(response, () => longAnswers--);
      }
      response.writeHead(range ? 206 : 200, {
        'content-type': mimeFor(path),
        'accept-ranges': 'bytes',
        'content-length': end - start + 1,
        ...(range ? { 'content-range': `bytes ${start}-${end}/${size}` } : {}),
      });
      if (request.method === 'HEAD' || end < start) return void response.end();
      const pieces = readPieces(path, start, end, read);
      // It reads one piece ahead of the player. A player drops most of its requests half-way, which closes the file.
      const body = Readable.from(pieces, { objectMode: false, highWaterMark: PIECE_BYTES });
      pipeline(body, response, () => {});
    },
  };
}
