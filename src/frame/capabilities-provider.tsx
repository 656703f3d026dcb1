import { type ReactNode, useEffect, useState } from "react";
import { desktopBridge } from "@/lib/bridge/bridge";
import { watchCapabilities } from "@/lib/capabilities/capability-report";
import { CapabilitiesContext, initialCapabilitiesState } from "@/lib/capabilities/use-capabilities";

/** Provides the desktop window's capabilities to `useCapabilities`. */
export function CapabilitiesProvider({ children }: { readonly children: ReactNode }) {
  const [state, setState] = useState(initialCapabilitiesState);
  useEffect(() => {
    if (desktopBridge()) return watchCapabilities((capabilities) => setState({ capabilities, ready: true }));
  }, []);
  return <CapabilitiesContext value={state}>{children}</CapabilitiesContext>;
}
