import { desktopBridge } from "@/lib/bridge/bridge";
import { DEFAULT_CAPABILITIES, readCapabilities, type ZoravarCapabilities } from "./capabilities";

/** The shell's latest report. A pushed report wins over the response to a request that is still in flight. */
let lastReport: ZoravarCapabilities | undefined;

/** Calls `changed` with the current capabilities and on every change. Returns the unsubscribe function. */
export function watchCapabilities(changed: (capabilities: ZoravarCapabilities) => void): () => void {
  let isWatching = true;
  const stopListening = desktopBridge()?.onCapabilitiesChanged?.((report) => {
    lastReport = readCapabilities(report);
    changed(lastReport);
  });
  loadCapabilities().then((capabilities) => {
    if (isWatching) changed(capabilities);
  });
  return () => {
    isWatching = false;
    stopListening?.();
  };
}

/** Falls back to the defaults if the request fails. */
async function loadCapabilities(): Promise<ZoravarCapabilities> {
  if (lastReport) return lastReport;
  const getCapabilities = desktopBridge()?.getCapabilities;
  if (!getCapabilities) return DEFAULT_CAPABILITIES;
  const report = await getCapabilities().then(readCapabilities, () => DEFAULT_CAPABILITIES);
  lastReport ??= report;
  return lastReport;
}
