import { lumvex } from '../../../bridge/client.ts';
import type { LogLevel } from '../../../bridge/records/host.ts';

type Detail = Record<string, unknown>;
type Write = (message: string, detail?: Detail) => void;
type PageLogger = Record<LogLevel, Write>;

/** A logger of the page; the host writes its lines into the application's log. It never fails. */
export function rlog(scope: string): PageLogger {
  const at =
    (level: LogLevel): Write =>
    (message, detail) => {
      try {
        lumvex().log({ scope, level, message, ...(detail ? { detail } : {}) });
      } catch {
        // Without a host the line can't be logged anywhere.
      }
    };
  return { info: at('info'), warn: at('warn'), error: at('error'), debug: at('debug') };
}

/** Sends uncaught failures of the page to the log; nothing is shown for them. */
export function installRendererErrorLogging(target: Window = window): () => void {
  const log = rlog('sys');
  const onError = ({ error, message }: ErrorEvent) => {
    const failure = error instanceof Error ? error : null;
    log.error(
      `[LMX-SYS-5003] ${failure?.message ?? message}`,
      failure?.stack ? { stack: failure.stack } : {},
    );
  };
  const onRejection = ({ reason }: PromiseRejectionEvent) =>
    log.error(`[LMX-SYS-5003] unhandled rejection: ${String(reason)}`);
  target.addEventListener('error', onError);
  target.addEventListener('unhandledrejection', onRejection);
  return () => {
    target.removeEventListener('error', onError);
    target.removeEventListener('unhandledrejection', onRejection);
  };
}
