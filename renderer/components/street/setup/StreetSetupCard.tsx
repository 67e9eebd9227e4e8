/*
 * Sums up the interview's setup in the side panel and links to the dialog that changes it. The
 * picture controls below it edit the same stored options directly.
 */
import { setupProblems, setupSummary } from '../../../lib/street/setup.ts';
import { useStreet } from '../../../store/street/useStreet.ts';
import { useStreetInterview } from '../../../store/street/useStreetInterview.ts';
import { Button } from '../../controls/Button.tsx';
import { Group } from '../../controls/Group.tsx';
import { StreetPictureControls } from './PictureControls.tsx';
import styles from './setup.module.css';

const NOT_STARTED = 'Drop interviews to start. The title and question come next.';

export function StreetSetupCard() {
  const options = useStreetInterview((state) => state.options);
  const hasInterviews = useStreet(({ sources }) => sources.length > 0);
  // Takes the first problem only; it is undefined when the setup is complete.
  const [problem] = setupProblems(options);
  const edit = (
    <Button
      look="link"
      title="Change the title, the question, the picture or how it comes on"
      onClick={() => useStreetInterview.getState().openDialog()}
    >
      {problem ? 'Set it up…' : 'Edit setup…'}
    </Button>
  );
  // A complete setup shows its summary. An incomplete one names its problem only once there are
  // interviews, and until then tells the user to drop some.
  return (
    <Group label="The interview" action={edit}>
      <p className={styles.note}>
        {!problem ? setupSummary(options) : hasInterviews ? problem : NOT_STARTED}
      </p>
      <StreetPictureControls />
    </Group>
  );
}
