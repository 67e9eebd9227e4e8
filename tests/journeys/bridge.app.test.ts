/*
 * Calls the window's bridge from inside the real page and checks its answers, its failures and the
 * limits it sets. One app is launched for the whole group, so the tests share its page, its log
 * and its record of what was opened outside. Most of them send a list of calls through one helper,
 * which runs them in order and turns a rejection into its text, so that answers and failures can
 * be compared as plain lists. Beyond the bridge, they try navigation, direct requests to the app's
 * server and a second launch.
 */
import { execFileSync } from 'node:child_process';
import { request } from 'node:http';
import { join } from 'node:path';
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import type { Bridge } from '../../bridge/bridge.ts';
import { LUMVEX } from '../../bridge/table.ts';
import type { EngineEvent } from '../../shared/records/engineEvent.ts';
import { launchApp, type TestApp } from '../drivers/app.ts';
import { startHost } from '../drivers/host.ts';

/**
 * Keeps the member's name together with its arguments, so a list of calls can be written as data
 * and sent to the page.
 */
type Call = [member: keyof Bridge, ...args: unknown[]];

/** Calls one member after another in the page; a failure answers its text. */
const ask = (app: TestApp, calls: Call[]) =>
  app.page.evaluate(async (list) => {
    const members = window.lumvex as unknown as Record<string, (...args: unknown[]) => unknown>;
    const answers: unknown[] = [];
    // Each call is awaited before the next one starts, so answers stand at the index of their
    // call. Promise.resolve lets a member that answers directly be treated like one that returns a
    // promise.
    for (const [member, ...args] of list)
      answers.push(await Promise.resolve(members[member]!(...args)).catch((error: Error) => error.message));
    return answers;
  }, calls);

/** Where the window's fixed origin really lies, as any program of this machine can find out. */
function serverPort(userData: string): number {
  // The option -ww keeps ps from cutting long command lines, which could lose the part with the
  // port.
  const commands = execFileSync('ps', ['-ww', '-eo', 'args='], { encoding: 'utf8' }).split('\n');
  // Other instances may be running on the machine, so only processes that carry this app's own
  // data folder are looked at.
  const own = commands.filter((command) => command.includes(userData)).join('\n');
  return Number(/app\.tessary\.localhost:80 [^ ]*:(\d+)/.exec(own)?.[1]);
}

const statusFor = (port: number, path: string) =>
  new Promise<number | undefined>((resolve, reject) => {
    // Sends the host name that the window itself uses, so a refusal is not simply due to an
    // unknown host.
    const headers = { host: 'app.tessary.localhost' };
    request({ host: '127.0.0.1', port, path, headers }, (response) => {
      // The body is of no interest but has to be drained, or the response would never end and
      // would hold its connection.
      response.resume();
      resolve(response.statusCode);
    })
      .on('error', reject)
      .end();
  });

