import { translate } from "@/lib/language/translate";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { showError } from "@/lib/notices/notices";

/**
 * Makes the backend read all bots and rooms again, and shows an error if that fails. The changes arrive as events, in
 * order with those of a reply that is being written. Never rejects.
 */
export async function refreshBots(): Promise<void> {
  await fetchLocalApi("/api/bots/refresh", { method: "POST" }).catch((error: unknown) =>
    showError(error, { title: translate("sidebar.refresh") }),
  );
}
