/*
 * Puts a clip on the Edit stage, arranges its state directly through the app's own stores, and
 * exports it through the visible controls. A clip is opened first; that yields a handle to the
 * stores, which the helpers for words and playhead then take. The stores live in the page, so Node
 * holds only the handle and their methods are called inside evaluated callbacks.
 */
import type { JSHandle, Page } from 'puppeteer-core';
import type { useSourceCorrections } from '../../../renderer/store/captions/useSourceCorrections.ts';
import type { useEditor } from '../../../renderer/store/editor/useEditor.ts';
import type { usePreview } from '../../../renderer/store/previews/usePreview.ts';
import type { useReframe } from '../../../renderer/store/previews/useReframe.ts';
import type { PreviewWord } from '../../../shared/records/words.ts';
import type { TestApp } from '../app.ts';
import { click } from './editorWindow.ts';

/**
 * Leaves out the hook's call signature, since a hook can't be called outside a component.
 */
type Store<Hook extends { getState: unknown; setState: unknown }> = Pick<Hook, 'getState' | 'setState'>;

export interface StageStores {
  editor: Store<typeof useEditor>;
  previews: Store<typeof usePreview>;
  reframes: Store<typeof useReframe>;
  corrections: Store<typeof useSourceCorrections>;
}

/**
 * The stores behind the Edit stage, for arranging what would take many gestures. The built page exports nothing, so
 * they are found among the hooks of the components around the stage.
 */
export const stageStores = (page: Page): Promise<JSHandle<StageStores>> =>
  page.evaluateHandle(() => {
    const stage = document.querySelector('[data-stage]')!;
    const found = new Set<{ getState(): object }>();
    // React stores an element's fiber under a key with a random suffix, so only the prefix can be
    // matched. From there `return` leads up through the ancestors.
    let fiber = Object.entries(stage).find(([key]) => key.startsWith('__reactFiber'))![1];
    for (; fiber; fiber = fiber.return)
      for (let hook = fiber.memoizedState; hook; hook = hook.next) {
        // React keeps a memoised callback or value as a pair of value and dependencies; this reads
        // the first dependency. Other kinds of hook give undefined or something without
        // `getState`, and are passed over. The set keeps a store used by several components once.
        const firstDependency = hook.memoizedState?.[1]?.[0];
        if (firstDependency?.getState) found.add(firstDependency);
      }
    // A store is recognised by a member of its state. `lacks` rules out another store that may
    // share that member: the reframes store has `generate` but not `markPaid`.
    const store = (has: string, lacks = '') =>
      [...found].find(({ getState }) => has in getState() && !(lacks in getState()));
    return {
      editor: store('queue'),
      previews: store('markPaid'),
      reframes: store('generate', 'markPaid'),
      corrections: store('source'),
    };
  }) as Promise<JSHandle<StageStores>>;

/** Drops a video into an empty Edit queue, and waits until it shows and has been listened to. */
export async function openOnStage(app: TestApp, path: string): Promise<JSHandle<StageStores>> {
  const { page } = app;
  await click(page, 'Edit');
  await app.drop('::-p-text(Drop a clip)', path);
  await page.waitForFunction(() => (document.querySelector('video')?.readyState ?? 0) >= 2);
  // The lookup doesn't wait for the stage, so a video must show first. The wait below ends when
  // some clip has left "loading", which is why the queue has to start empty: an older clip would
  // satisfy it at once.
  const stores = await stageStores(page);
  await page.waitForFunction(
    ({ previews }) => Object.values(previews.getState().byClip).some(({ status }) => status !== 'loading'),
    {},
    stores,
  );
  return stores;
}

/** Replaces what was heard in the clip on stage. */
export const setTranscript = (stores: JSHandle<StageStores>, words: readonly PreviewWord[]): Promise<void> =>
  stores.evaluate(
    ({ editor, previews }, heard) =>
      previews.getState().restore(editor.getState().selectedClipId!, { words: heard, title: '' }),
    words,
  );

/** Moves the playhead, and waits until the paused stage shows that very moment. */
export async function showMoment(
  page: Page,
  stores: JSHandle<StageStores>,
  masterSec: number,
  sourceSec = masterSec,
): Promise<void> {
  // The playhead takes time on the edit, while the videos are compared with time in the source; a
  // caller passes both where they differ.
  await stores.evaluate(({ editor }, t) => editor.getState().setPlayhead(t), masterSec);
  await page.waitForFunction(
    (t) => {
      const shown = [...document.querySelectorAll<HTMLVideoElement>('[data-stage] video')].filter((video) =>
        video.checkVisibility(),
      );
      // Every visible video must have a frame ready near the moment. This is the coarse check: for
      // 2 s, a video at 2.08 s passes here but fails the next wait, which allows the first video
      // only a sixtieth of a second.
      return shown.every(
        (video) => !video.seeking && video.readyState >= 2 && Math.abs(video.currentTime - t) < 0.1,
      );
    },
    {},
    sourceSec,
  );
  await page.waitForFunction(
    (t) => Math.abs(document.querySelector('video')!.currentTime - t) <= 1 / 60,
    {},
    sourceSec,
  );
  await page.evaluate(async () => {
    const nextFrame = () => new Promise(requestAnimationFrame);
    // A frame passes before `seeking` is read, so a seek that starts with the next drawing is
    // still noticed.
    do await nextFrame();
    while (document.querySelector('video')!.seeking);
    for (let frame = 0; frame < 3; frame++) await nextFrame();
    // A cancelled animation rejects its `finished` promise; `allSettled` keeps that from failing
    // the helper.
    await Promise.allSettled(document.getAnimations().map(({ finished }) => finished));
  });
}

/** Exports the clip on stage as a person does. */
export async function exportTo({ page, dialogs }: TestApp, path: string): Promise<void> {
  const press = (selector: string) => page.locator(selector).click();
  const ready = 'button:not(:disabled, [aria-disabled=true])::-p-text(token)';
  dialogs.save(path);
  await press(`header ${ready}`);
  await press(`dialog ${ready}`);
  // Waits for the card to offer "Close", which doesn't yet prove success. The text decides:
  // without "Show in folder", the card's own words become the error.
  const card = (await page.waitForSelector('[aria-label="Export progress"]:has(button) ::-p-text(Close)'))!;
  const said = await page.$eval('[aria-label="Export progress"]', ({ textContent }) => textContent);
  if (!said.includes('Show in folder')) throw new Error(said);
  await card.click();
}
