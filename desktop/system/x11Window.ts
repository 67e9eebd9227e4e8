import { runProgram } from './runProgram.ts';

/** The X11 window of a process, as a number in text; null on other displays or without the `xprop` program. */
export async function windowOfProcess(pid: number): Promise<string | null> {
  if (!process.env.DISPLAY) return null;
  const list = await runProgram('xprop', ['-root', '_NET_CLIENT_LIST_STACKING']);
  const ids = list.output.match(/0x[0-9a-f]+/g) ?? [];
  const pids = await Promise.all(ids.map((id) => runProgram('xprop', ['-id', id, '_NET_WM_PID'])));
  const own = ids.filter((_, index) => pids[index]?.output.trim().endsWith(` = ${pid}`));
  return own.at(-1) ?? null;
}
