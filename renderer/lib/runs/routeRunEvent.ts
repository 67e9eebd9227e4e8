import type { EngineEvent } from '../../../shared/records/engineEvent.ts';
import { deferWhileStarting } from './earlyEvents.ts';

/** A store that starts runs of its own. */
export interface RunOwner {
  owns(runId: string): boolean;
  onEvent(event: EngineEvent): void;
}

export interface RunRoutes {
  /** In the order in which they are asked. */
  owners: readonly RunOwner[];
  /** The export history. */
  record?: (outputs: string[]) => void;
  /** Bookkeeping of runs that end, whoever owns them. */
  ended?: (event: EngineEvent) => void;
  /** The single export, for events that nobody owns. */
  orphans?: { takes(event: EngineEvent): boolean; onEvent(event: EngineEvent): void };
}

/** How the id of a run begins that only makes a playable copy of a video. */
const PROXY_PREFIX = 'proxy-';

/** The end of a render's first pass, which no store needs to hear about. */
const endsPass = (event: EngineEvent): boolean => event.type === 'done' && event.timing?.pass === 'analyze';

/** The end of a multi-camera render: its master is a working file, from which the episode is copied. */
const makesMaster = (event: EngineEvent): boolean => event.type === 'done' && event.timing?.pass === 'render';

const exportedOutputs = (event: EngineEvent): string[] =>
  event.type === 'done' && !event.runId.startsWith(PROXY_PREFIX) && !makesMaster(event)
    ? event.outputs.filter((output) => output && !/\.json$/i.test(output))
    : [];

/** Hands an event of a run to the store that owns it. */
export function routeRunEvent(event: EngineEvent, routes: RunRoutes): void {
  if (endsPass(event)) return;
  const { owners, record, ended, orphans } = routes;
  const taker = owners.find(({ owns }) => owns(event.runId)) ?? (orphans?.takes(event) ? orphans : null);
  if (!taker && deferWhileStarting(() => routeRunEvent(event, routes))) return;
  const outputs = exportedOutputs(event);
  if (outputs.length > 0) record?.(outputs);
  if (event.type === 'done' || event.type === 'error') ended?.(event);
  taker?.onEvent(event);
}
