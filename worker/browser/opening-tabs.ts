import type { BrowserContext } from "playwright-core";

/**
 * Tracks tabs that pages open, from their creation until they are ready. Otherwise an observation right after a click
 * would miss them.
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

/** Removes the oldest tab, because tabs become ready in the order in which they were created. */
export function removeFirst(opening: Set<string>): void {
  for (const first of opening) {
    opening.delete(first);
    return;
  }
}
