/*
 * Walks the user through the interview setup one question at a time. The wizard keeps the current
 * step, while the answers go straight into the interview store as they are typed or clicked. From
 * the step and the answers it works out on each render what to show, what comes before and after,
 * and whether it may go on. Enter in a text field and the main button both end in the same advance
 * function, which moves to the next step or confirms at the end.
 */
import { type KeyboardEvent, useEffect, useRef, useState } from 'react';
import { IMAGE_TRANSITIONS } from '../../../../shared/looks/imageTransitions.ts';
import {
  canAdvance,
  firstIncomplete,
  funnelPosition,
  type WizardStep,
} from '../../../lib/street/wizardSteps.ts';
import { useStreetInterview } from '../../../store/street/useStreetInterview.ts';
import { Button } from '../../controls/Button.tsx';
import { Chip, Chips } from '../../controls/Chips.tsx';
import { Dialog } from '../../controls/Dialog.tsx';
import { TextArea, TextField } from '../../controls/TextField.tsx';
import { ImageSizeControl, ImageStayToggle, PicturePreview, PictureTile } from './PictureControls.tsx';
import styles from './setup.module.css';

interface AnswerProps {
  step: WizardStep;
  prompt: string;
  onEnter(): void;
}

/**
 * Draws the control for one step. Title and question share a branch, the animation has its own,
 * and any other step falls through to the picture.
 */
function Answer({ step, prompt, onEnter }: AnswerProps) {
  const { options, setOptions, setReferenceImage } = useStreetInterview();

  function onKeyDown(event: KeyboardEvent): void {
    // Shift+Enter stays free for a line break in the text area, and an Enter that confirms an
    // input method's composition must not leave the step.
    if (event.key !== 'Enter' || event.shiftKey || event.nativeEvent.isComposing) return;
    event.preventDefault();
    // A held key is still swallowed but doesn't advance, or one long press could run through
    // several steps.
    if (!event.repeat) onEnter();
  }

  if (step === 'title' || step === 'question') {
    // Component, option key and placeholder are chosen as one tuple, so the field always writes to
    // the option it displays.
    const [Field, key, placeholder] =
      step === 'title'
        ? ([TextField, 'questionTitle', 'Body count'] as const)
        : ([TextArea, 'questionText', 'What is your number?'] as const);
    return (
      <Field
        aria-label={prompt}
        placeholder={placeholder}
        value={options[key]}
        onChange={({ target }: { target: { value: string } }) => setOptions({ [key]: target.value })}
        onKeyDown={onKeyDown}
      />
    );
  }
  if (step === 'animation')
    return (
      <>
        <fieldset className={styles.transitions} aria-label="How it comes on">
          <Chips columns={3}>
            {IMAGE_TRANSITIONS.map(({ key, label, hint }) => (
              <Chip
                key={key}
                title={hint}
                pressed={key === options.imageTransition}
                onClick={() => setOptions({ imageTransition: key })}
              >
                {label}
              </Chip>
            ))}
          </Chips>
        </fieldset>
        <ImageStayToggle />
      </>
    );
  // Choosing or removing a picture switches between the tile and the preview without leaving the
  // step.
  if (!options.referenceImagePath) return <PictureTile size="compact" label="Choose a picture…" />;
  return (
    <>
      <div className={styles.chosen}>
        <PicturePreview fallback="Picture chosen" />
        <Button look="link" onClick={() => setReferenceImage(null, null)}>
          Remove
        </Button>
      </div>
      <ImageSizeControl />
    </>
  );
}

function Wizard() {
  const { options, dialogFrom, cancelDialog, confirm } = useStreetInterview();
  // Only the first render uses this: a step requested by whoever opened the dialog wins over the
  // first unanswered one.
  const [step, setStep] = useState<WizardStep>(dialogFrom ?? firstIncomplete(options));
  const { steps, index, shown, prevStep, nextStep } = funnelPosition(step, options);
  const isAnswered = canAdvance(shown.id, options);
  const body = useRef<HTMLDivElement>(null);
  const mainButton = useRef<HTMLButtonElement>(null);

  // biome-ignore lint/correctness/useExhaustiveDependencies: a new step, or a picture in the tile's place, takes the focused control away.
  useEffect(() => {
    // Focuses the first field of the step and selects its text, so typing replaces an earlier
    // answer. A step without a field focuses the main button, where Enter presses it.
    const field = body.current?.querySelector<HTMLInputElement>('input, textarea');
    (field ?? mainButton.current)?.focus();
    field?.select();
  }, [step, options.referenceImagePath]);

  function advance(): void {
    // The disabled button doesn't cover Enter in a text field, which calls this directly, so the
    // check is needed here too.
    if (!isAnswered) return;
    if (nextStep) setStep(nextStep);
    else confirm();
  }

  // On the first step the left button cancels instead of going back. The main button reads "Next"
  // while a step follows; when the picture step is the last one it offers to skip, and any other
  // last step reads "Done".
  const footer = (
    <>
      <Button className={styles.back} onClick={prevStep ? () => setStep(prevStep) : cancelDialog}>
        {prevStep ? 'Back' : 'Cancel'}
      </Button>
      <Button
        ref={mainButton}
        look="main"
        disabled={!isAnswered}
        title={isAnswered ? 'Press Enter' : 'Answer this one first'}
        onClick={advance}
      >
        {nextStep ? 'Next' : shown.id === 'image' ? 'Skip and finish' : 'Done'}
      </Button>
    </>
  );

  return (
    <Dialog
      title="Street interview setup"
      place="top"
      className={styles.wizard}
      onClose={cancelDialog}
      footer={footer}
    >
      <div className={styles.progress}>
        <span className="num">
          {index + 1} of {steps.length}
        </span>
        {steps.map(({ id }) => (
          <i key={id} data-lit={id === shown.id || undefined} />
        ))}
      </div>
      <h3 className={styles.prompt}>{shown.prompt}</h3>
      <p className={styles.hint}>{shown.hint}</p>
      <div ref={body} className={styles.stack}>
        <Answer step={shown.id} prompt={shown.prompt} onEnter={advance} />
      </div>
    </Dialog>
  );
}

/** Asks for the title, the question and the picture, one at a time. */
export const StreetInterviewDialog = () => useStreetInterview((state) => state.dialogOpen) && <Wizard />;
