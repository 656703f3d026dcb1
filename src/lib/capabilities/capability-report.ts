import { ignored } from "@shared/errors/ignored";
import { desktopBridge } from "@/lib/bridge/bridge";
import { createResponseOrder } from "@/lib/loading/response-order";
import { DEFAULT_CAPABILITIES, readCapabilities, type ZoravarCapabilities } from "./capabilities";

/**
 * Calls `changed` with the current capabilities, or the defaults if they cannot be read, and on every change. Returns
 * the unsubscribe function.
 */
export function watchCapabilities(changed: (capabilities: ZoravarCapabilities) => void): () => void {
  const bridge = desktopBridge();
  const order = createResponseOrder();
  const stopListening = bridge?.onCapabilitiesChanged?.((report) => {
    order.supersedeRequests();
    changed(readCapabilities(report));
  });
  const isCurrent = order.beginRequest();
  void Promise.resolve(bridge?.getCapabilities?.())
    .then(readCapabilities, ignored("an older shell has the default capabilities", DEFAULT_CAPABILITIES))
    .then((capabilities) => isCurrent() && changed(capabilities));
  return () => {
    order.supersedeRequests();
    stopListening?.();
  };
}
