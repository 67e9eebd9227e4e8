/*
 * Runs the page's side of the bridge against a host played by the test. `openPage` records what
 * the page sends and gives `host` to answer with, so each test decides what comes back and when.
 * Byte buffers take the real way round: `packAnswer` leaves them in `offered` under an address,
 * and the bridge fetches them from there.
 */
import { describe, expect, it, vi } from 'vitest';
import type { RequestAnswer } from './bridge.ts';
import { failureText, type HostMessage, type PageMessage, packAnswer } from './messages.ts';
import { createPageBridge } from './pageBridge.ts';
import { LUMVEX } from './table.ts';

const offered = new Map<string, ArrayBuffer>();
const offer = (bytes: Uint8Array) => {
  const address = `/bytes/${offered.size}`;
  // Copied first, because a view's `buffer` may be larger than the view.
  offered.set(address, new Uint8Array(bytes).buffer);
  return address;
};

function openPage() {
  const sent: PageMessage[] = [];
  const reportError = vi.fn();
  const { bridge, receive } = createPageBridge({
    // Plain `JSON.parse` will do as long as no test sends a last argument of `LONG_TEXT`
    // characters, which `packMessage` would put on a second line.
    send: (text) => sent.push(JSON.parse(text)),
    pathForFile: (file) => `/dropped/${file.name}`,
    takeBytes: async (address) => offered.get(address)!,
    reportError,
  });
  return { bridge, sent, reportError, host: (message: HostMessage) => receive(JSON.stringify(message)) };
}

const idOf = (message?: PageMessage) => (message as Extract<PageMessage, { type: 'request' }>).id;

describe('the page bridge', () => {
  it('holds the table’s members and cannot be changed', () => {
    const { bridge } = openPage();
    // The fixed number has to be changed by hand with the table, so no member comes or goes
    // unnoticed.
    expect(Object.keys(bridge)).toHaveLength(87);
    expect(Object.keys(bridge)).toEqual(Object.keys(LUMVEX));
    expect(Object.isFrozen(bridge)).toBe(true);
  });

  it('gives each request its own answer, in whatever order they come', async () => {
    const { bridge, host, sent } = openPage();
    const hash = bridge.clipsHash('/a.mp4');
    const folder = bridge.outputDir();
    const [first, second] = sent as Extract<PageMessage, { type: 'request' }>[];
    expect(first).toMatchObject({ name: 'clipsHash', args: ['/a.mp4'] });
    // The second request is answered first, so matching by order instead of by id would swap the
    // two.
    host({ type: 'answer', id: second!.id, value: '/out' });
    host({
      type: 'failure',
      id: first!.id,
      message: failureText('clipsHash', new Error('hash path not permitted')),
    });
    expect(await folder).toBe('/out');
    await expect(hash).rejects.toThrow(
      "Error invoking remote method 'clipsHash': Error: hash path not permitted",
    );
  });

  it('sends a recording’s record whole, also when its transcript was sent before', () => {
    const { bridge, sent } = openPage();
    // Quotes need escaping, and `$&` and `$1` mean something to `String.replace`. The transcript
    // is spliced into the finished JSON, where either could garble it.
    const words = [{ text: '"$& $1"', start: 0, end: 1 }];
    // The first two records share one `words` array and the third has its own, so a transcript
    // written out earlier must be used again for the second and not for the third.
    const records = [
      { words, niche: 'a' },
      { words, niche: 'b' },
      { words: [], niche: 'b' },
    ];
    for (const record of records) void bridge.clipsSaveProject(record as never, { aside: true });
    expect(sent.map(({ args }) => args)).toEqual(records.map((record) => [record, { aside: true }]));
  });

  it('brings byte buffers across as bytes, alone and as a field', async () => {
    const { bridge, host, sent } = openPage();
    const taps = bridge.typingTaps();
    // Here the answer itself is the buffer; below it is the field `db`, which travels as null and
    // is filled in again from its address.
    host({ type: 'answer', id: idOf(sent[0]), ...packAnswer(Uint8Array.of(1, 2), offer) });
    expect(new Uint8Array((await taps)!)).toEqual(Uint8Array.of(1, 2));

    const envelope = bridge.timelineOnsetEnvelope('/a.mp4');
    // -12.5 has an exact 32-bit form, so it can be compared without rounding.
    const db = new Uint8Array(Float32Array.of(-12.5).buffer);
    host({ type: 'answer', id: idOf(sent[1]), ...packAnswer({ binSec: 0.01, db }, offer) });
    const answer: RequestAnswer<'timelineOnsetEnvelope'> = await envelope;
    expect(answer!.binSec).toBe(0.01);
    expect([...new Float32Array(answer!.db)]).toEqual([-12.5]);
  });

  it('hands every event to every subscription until it is taken back', () => {
    const { bridge, host, reportError } = openPage();
    // Throws on purpose: the second listener must still get the event, and the error must be
    // reported once.
    const first = vi.fn(() => {
      throw new Error('a broken listener');
    });
    const second = vi.fn();
    const unsubscribe = bridge.onProjectFlush(first);
    bridge.onProjectFlush(second);
    host({ type: 'event', name: 'onProjectFlush', payload: [1] });
    expect(first).toHaveBeenCalledWith(1);
    expect(second).toHaveBeenCalledWith(1);
    expect(reportError).toHaveBeenCalledOnce();
    unsubscribe();
    // Taking a subscription back twice must neither throw nor touch the other one.
    unsubscribe();
    host({ type: 'event', name: 'onProjectFlush', payload: [2] });
    expect(first).toHaveBeenCalledOnce();
    expect(second).toHaveBeenLastCalledWith(2);
  });
});
