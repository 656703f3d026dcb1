import { currentIdentity } from "@/lib/session/identity";

/**
 * Makes the browser ask for confirmation before the page closes while `work` is running. Use it for work that closing
 * the page would end half way.
 */
export async function confirmPageCloseDuring<Result>(work: Promise<Result>): Promise<Result> {
  // Each work needs a listener of its own: the same function would be added and removed only once.
  const requestConfirmation = (event: Event) => confirmPageClose(event);
  window.addEventListener("beforeunload", requestConfirmation);
  return work.finally(() => window.removeEventListener("beforeunload", requestConfirmation));
}

/** A `beforeunload` listener that makes the browser ask for confirmation. */
export function confirmPageClose(event: Event): void {
  // After a sign-out, the page reloads to remove the user's data from the screen. The user must not cancel that.
  if (currentIdentity()) event.preventDefault();
}
