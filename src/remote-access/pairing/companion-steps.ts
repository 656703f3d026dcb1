import type { CompanionBridge, CompanionState } from "@shared/bridge/remote-access";
import type { PairingRouteMode } from "./endpoints";

/**
 * Starts the companion unless it runs and, for Tailscale, lets it look for that again. Returns the latest state; null
 * only if the attempt ended meanwhile.
 */
export async function ensureCompanionRunning(
  companion: Pick<CompanionBridge, "state" | "start" | "refreshTailscale">,
  routeMode: PairingRouteMode,
  isBelievedEnabled: boolean,
  isCurrent: () => boolean,
): Promise<CompanionState | null> {
  let state = isBelievedEnabled ? await companion.state() : await companion.start();
  if (isBelievedEnabled && !state?.enabled && isCurrent()) state = await companion.start();
  if (routeMode === "tailscale" && state?.enabled && !state.error && isCurrent()) {
    state = await companion.refreshTailscale();
  }
  return state;
}

/** Closes a pairing on the desktop, if it still shows that one. Returns whether it did. */
export async function closeStalePairing(
  companion: Pick<CompanionBridge, "state" | "pairing">,
  token: string,
): Promise<boolean> {
  try {
    if ((await companion.state())?.pairing?.token !== token) return false;
    await companion.pairing(false, token);
    return true;
  } catch {
    return false;
  }
}
