import type { CompanionBridge, CompanionState } from "@shared/bridge/remote-access";
import type { PairingRouteMode } from "./endpoints";

/**
 * Starts the companion if it is not running and, for a Tailscale pairing, makes it detect Tailscale again. Returns the
 * latest state, or null if the attempt has ended meanwhile.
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

/** Closes a pairing on the desktop if it is still the current one there. Returns whether it was. */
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
