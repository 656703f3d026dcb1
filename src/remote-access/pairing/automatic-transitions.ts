import type { CompanionState } from "@shared/bridge/remote-access";
import { translate } from "@/lib/language/translate";
import { protectedEndpointStillListed } from "./endpoints";
import { accountStatusOf, newlyPairedDevice, pairingGate, routeModeOf } from "./flow";
import type { OpenedPairing, PhonePairingState } from "./phone-pairing-state";

/** A step of a pairing attempt that follows from the state, without any action of the user. */
export type AutomaticTransition =
  | { readonly type: "complete"; readonly deviceName: string }
  | { readonly type: "fail"; readonly error: string }
  | { readonly type: "set-provisioning"; readonly isProvisioning: boolean }
  | { readonly type: "open-pairing" };

/**
 * Returns the transition that is due in this state. `PhonePairing` calls this function after every change of the state
 * and performs the transition. That changes the state again, so this repeats until no transition is due. To prevent an
 * endless loop, each transition must make its own condition false.
 *
 * For example, the user has clicked "Pair a device" and then signs in by e-mail:
 * 1. The account is "connecting": "set-provisioning" is due, which starts the time limit. Then, nothing is due.
 * 2. A poll finds the secure address: "open-pairing" is due, once. The page shows the code.
 * 3. A poll finds a new device: "complete" is due.
 */
export function dueTransition(state: PhonePairingState): AutomaticTransition | undefined {
  const { companion, opened, flow } = state;
  const device = newlyPairedDevice(flow, companion?.devices ?? []);
  if (device) return { type: "complete", deviceName: device.name };
  const error = companion && opened && lostPairingError(companion, opened);
  if (error) return { type: "fail", error };
  return flow.active && routeModeOf(flow) === "automatic" ? dueProvisioning(state) : undefined;
}

/** Why the opened pairing can no longer be used, or null. */
function lostPairingError(companion: CompanionState, opened: OpenedPairing): string | null {
  const token = companion.pairing?.token;
  // The pairing has expired, or a late response is older than the pairing.
  if (token === undefined) return null;
  if (token !== opened.token) return translate("phone.error.codeChanged");
  return protectedEndpointStillListed(companion, opened) ? null : translate("phone.error.protectedUnavailable");
}

/** Continues an attempt that waits for secure access. */
function dueProvisioning(state: PhonePairingState): AutomaticTransition | undefined {
  const { companion, account, flow, isAccountBusy, isOpeningPairing, isProvisioning, isTimedOut } = state;
  if (companion && !flow.pairingAttempted && !isTimedOut) {
    const gate = pairingGate(account, companion, false);
    const isBeingSetUp = gate === "wait" || gate === "start";
    if (isBeingSetUp && !isProvisioning) return { type: "set-provisioning", isProvisioning: true };
    if ((gate === "open" || gate === "start") && !isOpeningPairing) return { type: "open-pairing" };
  }
  const status = accountStatusOf(account);
  const waitsForSignIn = account && !isAccountBusy && status !== "ready" && status !== "connecting";
  return isProvisioning && waitsForSignIn ? { type: "set-provisioning", isProvisioning: false } : undefined;
}
