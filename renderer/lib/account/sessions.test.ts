/*
 * Checks the device labels and bare tokens that are read out of raw user agents and cookies.
 */
import { expect, it } from 'vitest';
import { bareSessionToken, deviceLabel } from './sessions.ts';

it.each([
  ['Mozilla/5.0 (iPhone; CPU iPhone OS 17_0 like Mac OS X) Mobile Safari/604.1', 'Safari · iOS'],
  ['Mozilla/5.0 (Macintosh; Intel Mac OS X 14) Firefox/130', 'Firefox · macOS'],
  ['Mozilla/5.0 (Linux; Android 14) Chrome/130 Safari/537', 'Chrome · Android'],
  ['Mozilla/5.0 (Windows NT 10.0) Chrome/130 Safari/537 Edg/130', 'Edge · Windows'],
  ['Tessary Mozilla/5.0 (Windows NT 10.0) Chrome/130', 'Tessary app · Windows'],
  ['', 'Unknown device'],
])('%s is %s', (userAgent, label) => expect(deviceLabel(userAgent)).toBe(label));

// Just the last dot and its tail go, so a.b.sig= leaves a.b. A leading dot stays, and undecodable
// text is cut as it is.
it.each([
  ['a.b.sig%3D', 'a.b'],
  ['.abc', '.abc'],
  ['a%zz.sig', 'a%zz'],
])('the cookie %s is the session %s', (cookie, token) => expect(bareSessionToken(cookie)).toBe(token));
