const CHECK_MS = 5_000;
/** A tool that neither reads nor writes a byte for a minute hangs, however busy the machine is. */
const IDLE_CHECKS = 12;
/** Where the system doesn't count a process's bytes only its output tells, and a tool may work long in silence. */
const SILENT_CHECKS = 120;

interface StallWatch {
  /** The tool said something, or had to wait for us. */
  alive(): void;
  stop(): void;
}

interface Watched {
  pid: number | undefined;
  /** Reads a file of the system; may fail. */
  readText(path: string): string;
  /** True while the tool can't go on because we keep it waiting. */
  isHeldUp?(): boolean;
  onStall(): void;
}

/** Tells when a child process makes no progress. It counts checks, not time: a computer's sleep is no stall. */
export function watchForStall({ pid, readText, isHeldUp, onStall }: Watched): StallWatch {
  const bytesMoved = (): string | null => {
    try {
      return readText(`/proc/${pid}/io`);
    } catch {
      return null;
    }
  };
  let before: string | null = null;
  let idleChecks = 0;
  const timer = setInterval(() => {
    const now = bytesMoved();
    idleChecks = now !== before || isHeldUp?.() ? 0 : idleChecks + 1;
    before = now;
    if (idleChecks < (now === null ? SILENT_CHECKS : IDLE_CHECKS)) return;
    clearInterval(timer);
    onStall();
  }, CHECK_MS);
  return {
    alive() {
      idleChecks = 0;
    },
    stop: () => clearInterval(timer),
  };
}
