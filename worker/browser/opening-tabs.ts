import type { BrowserContext } from "playwright-core";

/**
 * Tracks the tabs that pages open, from the moment the browser creates them until they can be used. A look at the page
 * right after a click would otherwise miss them.
 */
export async function trackOpeningTabs(context: BrowserContext): Promise<ReadonlySet<string>> {
  const opening = new Set<string>();
  const session = await context.browser()?.newBrowserCDPSession();
  await session?.send("Target.setDiscoverTargets", { discover: true });
  session?.on("Target.targetCreated", ({ targetInfo }) => {
    if (targetInfo.type === "page") opening.add(targetInfo.targetId);
  });
  session?.on("Target.targetDestroyed", ({ targetId }) => opening.delete(targetId));
  context.on("page", () => removeFirst(opening));
  return opening;
}

/** Pages become usable in the order in which their tabs were created. */
export function removeFirst(opening: Set<string>): void {
  for (const first of opening) {
    opening.delete(first);
    return;
  }
}