describe('a page in the real window', () => {
  let app: TestApp;
  beforeAll(async () => {
    app = await launchApp();
  });
  afterAll(() => app.close());

  it('gets the neutral answer of members that have nothing to give', async () => {
    const gone = '/gone/take.mp4';
    // Pairs each call with the answer for "nothing there": a missing file, a dialog without a
    // choice, an unknown handle or no session. These resolve and do not reject, so the page needs
    // no error handling for them.
    const neutral: [Call, unknown][] = [
      [['pickVideos'], []],
      [['pickVideo'], null],
      [['pickSavePath', gone], ''],
      [['pickImage'], null],
      [['imageDataUrl', '/gone.png'], null],
      [['pickAudio'], null],
      [['pickMusicFolder'], null],
      [['pickVideoFolder'], null],
      [['openExternal', 'file:///etc/passwd'], null],
      [['openPath', gone], 'That file is no longer where the app put it.'],
      [['exportLogs'], ''],
      [['apiFetch', 'https://elsewhere.example/', {}], { status: 403, ok: false, body: '' }],
      [['getSessionToken'], ''],
      [['getDemoKey'], ''],
      [['probeDuration', gone], 0],
      [['firstFrame', gone], null],
      [['clipsProbeStream', gone], null],
      [['timelineFilmstrip', { path: gone, tier: 'coarse', chunk: 0 }], null],
      [['timelineWaveform', gone], null],
      [['timelineOnsetEnvelope', gone], null],
      [['previewCaptions', gone, 10, 'English', null], null],
      [['previewReframe', gone, [], null, null, null], null],
      [['followPerson', gone, {}, 'token'], null],
      [['scanFaces', gone, { end: 1 }, 'token'], null],
      [['pickFont'], null],
      [['clipsLoadProject', 'no hash'], null],
      [['streetLoadProject', 'no hash'], null],
      [['clipsWriteMetadata', gone, {}], null],
      [['multicamHasTranscript', [gone]], false],
      [['multicamRecutCheck', [gone]], 'none'],
      [['multicamReadAnalysis', [gone, gone]], null],
      [['multicamSeedAnalysis', 'no handle', [gone]], 'none'],
      [['projectSaveAs', 'edit', '{}'], { ok: false, reason: 'invalid' }],
      [['projectWrite', 'no handle', '{}'], { ok: false, reason: 'unknown-handle' }],
      [['projectOpen'], null],
      [['projectLocate', 'take.mp4'], null],
      [['mediaStat', [gone]], [{ exists: false, size: 0 }]],
    ];
    const calls = neutral.map(([call]) => call);
    const answers = await ask(app, calls);
    // Names are compared together with answers, so a mismatch shows which member it came from.
    expect(calls.map(([member], index) => [member, answers[index]])).toEqual(
      neutral.map(([[member], answer]) => [member, answer]),
    );
    // The list above asked to open a file: address, so an empty record shows that it was dropped
    // and not just answered with null.
    expect(app.outside.opened).toEqual([]);
  });

  it('reads why a request failed, in its wrapper', async () => {
    const failures: [Call, string][] = [
      [['clipsHash', '-rf'], 'hash path not permitted'],
      [['clipsReadAnalysis', '/etc/passwd'], 'analysis path not permitted'],
      [['clipsProxyPath', 'no hash'], 'invalid proxy hash'],
      [['readFont', '/etc/passwd'], 'refused: outside font cache'],
      [['clipsSaveProject', { source: {} }], 'invalid project hash'],
      [['streetSaveProject', {}], 'invalid street project hash'],
      [['multicamOutputPath', ['/gone/a.mp4', '/gone/b.mp4']], 'multicam inputs must be local video files'],
    ];
    const calls = failures.map(([call]) => call);
    // The wrapper puts the member's name before the handler's own text. A page that shows or
    // inspects the reason has to expect this prefix.
    expect(await ask(app, calls)).toEqual(
      failures.map(([[member], text]) => `Error invoking remote method '${member}': Error: ${text}`),
    );
  });

  it('learns the run id of a refused render before its failure', async () => {
    const story = await app.page.evaluate(async () => {
      const told: (EngineEvent | string)[] = [];
      const event = new Promise<void>((resolve) => {
        // The listener is set before the render starts, so an early failure can't be missed. Both
        // it and the returned id are added to one list, whose order is the thing being tested.
        window.lumvex.onProgress((progress) => {
          told.push(progress);
          resolve();
        });
      });
      told.push(await window.lumvex.startRender({ input: '/gone/take.mp4' } as never));
      // The failure comes as a progress event and not as a rejection of startRender, so it has to
      // be awaited on its own.
      await event;
      return told;
    });
    expect(story).toEqual([
      expect.stringMatching(/^run-\d+$/),
      expect.objectContaining({ message: 'that video file is no longer readable (LMX-ENGINE-3001)' }),
    ]);
  });

  it('stays on its own document and lets nobody else in', async () => {
    const own = app.page.url();
    for (const url of ['https://example.com/away', `${own}/../overlay.html`, 'about:blank', 'mailto:a@b.c']) {
      await app.page.evaluate((target) => location.assign(target), url);
      // Waits for the host's log line before trying the next address. The URL is normalised first,
      // since the log shows '/../' already resolved.
      await app.host.logged(`blocked will-navigate away from the app { url: '${new URL(url)}' }`);
    }
    await app.page.evaluate(() => {
      window.open('file:///etc/passwd');
      window.open('https://example.com/help');
    });
    // Two windows were asked for, and only the https address is handed on to the system; the file
    // address leaves no trace in the record.
    await expect.poll(() => app.outside.opened).toEqual(['https://example.com/help']);
    expect(app.page.url()).toBe(own);

    const port = serverPort(app.userData);
    // The port can be found and the host name is right, yet both the page and the media are
    // refused to a plain request.
    for (const path of ['/index.html', '/media/take.mp4']) expect(await statusFor(port, path)).toBe(403);
  });

  it('keeps the order of a long message and the short one after it, and carries a long answer', async () => {
    const answer = await app.page.evaluate(async (hash) => {
      // Each text holds an emoji, a line break and a quote, so lengths in characters and bytes
      // differ and escaping matters. With 20,000 of them the message becomes long.
      const words = Array.from({ length: 20_000 }, (_, at) => ({ text: '🙂\n"', start: at, end: at + 1 }));
      // Deliberately not awaited: the short load request is sent right behind the long save and
      // must still find the project stored. The last word, from 19,999 to 20,000, shows that
      // nothing was cut off.
      void window.lumvex.clipsSaveProject({ version: 6, source: { hash }, words } as never);
      return (await window.lumvex.clipsLoadProject(hash))?.words.at(-1);
    }, 'b'.repeat(64));
    expect(answer).toEqual({ text: '🙂\n"', start: 19_999, end: 20_000 });
  });

  it('takes the projects and links of a second launch, which ends', async () => {
    await app.page.evaluate(() => {
      const told: string[] = [];
      // The list is put on the window because it has to outlive this call; later calls into the
      // page read it there.
      Object.assign(window, { told });
      window.lumvex.onProjectOpenFile((path) => told.push(path));
      window.lumvex.onDeepLink((url) => told.push(url));
      // Sent after both listeners are in place, so nothing can be delivered before the page is
      // able to receive it.
      window.lumvex.projectReady(true);
    });
    const second = startHost({
      program: app.host.process.spawnargs.find((arg) => arg.endsWith('host.mjs'))!,
      args: ['wedding.tessary', 'lumvex://help'],
      userData: app.userData,
      workingFolder: app.userData,
      env: { HOME: app.userData, TESSARY_USER_DATA: app.userData, TESSARY_HEADLESS: '1' },
    });
    // The second process hands over its arguments and ends normally, leaving the first app in
    // charge of the same data folder.
    expect(await second.exited).toBe(0);
    await app.page.waitForFunction(() => (window as never as { told: string[] }).told.length === 2);
    // The link arrives before the project, although it came second on the command line. The
    // project's relative name is resolved against the working folder of the second launch.
    expect(await app.page.evaluate(() => (window as never as { told: string[] }).told)).toEqual([
      'lumvex://help',
      join(app.userData, 'wedding.tessary'),
    ]);
  });

  it('gets an answer or a reason whatever it sends, and the host takes no harm', async () => {
    const reachesTheNetwork = ['listFonts', 'ensureFont', 'previewFont'];
    // The names come from the bridge's own table, so a request added there is tested without a
    // change here.
    const names = Object.entries(LUMVEX)
      .filter(([name, { kind }]) => kind === 'request' && !reachesTheNetwork.includes(name))
      .map(([name]) => name as keyof Bridge);
    // Covers missing arguments, null, wrong types, path climbing, a NUL character, a huge claimed
    // length and objects whose fields have the wrong shape.
    const strange = [
      [],
      [null, null, null],
      [7, -1, 'x'],
      [[[]], {}, []],
      ['../../x', '__proto__', {}],
      ['\0', { length: 1e9 }, true],
      [{ input: {}, inputs: [null], cameras: [null], path: 7, api: 3, source: null }],
    ];
    // Every name is combined with each of the seven argument lists. The annotation keeps the
    // result a Call and not a loose array.
    const calls = names.flatMap((name) => strange.map((args): Call => [name, ...args]));
    const answers = await ask(app, calls);
    // A failure of this kind means that a handler used an argument without looking at it.
    const unread = /^Error invoking remote method '\w+': (Type|Range|Reference)Error/;
    // Collects the calls themselves, so a failing run shows which member and which arguments
    // caused it. Refusals with a proper reason pass.
    const broken = calls.filter((_, index) => unread.test(String(answers[index])));
    expect(broken).toEqual([]);
    expect(app.host.log()).not.toContain('LMX-SYS-5001');
  });
});
