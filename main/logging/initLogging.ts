import { type LogFile, openLogFile } from './logFile.ts';
import { getLogger, openSinks } from './logger.ts';

interface LoggingSettings {
  folder: string;
  version: string;
  /** Was a development page address set when the host was started? */
  isDev: boolean;
  level: string | undefined;
}

const openOrNone = (folder: string): LogFile | null => {
  try {
    return openLogFile(folder);
  } catch {
    return null;
  }
};

/** Sets up the log and catches what nobody else caught; the host keeps running. */
export function initLogging({ folder, version, isDev, level }: LoggingSettings): void {
  const inForce = openSinks(openOrNone(folder), level || (isDev ? 'debug' : 'info'), isDev);
  // A closed terminal makes every line to it fail, and each failure would be logged there again.
  process.stdout.on('error', () => {});
  const uncaught = (failure: unknown) => getLogger('sys').error('[LMX-SYS-5001]', failure);
  process.on('uncaughtException', uncaught);
  process.on('unhandledRejection', uncaught);
  getLogger('main').info(`Tessary ${version} starting — file log level ${inForce}`);
}
