/*
 * Answers GET and HEAD requests with files from one folder. The address is turned into a path
 * inside that folder, the file's facts give the headers, and the content is then streamed unless
 * the client's copy is still current. Addresses that lead outside and files that don't exist get
 * the same 404.
 */
import { createReadStream } from 'node:fs';
import { stat } from 'node:fs/promises';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { extname, join, resolve, sep } from 'node:path';

const TYPES: Record<string, string> = {
  '.css': 'text/css; charset=utf-8',
  '.gif': 'image/gif',
  '.html': 'text/html; charset=utf-8',
  '.ico': 'image/x-icon',
  '.jpeg': 'image/jpeg',
  '.jpg': 'image/jpeg',
  '.js': 'text/javascript; charset=utf-8',
  '.json': 'application/json',
  '.mjs': 'text/javascript; charset=utf-8',
  '.mp3': 'audio/mpeg',
  '.otf': 'font/otf',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.ttf': 'font/ttf',
  '.txt': 'text/plain; charset=utf-8',
  '.wasm': 'application/wasm',
  '.wav': 'audio/wav',
  '.webp': 'image/webp',
  '.woff': 'font/woff',
  '.woff2': 'font/woff2',
};

/** The build names such files after their content, so a cached copy is always the right one. */
const NAMED_BY_CONTENT = /\/assets\/[^/]+-[\w-]{8}\.\w+$/;

/** The file that a request below a prefix means, or null when it leads out of the folder. */
function fileFor(url: string, prefix: string, folder: string): string | null {
  try {
    // Decoded before the path is resolved, so that an encoded ".." is seen by the check below. A
    // malformed escape throws and ends as null.
    const path = decodeURIComponent(url.split('?', 1)[0]!.slice(prefix.length));
    if (path.includes('\0')) return null;
    const root = resolve(folder);
    const file = resolve(join(root, path === '' || path.endsWith('/') ? `${path}index.html` : path));
    // The separator matters: from /srv/media, "../media2/a" resolves to /srv/media2/a, which
    // starts with the root's name but lies outside it.
    return file.startsWith(root + sep) ? file : null;
  } catch {
    return null;
  }
}

export async function sendFile(
  request: IncomingMessage,
  response: ServerResponse,
  prefix: string,
  folder: string,
): Promise<void> {
  const refuse = (status: number, text: string) =>
    response.writeHead(status, { 'content-type': 'text/plain' }).end(text);
  if (request.method !== 'GET' && request.method !== 'HEAD') return void refuse(405, 'Method not allowed');
  const file = fileFor(request.url ?? '/', prefix, folder);
  const facts = file === null ? null : await stat(file).catch(() => null);
  if (file === null || !facts?.isFile()) return void refuse(404, 'Not found');

  // Size and modification time in base 36: 1296 bytes changed at 46656 ms give "100-1000". Either
  // one changing makes a new tag.
  const etag = `"${facts.size.toString(36)}-${Math.round(facts.mtimeMs).toString(36)}"`;
  const headers = {
    etag,
    'content-type': TYPES[extname(file).toLowerCase()] ?? 'application/octet-stream',
    'cache-control': NAMED_BY_CONTENT.test(file.split(sep).join('/'))
      ? 'max-age=31536000, immutable'
      : 'no-cache',
    'x-content-type-options': 'nosniff',
  };
  if (request.headers['if-none-match'] === etag) return void response.writeHead(304, headers).end();
  response.writeHead(200, { ...headers, 'content-length': facts.size });
  // HEAD gets the same headers, length included, but no body.
  if (request.method === 'HEAD') return void response.end();
  // The status is already written when reading fails, so cutting the connection is the only way
  // left to signal it.
  createReadStream(file)
    .on('error', () => response.destroy())
    .pipe(response);
}
