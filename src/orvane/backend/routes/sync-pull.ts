import { jsonResponse } from "../router/responses";
import { registerPost } from "../router/router";
import { pullClientState } from "../sync/page-sync";

/** Route that lets the UI pull changes made on other devices. The sync retries a failed pull on its own. */
export function registerSyncPullRoute(): void {
  registerPost("/api/sync/pull", async () => {
    await pullClientState();
    return jsonResponse({ ok: true });
  });
}
