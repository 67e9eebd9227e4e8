import { spanBlock } from '../../timeline/laneBlocks.ts';
import { questionShown } from '../questionShown.ts';

/** The lanes of the question and of the video's title; one without a text is left out. */
export function streetTitleRows(question: string, title: string, lengthSec: number, titleEnabled: boolean) {
  const rows = [
    {
      key: 'question',
      label: 'Question',
      text: questionShown(question, titleEnabled) ? question.trim() : '',
    },
    { key: 'title', label: 'Video title', text: title.trim() },
  ] as const;
  return rows
    .filter(({ text }) => text !== '')
    .map(({ key, label, text }) => ({ key, label, blocks: [spanBlock(key, 0, lengthSec, text)] }));
}
