import { translate } from "@/lib/language/translate";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { showError } from "@/lib/notices/notices";

/**
 * Makes the backend reload all bots and rooms, and shows an error if that fails. The changes arrive over the event
 * stream, in order with those of a streaming reply. Never rejects.
 */
export async function refreshBots(): Promise<void> {
  await fetchLocalApi("/api/bots/refresh", { method: "POST" }).catch((error: unknown) =>
    showError(error, { title: translate("sidebar.refresh") }),
  );
}
