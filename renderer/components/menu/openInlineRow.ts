import type { ReactNode } from 'react';
import { receiverSlot } from '../../lib/menu/receiverSlot.ts';

/** A small row of buttons at a point of the window. */
export interface InlineRowRequest {
  x: number;
  y: number;
  render(close: () => void): ReactNode;
}

export const { receive: receiveInlineRows, send: openInlineRow } = receiverSlot<InlineRowRequest>();
