import type { Page } from "playwright-core";

/** Dispatches an action to the page's store, to open a screen that has no control in the app. */
export function dispatchToStore(page: Page, action: { readonly type: string; readonly [field: string]: unknown }) {
  return page.evaluate((action) => {
    interface Fiber {
      readonly memoizedProps?: { readonly value?: { readonly dispatch?: (action: object) => void } };
      readonly child?: Fiber;
      readonly sibling?: Fiber;
    }
    const root = [...document.querySelectorAll("body > *")].flatMap((element) =>
      Object.entries(element).flatMap(([key, fiber]) => (key.startsWith("__reactContainer$") ? [fiber as Fiber] : [])),
    );
    for (let fiber = root.pop(); fiber; fiber = root.pop()) {
      const dispatch = fiber.memoizedProps?.value?.dispatch;
      if (dispatch) return dispatch(action);
      for (const next of [fiber.sibling, fiber.child]) if (next) root.push(next);
    }
    throw new Error("The page has no store");
  }, action);
}

/**
 * Returns the name of the database that starts with `prefix` and ends with a user's id. The browser must have had only
 * one user.
 */
export async function databaseOfUser(page: Page, prefix: string): Promise<string | undefined> {
  const names = await page.evaluate(async () => (await indexedDB.databases()).flatMap(({ name }) => name ?? []));
  return names.find((name) => name.startsWith(`${prefix}:`));
}
