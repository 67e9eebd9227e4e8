/*
 * Shows the account's word corrections as a row of chips, or a hint on how to make the first one
 * when there are none. The list and the way to take a word off it both come from one hook, so the
 * card holds no state of its own.
 */
import { useVocabulary } from '../../store/account/useVocabulary.ts';
import { Button } from '../controls/Button.tsx';
import { IconX } from '../controls/Icons.tsx';
import styles from './Account.module.css';
import { AccountCard } from './AccountCard.tsx';

export function VocabularyCard() {
  // `from` is a term's identity here: it is the list key and all that `forget` is given.
  const { terms, forget } = useVocabulary();
  return (
    <AccountCard
      title="Word corrections"
      note="Fixing a caption word teaches it here, and every video after that gets the word right on its own. Corrections you make on a single clip still win over this list."
    >
      {terms.length === 0 ? (
        <p>Nothing yet — double-click a word in the preview to fix it.</p>
      ) : (
        <ul className={styles.wrap}>
          {terms.map(({ from, to }) => (
            <li key={from} className={styles.chip}>
              <span>
                <span className={styles.note}>{from}</span> → {to}
              </span>
              <Button
                look="icon"
                aria-label={`Forget ${from}`}
                title="Stop correcting this word"
                onClick={() => forget(from)}
              >
                <IconX size={10} />
              </Button>
            </li>
          ))}
        </ul>
      )}
    </AccountCard>
  );
}
