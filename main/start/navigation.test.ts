/*
 * Checks which addresses count as the app's own page. An installed document must match in scheme,
 * origin and decoded path; a development one matches on origin alone, unless that origin is
 * `null`, as with `file:`.
 */
import { expect, it } from 'vitest';
import { devDocument, installedDocument, isAppDocument } from './navigation.ts';

const installed = installedDocument('http://app.tessary.localhost/index.html');
const dev = devDocument('http://localhost:5173/');

// `%69` decodes to `i`, so the second row matches; `%zz` can't be decoded and is refused.
it.each([
  ['http://app.tessary.localhost/index.html?mode=clips#end', installed, true],
  ['http://app.tessary.localhost/%69ndex.html', installed, true],
  ['http://app.tessary.localhost/overlay.html', installed, false],
  ['http://app.tessary.localhost:81/index.html', installed, false],
  ['https://app.tessary.localhost/index.html', installed, false],
  ['http://app.tessary.localhost/%zz', installed, false],
  ['file:///etc/passwd', installed, false],
  ['data:text/html,x', installed, false],
  ['not a url', installed, false],
  ['http://localhost:5173/any/path', dev, true],
  ['http://localhost:5174/', dev, false],
  ['file:///a', devDocument('file:///a'), false],
])('%s', (target, document, own) => {
  expect(isAppDocument(target, document)).toBe(own);
});
