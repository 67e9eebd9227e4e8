/*
 * Keeps one list of styles per account, as JSON text in a single row. A PUT replaces the whole
 * list, so the client has to send every style it wants to keep, and the last write wins.
 */
import { Hono } from 'hono';
import { isRec } from '../../shared/general/typeGuards.ts';
import { jsonOf, refuse, type Service, type SignedIn, signedIn } from '../service.ts';

interface SavedStyle {
  name: string;
  config: Record<string, unknown>;
}

const isStyle = (entry: unknown): entry is SavedStyle =>
  isRec(entry) && typeof entry.name === 'string' && isRec(entry.config);

/** GET and PUT /api/presets: the list is the app's; it is kept and answered as it came. */
export function savedStyleRoutes(service: Service) {
  const find = service.store
    .prepare<[string], string>('SELECT list FROM saved_styles WHERE account = ?')
    .pluck();
  const put = service.store.prepare('INSERT OR REPLACE INTO saved_styles (account, list) VALUES (?, ?)');
  const app = new Hono<SignedIn>().use(signedIn(service));

  app.get('/', (c) => c.json({ presets: JSON.parse(find.get(c.var.person.id) ?? '[]') }));

  app.put('/', async (c) => {
    const body = await jsonOf(c);
    const presets = isRec(body) ? body.presets : undefined;
    // One malformed entry refuses the whole list and leaves the stored one unchanged; an empty
    // list is valid and clears it.
    if (!Array.isArray(presets) || !presets.every(isStyle))
      return refuse(c, 400, 'bad_styles', 'A saved style needs a name and its settings.');
    // Fields other than these two are dropped.
    const list = presets.map(({ name, config }) => ({ name, config }));
    put.run(c.var.person.id, JSON.stringify(list));
    return c.body(null, 204);
  });
  return app;
}
