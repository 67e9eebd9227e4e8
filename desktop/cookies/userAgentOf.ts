const SYSTEMS: Partial<Record<NodeJS.Platform, string>> = { darwin: 'Macintosh', win32: 'Windows' };

/** Without it a server's list of sessions knows this application only as "node". */
export const userAgentOf = (appName: string): string =>
  `${appName} (${SYSTEMS[process.platform] ?? 'Linux'})`;
