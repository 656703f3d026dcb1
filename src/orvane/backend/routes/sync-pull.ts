import { jsonResponse } from "../router/responses";
import { registerPost } from "../router/router";
import { pullClientState } from "../sync/page-sync";

/** Lets the interface ask for what other devices have changed. A failed pull is repeated by itself. */
export function registerSyncPullRoute(): void {
  registerPost("/api/sync/pull", async () => {
    await pullClientState();
    return jsonResponse({ ok: true });
  });
}
