import { type ReactNode, useEffect, useState } from "react";
import { desktopBridge } from "@/lib/bridge/bridge";
import { watchCapabilities } from "@/lib/capabilities/capability-report";
import { CapabilitiesContext, knownAtStart } from "@/lib/capabilities/use-capabilities";

/** Lets everything inside ask with `useCapabilities` what the window offers. */
export function CapabilitiesProvider({ children }: { readonly children: ReactNode }) {
  const [state, setState] = useState(knownAtStart);
  useEffect(() => {
    if (desktopBridge()) return watchCapabilities((capabilities) => setState({ capabilities, ready: true }));
  }, []);
  return <CapabilitiesContext value={state}>{children}</CapabilitiesContext>;
}
