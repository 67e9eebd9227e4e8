/*
 * Draws the title rows and the captions above the cut. Picking a title block seeks to it and opens
 * the interview dialog, and picking a caption word leads to that word in the transcript.
 */
import { assembledDuration } from '../../../lib/street/cut/assemble.ts';
import { sourceWordAt } from '../../../lib/street/cut/cutWords.ts';
import { streetTitleRows } from '../../../lib/street/dock/streetTitleRows.ts';
import { askTranscriptAt } from '../../../lib/transcript/transcriptAsk.ts';
import { useEditor } from '../../../store/editor/useEditor.ts';
import { useStreet } from '../../../store/street/useStreet.ts';
import { useStreetCaptions } from '../../../store/street/useStreetCaptions.ts';
import { useStreetInterview } from '../../../store/street/useStreetInterview.ts';
import { useStreetPieces } from '../../../store/street/useStreetPieces.ts';
import { useDock } from '../../timeline/dockContext.ts';
import { CaptionLane } from '../../timeline/lanes/CaptionLane.tsx';
import { TextLane } from '../../timeline/lanes/TextLane.tsx';

export function StreetTextLanes() {
  const { seek } = useDock();
  const pieces = useStreetPieces();
  const phrases = useStreetCaptions();
  // The selectors are called as arguments, so this call must stay unconditional.
  const rows = streetTitleRows(
    useStreetInterview(({ options }) => options.questionText),
    useStreetInterview(({ options }) => options.questionTitle),
    assembledDuration(pieces),
    useEditor(({ title }) => title.enabled),
  );

  // Captions run on the time of the cut but the transcript on that of its source, so the word is
  // looked up through the pieces. Where none is found, the click does nothing.
  function openWord(masterSec: number): void {
    const found = sourceWordAt(pieces, useStreet.getState().sources, masterSec);
    if (found) askTranscriptAt('street', found.word.start, found.sourceId, found.word.end);
  }

  return (
    <>
      {rows.map(({ key, label, blocks }) => (
        <TextLane
          key={key}
          label={label}
          tone="title"
          blocks={blocks}
          onPick={({ start }) => {
            // The playhead moves first, then the dialog opens and is told which row it came from.
            seek(start);
            useStreetInterview.getState().openDialog({ from: key });
          }}
        />
      ))}
      <CaptionLane phrases={phrases} onPickWord={openWord} />
    </>
  );
}
