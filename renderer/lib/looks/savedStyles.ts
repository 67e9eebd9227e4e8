import { isStylePreset } from '../../../shared/looks/presetConfig.ts';
import type { StylePreset } from '../../../shared/records/looks.ts';

type Styles = readonly StylePreset[];

/** The entries that are styles, from storage or the backend. */
export const readStyles = (value: unknown): Styles =>
  Array.isArray(value) ? value.filter(isStylePreset).map(({ name, config }) => ({ name, config })) : [];

/** Incoming styles whose names are taken get another. */
export function withFreeNames(present: Styles, incoming: Styles): Styles {
  const taken = new Set(present.map(({ name }) => name));
  return incoming.map(({ name, config }) => {
    let free = name;
    for (let i = 1; taken.has(free); i++) free = i === 1 ? `${name} (imported)` : `${name} (imported ${i})`;
    taken.add(free);
    return { name: free, config };
  });
}

/**
 * The list that this page and the account agree on. `changed` names the styles saved or removed here that the
 * account hasn't heard of: for those the page is right, for every other one the account.
 */
export function mergeStyles(here: Styles, account: Styles, changed: ReadonlySet<string>): Styles {
  // If the account's list comes back empty, the page keeps its own copy.
  if (account.length === 0) return here;
  if (changed.size === 0) return account;
  const theirs = new Map(account.map((style) => [style.name, style]));
  const kept = here.flatMap((style) => {
    const agreed = changed.has(style.name) ? style : theirs.get(style.name);
    theirs.delete(style.name);
    return agreed ?? [];
  });
  return [...kept, ...[...theirs.values()].filter(({ name }) => !changed.has(name))];
}
