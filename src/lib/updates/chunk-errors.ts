import { ignored } from "@shared/errors/ignored";
import { translate } from "@/lib/language/translate";
import { showNotice } from "@/lib/notices/notices";

/**
 * Explains failed imports of lazily loaded chunks. An update deletes the chunks of the build that an open page came
 * from, so the page can only continue after a reload. Returns a function that stops this.
 */
export function explainChunkErrors(): () => void {
  const explain = ({ payload }: VitePreloadErrorEvent) => {
    // The operation or screen that needed the chunk shows this message instead of the browser's, which names a file.
    payload.message = translate("app.partMissing");
    offerReloadAfterUpdate().catch(ignored("the connection is gone, and the message above says so"));
  };
  window.addEventListener("vite:preloadError", explain);
  return () => window.removeEventListener("vite:preloadError", explain);
}

async function offerReloadAfterUpdate(): Promise<void> {
  const entry = document.querySelector("script[type=module][src]")?.getAttribute("src");
  const response = await fetch("/", { cache: "no-store" });
  if (!entry || !response.ok || (await response.text()).includes(entry)) return;
  showNotice({
    text: translate("app.updated"),
    action: { label: translate("app.reload"), run: () => location.reload() },
    shownMs: Number.POSITIVE_INFINITY,
  });
}
