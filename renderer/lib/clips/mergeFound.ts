import { parseNiche } from '../../../shared/clips/parseNiche.ts';
import { parseParts } from '../../../shared/clips/parseParts.ts';
import { without } from '../../../shared/general/without.ts';
import type { ClipsAnalysis } from '../../../shared/records/renderJob.ts';
import { sanitizeWords } from '../words/sanitizeWords.ts';
import { addFound } from './addFound.ts';
import type { SavedFields } from './clipsRecord.ts';
import { foundHighlights } from './readHighlights.ts';

/** What a recording's record becomes through a finished search. */
export function mergeFound(saved: SavedFields, found: ClipsAnalysis) {
  const runSeq = saved.runSeq + 1;
  const incoming = foundHighlights(found.highlights, runSeq);
  const { highlights, newIds, droppedIds } = addFound(saved.highlights, incoming);
  return {
    newIds,
    droppedIds,
    changed: {
      words: sanitizeWords(found.words, 'clips:analysis'),
      highlights,
      savedLayouts: without(saved.savedLayouts, droppedIds),
      runSeq,
      transcriptUnpaid: false,
      transcriptBegun: false,
      speakerParts: parseParts(found.parts) ?? saved.speakerParts,
      detectedNiche: parseNiche(found.niche) ?? saved.detectedNiche,
    },
  };
}
