import { desktopBridge } from "@/lib/bridge/bridge";
import { DEFAULT_CAPABILITIES, readCapabilities, type ZoravarCapabilities } from "./capabilities";

/** The last report of the window. One that it sent by itself is newer than any answer still under way. */
let lastReport: ZoravarCapabilities | undefined;

/** Hands over the window's report, and each later one, until the returned function is called. */
export function watchCapabilities(changed: (capabilities: ZoravarCapabilities) => void): () => void {
  let isWatching = true;
  const stopListening = desktopBridge()?.onCapabilitiesChanged?.((report) => {
    lastReport = readCapabilities(report);
    changed(lastReport);
  });
  askWindow().then((capabilities) => {
    if (isWatching) changed(capabilities);
  });
  return () => {
    isWatching = false;
    stopListening?.();
  };
}

/** A window that cannot answer offers nothing. */
async function askWindow(): Promise<ZoravarCapabilities> {
  if (lastReport) return lastReport;
  const ask = desktopBridge()?.getCapabilities;
  if (!ask) return DEFAULT_CAPABILITIES;
  const answer = await ask().then(readCapabilities, () => DEFAULT_CAPABILITIES);
  lastReport ??= answer;
  return lastReport;
}
