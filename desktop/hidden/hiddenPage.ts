/*
 * Drives one browser page over a debug pipe. A blank target is created and attached to, then its
 * size, events, request filter and start script are set up, and only after that does the caller
 * get an object to load, call, resize and capture with. Session events keep the shared state
 * current: which document last finished loading, and whether the page is gone.
 */
import type { DebugPipe } from '../browser/debugPipe.ts';
import type { HiddenPage, HiddenPageOptions } from '../types.ts';

/** Opens a page in a window of its own: pages that share one now and then wait seconds for each other's pictures. */
export async function openHiddenPage(
  pipe: DebugPipe,
  options: HiddenPageOptions,
  allow: (url: string) => boolean,
): Promise<HiddenPage> {
  const { targetId } = await pipe.send('Target.createTarget', {
    url: 'about:blank',
    newWindow: true,
    // The page gets its own size below. In a smaller window the bars leave it no room, and it never draws; a larger
    // one only takes longer to paint.
    width: 800,
    height: 600,
  });
  const { sessionId } = await pipe.send('Target.attachToTarget', { targetId, flatten: true });
  const session = pipe.session(sessionId);
  let size = { width: options.width, height: options.height };
  let closed = false;
  // The pipe also reports the detachment of other pages, so the session id decides. Failing the
  // session ends calls that would otherwise wait for an answer forever.
  pipe.on('Target.detachedFromTarget', (event) => {
    if (event.sessionId !== sessionId) return;
    closed = true;
    session.fail('the hidden page has closed');
  });
  // Matched by document, because the new page's initial blank document may report its load late.
  let lastLoaded: string | undefined;
  session.on('Page.lifecycleEvent', ({ name, loaderId }) => {
    if (name === 'load') lastLoaded = loaderId;
  });
  session.on('Inspector.targetCrashed', () => session.fail('the hidden page has crashed'));
  // With Fetch enabled, each request stands still until it is told to continue or fail. Addresses
  // with data: or blob: carry or name content the page already has, so they skip the filter.
  session.on('Fetch.requestPaused', ({ requestId, request: { url } }) => {
    if (/^(data|blob):/.test(url) || allow(url)) session.tell('Fetch.continueRequest', { requestId });
    else session.tell('Fetch.failRequest', { requestId, errorReason: 'BlockedByClient' });
  });

  const resize = async (width: number, height: number, pixelRatio = 1) => {
    // Kept for capture, whose default area is the whole page at its current size.
    size = { width, height };
    await session.send('Emulation.setDeviceMetricsOverride', {
      width,
      height,
      deviceScaleFactor: pixelRatio,
      mobile: false,
    });
  };
  // All of this has to be in force before the first navigation: the start script runs only in
  // documents created later, and earlier requests would pass unfiltered.
  await Promise.all([
    resize(size.width, size.height),
    session.send('Inspector.enable'),
    session.send('Page.enable'),
    session.send('Page.setLifecycleEventsEnabled', { enabled: true }),
    session.send('Runtime.enable'),
    session.send('Fetch.enable', { patterns: [{ urlPattern: '*' }] }),
    session.send('Emulation.setDefaultBackgroundColorOverride', { color: { r: 0, g: 0, b: 0, a: 0 } }),
    options.startScript &&
      session.send('Page.addScriptToEvaluateOnNewDocument', { source: options.startScript }),
  ]);

  return {
    async load(url) {
      const { errorText, loaderId } = await session.send('Page.navigate', { url });
      if (errorText) throw new Error(`The hidden page at ${url} could not be loaded: ${errorText}`);
      // The load event may come before or after the answer to the navigation, so the stored id is
      // checked first and again after each lifecycle event.
      while (lastLoaded !== loaderId) await session.next('Page.lifecycleEvent');
    },
    resize,
    async call<T>(name: string, ...args: unknown[]) {
      // A call of add with 1 and 2 evaluates globalThis["add"](...[1,2]). Arguments and result
      // travel as JSON, so functions don't survive the trip; a returned promise is awaited.
      const { result, exceptionDetails } = await session.send('Runtime.evaluate', {
        expression: `globalThis[${JSON.stringify(name)}](...${JSON.stringify(args)})`,
        awaitPromise: true,
        returnByValue: true,
      });
      if (exceptionDetails) {
        const { exception, text } = exceptionDetails;
        // Only the first line is kept, without the stack: "Error: no room" becomes "no room",
        // while "TypeError: ..." keeps its prefix.
        throw new Error(exception?.description?.split('\n', 1)[0]?.replace(/^Error: /, '') ?? text);
      }
      return result.value as T;
    },
    async capture(area) {
      // Later entries win: an area replaces the page's origin and size where it names them, but
      // never the scale.
      const { data } = await session.send('Page.captureScreenshot', {
        format: 'png',
        optimizeForSpeed: true,
        captureBeyondViewport: false,
        clip: { x: 0, y: 0, ...size, ...area, scale: 1 },
      });
      return Buffer.from(data, 'base64');
    },
    async close() {
      // A page already gone is not asked again, and a failure is ignored because the browser may
      // have ended meanwhile.
      if (!closed) await pipe.send('Target.closeTarget', { targetId }).catch(() => {});
      closed = true;
    },
    isClosed: () => closed,
  };
}
