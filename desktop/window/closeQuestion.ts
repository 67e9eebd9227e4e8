import type { BrowserPage } from '../browser/windowBrowser.ts';

/**
 * The page's script makes every leaving a question. Going to another document is answered with yes (the navigation
 * guard decides over it); closing the window is answered by `mayClose`.
 */
export function answerCloseQuestions({ session, targetId }: BrowserPage, mayClose: () => boolean): void {
  let navigating = false;
  const starts = (frameId: string, goes: boolean) => {
    if (frameId === targetId && goes) navigating = true;
  };
  const ends = ({ frameId }: { frameId: string }) => {
    if (frameId === targetId) navigating = false;
  };
  session.on('Page.frameRequestedNavigation', ({ frameId, disposition }) =>
    starts(frameId, disposition === 'currentTab'),
  );
  session.on('Page.frameStartedNavigating', ({ frameId, navigationType }) =>
    starts(frameId, !/sameDocument/i.test(navigationType)),
  );
  session.on('Page.frameStoppedLoading', ends);
  session.on('Page.frameClearedScheduledNavigation', ends);
  session.on('Page.javascriptDialogOpening', ({ type }) => {
    if (type !== 'beforeunload') return;
    const accept = navigating || mayClose();
    navigating = false;
    session.tell('Page.handleJavaScriptDialog', { accept });
  });
}
