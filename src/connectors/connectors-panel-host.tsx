import { Suspense, useDeferredValue } from "react";
import { lazy } from "@/lib/language/use-language";
import { useAppStore } from "@/store";

const ConnectorsPanel = lazy(async () => ({ default: (await import("./panel/connectors-panel")).ConnectorsPanel }));

/** Loads and shows the connected apps while they are open. */
export function ConnectorsPanelHost() {
  const isOpen = useAppStore(({ pluginsOpen }) => pluginsOpen);
  // A deferred render waits for the panel's code. An urgent one would show the fallback for at least 300 ms.
  const isReady = useDeferredValue(isOpen);
  return <Suspense>{isOpen && isReady && <ConnectorsPanel />}</Suspense>;
}
