import { currentIdentity, onIdentityChange, restoreIdentity } from "@/lib/session/identity";
import { installLocalBackendInterception } from "./router/interception";
import { preloadLaterRoutes } from "./router/router";
import { installLocalRoutes } from "./routes";
import { followBotList } from "./runtime/bots/follow-bot-list";
import { followRuns } from "./runtime/routines/follow-runs";
import { startClientStateSync } from "./sync/page-sync";

let boot: Promise<void> | undefined;

/** Starts the in-page backend and restores the signed-in identity. Runs once; all callers share the promise. */
export function bootBackend(): Promise<void> {
  boot ??= startBackend();
  return boot;
}

async function startBackend(): Promise<void> {
  installLocalRoutes();
  const restored = restoreIdentity();
  // Let requests wait until the user is known. Before that, they would find none of the user's stored data, such as
  // unsent messages.
  installLocalBackendInterception(restored);
  await restored;
  // Both load the bots when the window gets the focus. Before the user is known, stored messages would be left out.
  followRuns();
  followBotList();
  let wasSignedIn = currentIdentity() !== undefined;
  if (wasSignedIn) startClientStateSync();
  else preloadLaterRoutes(); // the sign-in screen needs them
  onIdentityChange((identity) => {
    if (identity && !wasSignedIn) startClientStateSync();
    // Reload to discard the in-memory data of the user who just signed out.
    if (!identity && wasSignedIn) location.reload();
    wasSignedIn = identity !== undefined;
  });
}
