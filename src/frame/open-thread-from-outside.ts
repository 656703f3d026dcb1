import { setAppMode } from "@/lib/app-mode/app-mode";
import { translate } from "@/lib/language/translate";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { showError } from "@/lib/notices/notices";
import { phoneNav } from "@/lib/phone/phone-nav";
import { ownsThread, type useStore } from "@/store";

type Store = ReturnType<typeof useStore>;

/** Opens the thread that a link or a notification refers to. */
export async function openThreadFromOutside(
  store: Store,
  thread: { readonly threadId: string; readonly botId?: string },
): Promise<void> {
  const isListed = () => {
    const { bots, groups } = store.state();
    return [...bots, ...groups].some((owner) => ownsThread(owner, thread.threadId));
  };
  try {
    await refreshUnless(isListed);
  } catch (error) {
    const retry = { label: translate("common.tryAgain"), run: () => void openThreadFromOutside(store, thread) };
    return void showError(error, { action: retry, shownMs: Number.POSITIVE_INFINITY });
  }
  store.dispatch({ type: "toggleAppSettings", open: false }); // the dialog would cover the thread
  store.revealThread(thread);
  setAppMode("orvane");
  phoneNav.openChat();
}

/**
 * Reloads the bots and their threads unless what the caller looks for is listed: another device may have just created
 * it. Rejects if it is still not listed because the reload failed.
 */
export async function refreshUnless(isListed: () => boolean): Promise<void> {
  if (isListed()) return;
  await fetchLocalApi("/api/bots/refresh", { method: "POST" }).catch((error: unknown) => {
    if (!isListed()) throw error;
  });
}
