import type { CompanionAccountState, CompanionState } from "@shared/bridge/remote-access";
import type { PairingRoute } from "./endpoints";
import { INITIAL_PAIRING_FLOW, type PairingFlow } from "./flow";

/** The pairing that the attempt opened. It stays known after it expired. */
export interface OpenedPairing extends PairingRoute {
  readonly token: string;
}

export interface PhonePairingState {
  readonly companion: CompanionState | null;
  readonly account: CompanionAccountState | null;
  readonly flow: PairingFlow;
  readonly opened: OpenedPairing | null;
  readonly email: string;
  readonly isEmailEdited: boolean;
  /** The digits typed so far of the code in the e-mail. */
  readonly code: string;
  readonly isCodeSent: boolean;
  /** The number of pending calls that were started through `act`. */
  readonly companionCalls: number;
  readonly isAccountBusy: boolean;
  /** Whether a run that opens the attempt's pairing is in progress or queued. */
  readonly isOpeningPairing: boolean;
  /** Whether the attempt waits for its route to become ready, which has a time limit. */
  readonly isProvisioning: boolean;
  readonly isTimedOut: boolean;
  readonly error: string | null;
  readonly accountError: string | null;
  /** The time of the last poll, for the countdown. */
  readonly now: number;
}

export function initialPairingState(): PhonePairingState {
  return {
    companion: null,
    account: null,
    flow: INITIAL_PAIRING_FLOW,
    opened: null,
    email: "",
    isEmailEdited: false,
    code: "",
    isCodeSent: false,
    companionCalls: 0,
    isAccountBusy: false,
    isOpeningPairing: false,
    isProvisioning: false,
    isTimedOut: false,
    error: null,
    accountError: null,
    now: Date.now(),
  };
}
