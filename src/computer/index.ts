import { lazy } from "react";

export { ComputerPanelHost } from "./panel/computer-panel-host";

/** Loads on first use. Render it inside a `Suspense`. */
export const LocalVmWorkspace = lazy(async () => ({
  default: (await import("./workspace/local-vm-workspace")).LocalVmWorkspace,
}));
