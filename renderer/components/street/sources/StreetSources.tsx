/*
 * Renders the interviews tab: the master block, then one large drop tile while there are no
 * sources, or the ordered cards with a compact tile below them. Both tiles feed the same handler,
 * whose outcome decides whether the status line shows the unreadable message. A removal is
 * confirmed first and then goes to the street store, whose `sources` the tab subscribes to.
 */
import { useState } from 'react';
import type { StreetSource } from '../../../lib/street/cut/records.ts';
import { confirmAction } from '../../../store/shell/useConfirm.ts';
import { dropInterviews, NONE_READABLE } from '../../../store/street/stage/dropInterviews.ts';
import { useStreet } from '../../../store/street/useStreet.ts';
import { StatusLine } from '../../controls/StatusLine.tsx';
import { DropTile } from '../../files/DropTile.tsx';
import { StreetMaster } from '../master/StreetMaster.tsx';
import { SourceCard } from './SourceCard.tsx';
import styles from './StreetSources.module.css';

async function askToRemove({ id, name }: StreetSource): Promise<void> {
  const isSure = await confirmAction({
    title: `Remove ${name}?`,
    body: 'Every piece of it comes out of the cut. The other interviews are untouched.',
    confirmLabel: 'Remove it',
    danger: true,
  });
  // The store is read only after the answer, and the id picks the interview, so a list that
  // changed while the dialog stood open does no harm.
  if (isSure) useStreet.getState().removeSource(id);
}

/** The "Interviews" tab. */
export function StreetSources() {
  const sources = useStreet((state) => state.sources);
  const [failed, setFailed] = useState(false);
  const onPaths = async (paths: string[]): Promise<void> => {
    // Cleared before the await, so that an old error doesn't stand while the new files are being
    // read.
    setFailed(false);
    setFailed(!(await dropInterviews(paths)));
  };
  return (
    <div className={styles.tab}>
      <StreetMaster />
      {sources.length === 0 ? (
        <DropTile
          label="Drop your interviews"
          note="Several people answering the same question"
          onPaths={onPaths}
        />
      ) : (
        <>
          <ol className={styles.cards} aria-label="Interviews">
            {sources.map((source, index) => (
              <SourceCard key={source.id} {...{ index, source }} onRemove={() => void askToRemove(source)} />
            ))}
          </ol>
          <DropTile size="compact" label="Add an interview" onPaths={onPaths} />
        </>
      )}
      <StatusLine status={failed ? { kind: 'err', text: NONE_READABLE } : null} />
    </div>
  );
}
