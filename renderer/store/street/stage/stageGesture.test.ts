/*
 * Runs stage gestures against the real interview store and checks the stored placement together
 * with the labels of the undo steps. The store is reset before each test, and a made-up box size
 * stands in for measuring the elements.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { createCommandSteps } from '../../../lib/undo/commandSteps.ts';
import { redoLabel, registerUndoDomain, undoIn } from '../../../lib/undo/undoRouter.ts';
import { installStreetInterview, useStreetInterview } from '../useStreetInterview.ts';
import { beginStageGesture } from './stageGesture.ts';

const setup = useStreetInterview.getState;
/**
 * At scale 1 the box is half the frame wide and a tenth high, which the expected numbers below
 * follow from.
 */
const drawn = (scale: number) => ({ w: 0.5 * scale, h: 0.1 * scale });
const steps = () => setup().stageHistory.past.map(({ label }) => label);

installStreetInterview();
beforeEach(() => setup().reset());

describe('placing the title and the picture', () => {
  it('keeps the whole box inside the frame, and leaves no step for a drag that comes back', () => {
    const { imagePos } = setup().options;
    const gesture = beginStageGesture('image', drawn);
    gesture.move({ cx: 1, cy: 0 });
    // Half the box is 0.25 wide and 0.05 high, so a centre at 1 and 0 is held at 0.75 and 0.05.
    expect(setup().options.imagePos).toEqual({ cx: 0.75, cy: 0.05 });
    gesture.move(imagePos);
    gesture.end();
    expect(steps()).toEqual([]);
  });

  it('forgets the steps of a cancelled wizard, so that undo takes the next drag back', () => {
    const drag = (cx: number) => {
      const gesture = beginStageGesture('image', drawn);
      gesture.move({ cx, cy: 0.5 });
      gesture.end();
    };
    drag(0.3);
    const others = createCommandSteps('others', () => 'street');
    registerUndoDomain('street', others.domain);
    others.run('a cut', { do() {}, undo() {} });
    // Leaves a step to redo, which the cancelled wizard must not clear.
    undoIn('street');
    setup().openDialog();
    setup().beginStageEdit('picture size');
    setup().setImageScale(1.4);
    setup().cancelDialog();
    expect([steps(), redoLabel('street')]).toEqual([['picture placement on the video'], 'a cut']);
    drag(0.6);
    undoIn('street');
    // Back to the first drag, with no trace of the scale 1.4 from the wizard.
    expect(setup().options).toMatchObject({ imagePos: { cx: 0.3 }, imageScale: 1 });
  });

  // The title stops at 2, where its width of 0.5 fills the frame, and its centre at 0.1 is half
  // its height of 0.2. The last row grows the box by just 0.00005 of the width, too little for a
  // step.
  it.each([
    ['title', 900, { titleScale: 2, titlePos: { cx: 0.5, cy: 0.1 } }, ['title size on the video']],
    ['image', 900, { imageScale: 3 }, ['picture size on the video']],
    ['image', 1, { imageScale: 0.2 }, ['picture size on the video']],
    ['image', 100.01, { imageScale: 1 }, []],
  ] as const)('resizes the %s to %d %% within its limits, in one step', (el, percent, options, labels) => {
    const gesture = beginStageGesture(el, drawn);
    gesture.scale(percent);
    gesture.end();
    expect(setup().options).toMatchObject(options);
    expect(steps()).toEqual(labels);
  });
});
