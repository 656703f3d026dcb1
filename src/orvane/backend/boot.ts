import { currentIdentity, onIdentityChange, restoreIdentity } from "@/lib/session/identity";
import { installLocalBackendInterception } from "./router/interception";
import { installLocalRoutes } from "./routes";
import { startClientStateSync } from "./sync/page-sync";

let boot: Promise<void> | undefined;

/** Brings up the in-page backend and finds out who is signed in. Every caller waits for the same one run. */
export function bootBackend(): Promise<void> {
  boot ??= start();
  return boot;
}

async function start(): Promise<void> {
  installLocalRoutes();
  installLocalBackendInterception();
  await restoreIdentity();
  let wasSignedIn = currentIdentity() !== undefined;
  if (wasSignedIn) startClientStateSync();
  onIdentityChange((identity) => {
    if (identity && !wasSignedIn) startClientStateSync();
    // What this page holds belongs to the person who has just left.
    if (!identity && wasSignedIn) location.reload();
    wasSignedIn = identity !== undefined;
  });
}
