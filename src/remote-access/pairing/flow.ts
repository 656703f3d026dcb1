import type { CompanionAccountState, CompanionState, PairedDevice } from "@shared/bridge/remote-access";
import type { PairingRouteMode } from "./endpoints";
import { isPairingCode, isPairingToken } from "./pairing-link";

/** One attempt to pair a device, from leaving the introduction to the device's arrival. */
export interface PairingFlow {
  /** Whether the user has left the introduction. */
  readonly active: boolean;
  /** Whether the user chose Wi-Fi. */
  readonly localFallback: boolean;
  /** Whether the user chose Tailscale. */
  readonly tailscaleFallback: boolean;
  /** The ids of the devices that were known before the attempt. Any other device is the newly paired one. */
  readonly baselineDeviceIds: readonly string[];
  /** Whether the attempt has opened a pairing. */
  readonly pairingAttempted: boolean;
  readonly pairedDeviceName: string | null;
}

export const INITIAL_PAIRING_FLOW: PairingFlow = {
  active: false,
  localFallback: false,
  tailscaleFallback: false,
  baselineDeviceIds: [],
  pairingAttempted: false,
  pairedDeviceName: null,
};

export type PairingFlowAction =
  | { readonly type: "start" | "pairing-opened"; readonly deviceIds: readonly string[] }
  | { readonly type: "use-local" | "use-tailscale" | "skip" | "reset" }
  | { readonly type: "paired"; readonly deviceName: string };

export function phonePairingReducer(flow: PairingFlow, action: PairingFlowAction): PairingFlow {
  switch (action.type) {
    case "start":
      return { ...INITIAL_PAIRING_FLOW, active: true, baselineDeviceIds: action.deviceIds };
    case "use-local":
      return { ...flow, active: true, localFallback: true, tailscaleFallback: false, pairingAttempted: false };
    case "use-tailscale":
      return { ...flow, active: true, localFallback: false, tailscaleFallback: true, pairingAttempted: false };
    case "pairing-opened":
      return { ...flow, baselineDeviceIds: action.deviceIds, pairingAttempted: true };
    case "paired":
      return { ...flow, active: true, pairedDeviceName: action.deviceName };
    case "skip":
    case "reset":
      return INITIAL_PAIRING_FLOW;
  }
}

export function routeModeOf({ localFallback, tailscaleFallback }: PairingFlow): PairingRouteMode {
  if (localFallback) return "local";
  return tailscaleFallback ? "tailscale" : "automatic";
}

export type PairingStep = "intro" | "sign-in" | "verifying" | "qr" | "success";

interface StepConditions {
  readonly accountStatus: CompanionAccountState["status"];
  readonly isPairingOpen: boolean;
  readonly isTimedOut: boolean;
}

export function phonePairingStep(
  flow: PairingFlow,
  { accountStatus, isPairingOpen, isTimedOut }: StepConditions,
): PairingStep {
  if (flow.pairedDeviceName !== null) return "success";
  if (!flow.active) return "intro";
  if (isPairingOpen || flow.pairingAttempted) return "qr";
  if (isTimedOut) return "sign-in";
  if (routeModeOf(flow) !== "automatic") return "verifying";
  return accountStatus === "ready" || accountStatus === "connecting" ? "verifying" : "sign-in";
}

export function accountStatusOf(account: CompanionAccountState | null): CompanionAccountState["status"] {
  return account?.available ? account.status : "unavailable";
}

/** Whether the companion reports an address on the internet. `pairingTarget` checks whether that address is valid. */
export function hasHostedEndpoint(companion: CompanionState | null): boolean {
  return companion?.endpoints.some((entry) => (entry as { kind?: unknown } | null)?.kind === "hosted") ?? false;
}

type PairingReadiness = "hosted-ready" | "local-only" | "hosted-startable" | "hosted-connecting";

function pairingReadiness(account: CompanionAccountState | null, companion: CompanionState | null): PairingReadiness {
  if (hasHostedEndpoint(companion)) return "hosted-ready";
  const status = accountStatusOf(account);
  if (status !== "ready" && status !== "connecting") return "local-only";
  return status === "ready" && !companion?.enabled ? "hosted-startable" : "hosted-connecting";
}

/** The next step of a pairing run. A pairing may be opened only for "open". */
export type PairingGate = "open" | "start" | "wait" | "account-required";

const GATES: Readonly<Record<PairingReadiness, PairingGate>> = {
  "hosted-ready": "open",
  "hosted-startable": "start",
  "hosted-connecting": "wait",
  "local-only": "account-required",
};

/** `isForced`: the user chose a route that needs no account. */
export function pairingGate(
  account: CompanionAccountState | null,
  companion: CompanionState | null,
  isForced: boolean,
): PairingGate {
  return isForced ? "open" : GATES[pairingReadiness(account, companion)];
}

export const PAIRING_DID_NOT_OPEN =
  "Device pairing did not open. Open Advanced & troubleshooting, confirm Remote access is on, then try again.";

export const REMOTE_ACCESS_DID_NOT_START =
  "Remote access could not start. Open Advanced & troubleshooting, then try turning Remote access on again.";

/** Why other devices cannot reach this computer, or null. */
export function remoteAccessProblem({ enabled, error }: CompanionState): string | null {
  if (enabled && !error) return null;
  return error?.trim() || REMOTE_ACCESS_DID_NOT_START;
}

/** Why an opened pairing cannot be used, or null. */
export function pairingProblem(opened: CompanionState, earlierToken: string | undefined, now: number): string | null {
  const problem = remoteAccessProblem(opened);
  if (problem) return problem;
  const { pairing } = opened;
  const isUsable =
    pairing !== null &&
    pairing.token !== earlierToken &&
    isPairingToken(pairing.token) &&
    isPairingCode(pairing.code) &&
    typeof pairing.expiresAt === "number" &&
    Number.isFinite(pairing.expiresAt) &&
    pairing.expiresAt > now;
  return isUsable ? null : PAIRING_DID_NOT_OPEN;
}

export function newlyPairedDevice(flow: PairingFlow, devices: readonly PairedDevice[]): PairedDevice | undefined {
  if (!flow.active || !flow.pairingAttempted || flow.pairedDeviceName !== null) return undefined;
  return devices.find(({ id }) => !flow.baselineDeviceIds.includes(id));
}
