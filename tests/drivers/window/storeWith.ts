import type { JSHandle, Page } from 'puppeteer-core';

/** The store that has this member. The built page exports nothing, so it is found among the hooks of what is drawn. */
export const storeWith = <Hook extends { getState: unknown; setState: unknown }>(
  page: Page,
  member: string,
): Promise<JSHandle<Pick<Hook, 'getState' | 'setState'>>> =>
  page.waitForFunction(
    (wanted) => {
      for (const element of document.querySelectorAll('body *')) {
        let fiber = Object.entries(element).find(([key]) => key.startsWith('__reactFiber'))?.[1];
        for (; fiber; fiber = fiber.return)
          for (let hook = fiber.memoizedState; hook; hook = hook.next) {
            const store = hook.memoizedState?.[1]?.[0];
            if (store?.getState && wanted in store.getState()) return store;
          }
      }
    },
    {},
    member,
  );
