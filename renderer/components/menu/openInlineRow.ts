import type { ReactNode } from 'react';

/** A small row of buttons at a point of the window. */
export interface InlineRowRequest {
  x: number;
  y: number;
  render(close: () => void): ReactNode;
}

type Receiver = (request: InlineRowRequest) => void;
let receiver: Receiver | null = null;

/** The mounted row takes the requests; unmounting, it removes only its own registration. */
export function receiveInlineRows(receive: Receiver): () => void {
  receiver = receive;
  return () => {
    if (receiver === receive) receiver = null;
  };
}

/** False when no row is mounted to show it. */
export function openInlineRow(request: InlineRowRequest): boolean {
  receiver?.(request);
  return receiver !== null;
}
