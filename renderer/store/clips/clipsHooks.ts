/** What other modes lend to Clips; `renderer/start` wires them. */
interface ClipsHooks {
  /** Hands a highlight to Edit. */
  openInEditor?(highlightId: string): Promise<void>;
  /** Runs once the transcript of this recording is paid for. */
  onTranscriptPaid?(path: string): void;
}

export const clipsHooks: ClipsHooks = {};

export const setClipsHooks = (hooks: ClipsHooks): void => void Object.assign(clipsHooks, hooks);
