import type { CompanionAccountState } from "@shared/bridge/remote-access";
import { useEffect, useState } from "react";
import { useObservable } from "@/lib/observable/observable";
import { type PairingTarget, pairingTarget } from "./endpoints";
import { accountStatusOf, hasHostedEndpoint, phonePairingStep, routeModeOf } from "./flow";
import { buildPairingLink } from "./pairing-link";
import { PhonePairing } from "./phone-pairing";
import type { PhonePairingState } from "./phone-pairing-state";

export type PhonePairingController = ReturnType<typeof usePhonePairing>;

/** The state and the operations of pairing another device. `profileEmail` is offered for the account's sign-in. */
export function usePhonePairing(profileEmail = "") {
  const [pairing] = useState(() => new PhonePairing());
  const state = useObservable(pairing.store);
  useEffect(() => pairing.open(), [pairing]);
  useEffect(() => pairing.setProfileEmail(profileEmail), [pairing, profileEmail]);

  const { setEmail, setCode, changeEmail, start, useLocal, useTailscale, refreshTailscale } = pairing;
  const { requestCode, verifyCode, retryAccount, cancel, refreshCode, finish, skip, act, runAccountCall } = pairing;
  return {
    ...viewOf(state),
    ...{ setEmail, setCode, changeEmail, start, useLocal, useTailscale, refreshTailscale },
    ...{ requestCode, verifyCode, retryAccount, cancel, refreshCode, finish, skip, act, runAccountCall },
  };
}

/** Derives the values that the screens render from the state. */
export function viewOf(state: PhonePairingState) {
  const { companion, account, flow, opened, isTimedOut } = state;
  const pairing = companion?.pairing ?? null;
  const isPairingOpen = pairing !== null && pairing.token === opened?.token;
  const route = currentRoute(state);
  return {
    state: companion,
    account,
    phase: phonePairingStep(flow, { accountStatus: accountStatusOf(account), isPairingOpen, isTimedOut }),
    email: state.email,
    code: state.code,
    codeSent: state.isCodeSent,
    busy: state.companionCalls > 0 || state.isOpeningPairing,
    accountBusy: state.isAccountBusy,
    error: state.error,
    accountError: state.accountError,
    pairingLink:
      companion && pairing && route
        ? buildPairingLink({
            ...route,
            code: pairing.code,
            token: pairing.token,
            name: companion.discovery.name,
            secretPublicKey: companion.secretPublicKey,
          })
        : null,
    secondsLeft: pairing ? Math.max(0, Math.round((Number(pairing.expiresAt) - state.now) / 1000)) : 0,
    address: route?.address,
    pairingPort: route?.port ?? companion?.port ?? 8810,
    hostedReady: hasHostedEndpoint(companion),
    localFallback: flow.localFallback,
    tailscaleFallback: flow.tailscaleFallback,
    tailscaleAvailable: companion !== null && pairingTarget(companion, "tailscale") !== null,
    pairingExpired: flow.pairingAttempted && pairing === null,
    setupTimedOut: isTimedOut,
  };
}

/** The account's problem as a text: the error of a failed call, or the reason why the user was signed out. */
export function accountErrorText(account: CompanionAccountState | null, accountError: string | null): string | null {
  return accountError ?? (account?.status === "signed-out" ? (account.message ?? null) : null);
}

function currentRoute({ companion, flow, opened }: PhonePairingState): PairingTarget | null {
  if (!companion) return null;
  if (!companion.pairing) return pairingTarget(companion, routeModeOf(flow));
  return opened?.token === companion.pairing.token ? opened.route : null;
}
