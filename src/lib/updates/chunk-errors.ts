import { ignored } from "@shared/errors/ignored";
import { translate } from "@/lib/language/translate";
import { showError, showNotice } from "@/lib/notices/notices";

const RETRY_MS = 2000;

/**
 * Explains failed imports of lazily loaded chunks. An update deletes the chunks of the build that an open page came
 * from, so the page can only continue after a reload. Returns a function that stops this.
 */
export function explainChunkErrors(): () => void {
  const explainError = ({ payload }: VitePreloadErrorEvent) => {
    // The operation or screen that needed the chunk shows this message instead of the browser's, which names a file.
    payload.message = translate("app.partMissing");
    offerReloadAfterUpdate().catch(ignored("the connection is gone, and the message above says so"));
  };
  window.addEventListener("vite:preloadError", explainError);
  return () => window.removeEventListener("vite:preloadError", explainError);
}

/**
 * Loads the chunks of a component. While the connection is gone, it retries instead of failing, because a component
 * that fails takes its whole screen down.
 */
export async function loadChunks<Module>(load: () => Promise<Module>): Promise<Module> {
  let isConnected = false;
  let hasFailed = false;
  for (;;) {
    try {
      return await load();
    } catch (error) {
      if (isConnected) throw error;
      isConnected = await fetchPage().then(({ ok }) => ok, ignored("the next attempt checks again", false));
      if (isConnected) continue;
      if (!hasFailed) showError(error);
      hasFailed = true;
      await new Promise((resolve) => setTimeout(resolve, RETRY_MS));
    }
  }
}

async function offerReloadAfterUpdate(): Promise<void> {
  const entry = document.querySelector("script[type=module][src]")?.getAttribute("src");
  const response = await fetchPage();
  if (!entry || !response.ok || (await response.text()).includes(entry)) return;
  showNotice({
    text: translate("app.updated"),
    action: { label: translate("app.reload"), run: () => location.reload() },
    shownMs: Number.POSITIVE_INFINITY,
  });
}

function fetchPage(): Promise<Response> {
  return fetch("/", { cache: "no-store" });
}
