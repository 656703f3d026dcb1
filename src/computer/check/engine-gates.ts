import type { ZoravarCapabilities } from "@/lib/capabilities/capabilities";
import type { EngineInstance } from "@/lib/records/engine-instance";

/** The kinds of computer that a bot's engine can use. */
export interface EngineGates {
  readonly box: boolean;
  readonly vps: boolean;
  readonly vm: boolean;
  readonly browser: boolean;
  readonly local: boolean;
}

const BOX_DRIVER = "boxAgent";

export function engineGates(engine: EngineInstance | undefined, instances: readonly EngineInstance[]): EngineGates {
  const { computerMcp, localComputerMcp, browserMcp } = engine?.capabilities ?? {};
  const isBoxAgent = engine?.driverKind === BOX_DRIVER;
  return {
    box: instances.some(({ driverKind }) => driverKind === BOX_DRIVER),
    vps: computerMcp === true && !isBoxAgent,
    vm: engine?.snapshot.state === "available" && computerMcp === true && !isBoxAgent,
    browser: browserMcp === true && !isBoxAgent,
    local: localComputerMcp === true || computerMcp === true,
  };
}

/** Whether new routines can run on a hosted computer. */
export function hasBoxAgent(instances: readonly EngineInstance[]): boolean {
  return instances.some(({ driverKind, snapshot }) => driverKind === BOX_DRIVER && snapshot.state === "available");
}

/** Whether this computer can be chosen. On macOS and Windows, choosing it also starts its setup. */
export function isLocalSelectable(gates: EngineGates, { host, localComputer }: ZoravarCapabilities): boolean {
  return gates.local && (localComputer.available || host.platform === "darwin" || host.platform === "win32");
}
