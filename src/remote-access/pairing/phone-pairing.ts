import type {
  CompanionAccountBridge,
  CompanionAccountState,
  CompanionBridge,
  CompanionState,
} from "@shared/bridge/remote-access";
import { ignored } from "@shared/errors/ignored";

import { type MessageKey, translate } from "@/lib/language/translate";
import { createResponseOrder } from "@/lib/loading/response-order";
import { showError } from "@/lib/notices/notices";
import { Observable } from "@/lib/observable/observable";
import { pollEvery } from "@/lib/polling/poll-every";
import { companionAccountBridge, companionBridge } from "../bridges";
import { AbandonedPairings } from "./abandoned-pairings";
import { ensureCompanionRunning } from "./companion-steps";
import {
  type PairingRoute,
  type PairingRouteMode,
  pairingRouteFor,
  pairingTarget,
  protectedEndpointStillListed,
} from "./endpoints";
import { pairingErrorText } from "./error-text";
import {
  accountStatusOf,
  INITIAL_PAIRING_FLOW,
  newlyPairedDevice,
  type PairingFlow,
  type PairingFlowAction,
  pairingGate,
  pairingProblem,
  phonePairingReducer,
  remoteAccessProblem,
  routeModeOf,
} from "./flow";
import {
  advancePairingQueue,
  dropPendingRun,
  enqueuePairingRun,
  type PairingRun,
  type PairingRunQueue,
} from "./run-queue";

/** How long secure access may take to become ready. */
const PROVISIONING_TIMEOUT_MS = 30_000;

const PAIRING_POLL_MS = 1000;
const RESTING_POLL_MS = 10_000;

/** The pairing that the attempt opened. It stays known after it expired. */
interface OpenedPairing extends PairingRoute {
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
  /** The attempt whose run is in progress or queued. */
  readonly busyAttempt: number | null;
  /** Whether the chosen route is being prepared. */
  readonly isProvisioning: boolean;
  readonly isTimedOut: boolean;
  readonly error: string | null;
  readonly accountError: string | null;
  /** The time of the last poll, for the countdown. */
  readonly now: number;
}

interface AccountCallOptions {
  readonly onResponse: (account: CompanionAccountState) => void;
  /** Whether the call is the first step of a pairing, which may time out. */
  readonly preparesPairing?: boolean;
  /** Whether the response is used even after the attempt has ended. By default, it is then ignored. */
  readonly outlivesAttempt?: boolean;
}

/**
 * Pairs another device with this computer.
 *
 * The bridge's responses may arrive late and in any order, so each attempt has a number: a response changes nothing
 * once another attempt has begun or the page has closed. A pairing that an ended attempt opened, or still opens, is
 * closed on the desktop by its token, which never closes anybody else's.
 *
 * An ordinary attempt, each step of which waits for a change of the state (see `#updateAfterChange`):
 * 1. `start` begins it. While secure access is being set up, `isProvisioning` is true.
 * 2. Once the account and the companion are ready, a run opens a pairing, and the page shows its code.
 * 3. The phone uses the code. The new device ends the attempt.
 */
export class PhonePairing {
  readonly store = new Observable<PhonePairingState>({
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
    busyAttempt: null,
    isProvisioning: false,
    isTimedOut: false,
    error: null,
    accountError: null,
    now: Date.now(),
  });

  #isOpen = false;
  #attempt = 0;
  /** Drops responses to reads that overlap with a call that changes something. */
  readonly #reads = createResponseOrder();
  /** Only the end of the newest account call clears the busy flag. */
  readonly #accountCalls = createResponseOrder();
  #loading: Promise<void> | undefined;
  readonly #queue: PairingRunQueue = {};
  readonly #abandoned = new AbandonedPairings((call) => this.#awaitChange(call));

  #polling: { readonly intervalMs: number; readonly stop: () => void } | undefined;
  #deadline: { readonly flow: PairingFlow; readonly timer: ReturnType<typeof setTimeout> } | undefined;

  /** Loads and polls the states. Returns the function that stops this and ends the attempt. */
  open(): () => void {
    this.#isOpen = true;
    void this.#loadStates();
    this.#updateAfterChange();
    return () => {
      this.#isOpen = false;
      this.#attempt += 1;
      this.#polling?.stop();
      this.#polling = undefined;
      clearTimeout(this.#deadline?.timer);
      this.#deadline = undefined;
    };
  }

  readonly setProfileEmail = (email: string): void => {
    if (email && !this.#state.isEmailEdited) this.#changeState({ email });
  };

  readonly setEmail = (email: string): void => this.#changeState({ email, isEmailEdited: true });

  readonly setCode = (text: string): void => this.#changeState({ code: text.replace(/\D/g, "").slice(0, 8) });

  readonly changeEmail = (): void => this.#changeState({ code: "", isCodeSent: false, accountError: null });

  readonly start = (): void => {
    const { companion, account } = this.#state;
    if (!companion) return;
    this.#beginAttempt({ type: "start", deviceIds: deviceIds(companion) }, { error: null });
    const status = accountStatusOf(account);
    const isAccountReady = status === "ready" || status === "connecting";
    if (isAccountReady || pairingGate(account, companion, false) === "open") this.#preparePairing("automatic");
  };

  readonly useLocal = (): void => this.#restartWithRoute("use-local", "local");

  readonly useTailscale = (): void => this.#restartWithRoute("use-tailscale", "tailscale");

  readonly refreshCode = (): void => {
    this.#endAttempt();
    this.#preparePairing(routeModeOf(this.#state.flow));
  };

  readonly cancel = (): void => {
    this.#endAttempt({ code: "", isCodeSent: false, isTimedOut: false, flow: INITIAL_PAIRING_FLOW });
  };

  /** Call after a new device was paired. */
  readonly finish = (): void => this.#endAttemptKeepingPairing({ type: "reset" });

  readonly skip = (): void => this.#endAttemptKeepingPairing({ type: "skip" });

  readonly requestCode = async (): Promise<void> => {
    const email = this.#accountEmail();
    if (!email) return;
    await this.#callAccount((account) => account.requestCode(email), "phone.error.sendCode", {
      onResponse: (account) => this.#changeState({ account, isCodeSent: true }),
    });
  };

  readonly verifyCode = async (): Promise<void> => {
    const { code } = this.#state;
    if (code.length !== 8) return;
    await this.#callAccount((account) => account.verifyCode(this.#accountEmail(), code), "phone.error.verifyCode", {
      preparesPairing: true,
      onResponse: (account) => {
        this.#changeState({ account, code: "", isCodeSent: false });
        this.#preparePairing("automatic", account);
      },
    });
  };

  readonly retryAccount = async (): Promise<void> => {
    if (!companionAccountBridge()) return;
    const { flow, companion } = this.#state;
    if (flow.active) this.#beginAttempt({ type: "start", deviceIds: deviceIds(companion) });
    else this.#endAttempt({ isTimedOut: false });
    await this.#callAccount((account) => account.retry(), "phone.error.restore", {
      preparesPairing: true,
      onResponse: (account) => {
        this.#changeState({ account, isProvisioning: false });
        if (flow.active) this.#preparePairing("automatic", account);
        else void this.#loadStates();
      },
    });
  };

  /** Runs one call of the companion for the page around the flow. */
  readonly act = async (call: (companion: CompanionBridge) => Promise<CompanionState>): Promise<void> => {
    const companion = companionBridge();
    if (!companion) return;
    this.#changeState({ companionCalls: this.#state.companionCalls + 1, error: null });
    try {
      const state = await this.#awaitChange(call(companion));
      this.#changeState({ companion: this.#abandoned.hideIn(state) });
    } catch (error) {
      const text = pairingErrorText(error, translate("phone.error.remoteUpdate"));
      this.#reportError({ error: text }, text, () => this.act(call));
    }
    this.#changeState({ companionCalls: this.#state.companionCalls - 1 });
  };

  readonly refreshTailscale = (): Promise<void> => this.act((companion) => companion.refreshTailscale());

  /** Runs an account call for a control of the surrounding page that is not a step of the pairing. */
  readonly runAccountCall = (
    call: (account: CompanionAccountBridge) => Promise<CompanionAccountState>,
  ): Promise<void> =>
    this.#callAccount(call, "phone.error.secureUpdate", {
      outlivesAttempt: true,
      onResponse: (account) => {
        this.#changeState({ account });
        void this.#loadStates();
      },
    });

  get #state(): PhonePairingState {
    return this.store.get();
  }

  #changeState(changes: Partial<PhonePairingState>): void {
    if (!this.#isOpen) return;
    this.store.change(changes);
    this.#updateAfterChange();
  }

  /** Shows the error of a failed call: on the page, or in a notice if the user has left it. */
  #reportError(changes: Partial<PhonePairingState>, error: string, retry: () => Promise<void>): void {
    this.#changeState(changes);
    if (this.#isOpen) return;
    const action = { label: translate("common.tryAgain"), run: () => void retry() };
    showError(error, { title: translate("remote.title"), action, shownMs: Number.POSITIVE_INFINITY });
  }

  /**
   * Runs all steps after every change of the state. A step may change the state itself, which runs all steps again, so
   * each step must read the current state. This ends because each step changes only what makes its own condition false.
   */
  #updateAfterChange(): void {
    this.#detectNewDevice();
    this.#watchOpenedPairing();
    this.#continueWhenReady();
    this.#watchProvisioning();
    this.#setPollingPace();
  }

  #detectNewDevice(): void {
    const { flow, companion } = this.#state;
    const device = newlyPairedDevice(flow, companion?.devices ?? []);
    if (!device) return;
    // End the attempt: otherwise, a run that requests another code would still open a pairing.
    this.#endAttemptKeepingPairing({ type: "paired", deviceName: device.name });
  }

  #watchOpenedPairing(): void {
    const { companion, opened } = this.#state;
    if (!companion || !opened) return;
    const token = companion.pairing?.token;
    // The pairing has expired, or a late response is older than the pairing.
    if (token === undefined) return;
    if (token !== opened.token) {
      this.#failAttempt(translate("phone.error.codeChanged"));
    } else if (!protectedEndpointStillListed(companion, opened)) {
      this.#failAttempt(translate("phone.error.protectedUnavailable"));
    }
  }

  /**
   * Continues a pairing that the user has requested, once the account's state has arrived and secure access is ready.
   */
  #continueWhenReady(): void {
    const { flow, companion, account, isProvisioning, isTimedOut } = this.#state;
    const isWaiting = flow.active && !flow.pairingAttempted && !isTimedOut && routeModeOf(flow) === "automatic";
    if (!isWaiting || !companion) return;
    const gate = pairingGate(account, companion, false);
    if ((gate === "wait" || gate === "start") && !isProvisioning) this.#changeState({ isProvisioning: true });
    else if (gate === "open" || gate === "start") this.#requestRun("automatic");
  }

  #watchProvisioning(): void {
    const { flow, account, isProvisioning, isTimedOut, isAccountBusy } = this.#state;
    const status = accountStatusOf(account);
    // The timeout does not apply while the user signs in.
    const waitsForUser = account && !isAccountBusy && status !== "ready" && status !== "connecting";
    if (isProvisioning && flow.active && routeModeOf(flow) === "automatic" && waitsForUser) {
      this.#changeState({ isProvisioning: false });
      return;
    }
    const timedFlow = flow.active && isProvisioning && !isTimedOut ? flow : undefined;
    if (timedFlow === this.#deadline?.flow) return;
    clearTimeout(this.#deadline?.timer);
    this.#deadline = timedFlow && {
      flow: timedFlow,
      timer: setTimeout(() => this.#endTimedOutAttempt(), PROVISIONING_TIMEOUT_MS),
    };
  }

  #endTimedOutAttempt(): void {
    const { flow } = this.#state;
    // A flow whose code has expired would stay at the code step. Restart it, so that it offers the other routes
    // instead.
    const restarted = phonePairingReducer(flow, { type: "start", deviceIds: flow.baselineDeviceIds });
    this.#endAttempt({ isTimedOut: true, flow: flow.pairingAttempted ? restarted : flow });
  }

  #setPollingPace(): void {
    if (!this.#isOpen) return;
    const { flow, companion } = this.#state;
    const intervalMs = flow.active || companion?.pairing ? PAIRING_POLL_MS : RESTING_POLL_MS;
    if (this.#polling?.intervalMs === intervalMs) return;
    this.#polling?.stop();
    const stop = pollEvery(() => {
      this.#changeState({ now: Date.now() });
      return this.#loadStates();
    }, intervalMs);
    this.#polling = { intervalMs, stop };
  }

  /** Loads the states. Calls during a load share its request. */
  #loadStates(): Promise<void> {
    this.#loading ??= this.#refreshStates().finally(() => {
      this.#loading = undefined;
    });
    return this.#loading;
  }

  async #refreshStates(): Promise<void> {
    const isCurrent = this.#reads.beginRequest();
    const [companion, account] = await Promise.all([
      companionBridge()?.state().catch(ignored("the next poll reads it again", null)),
      companionAccountBridge()?.state().catch(ignored("the next poll reads it again", null)),
    ]);
    if (!isCurrent()) return;
    this.#changeState({
      ...(companion && { companion: this.#abandoned.hideIn(companion) }),
      ...(account && { account }),
      ...(account?.email && !this.#state.isEmailEdited && { email: account.email }),
    });
  }

  /** Marks a call as one that changes something, so that reads which overlap with it are dropped. */
  async #awaitChange<Result>(call: Promise<Result>): Promise<Result> {
    this.#reads.supersedeRequests();
    try {
      return await call;
    } finally {
      this.#reads.supersedeRequests();
    }
  }

  #beginAttempt(action: PairingFlowAction, changes?: Partial<PhonePairingState>): void {
    const flow = phonePairingReducer(this.#state.flow, action);
    this.#endAttempt({ isTimedOut: false, accountError: null, flow, ...changes });
  }

  /** Ends the current attempt: its pending calls can no longer change this page, and its pairing is closed. */
  #endAttempt(changes?: Partial<PhonePairingState>): void {
    dropPendingRun(this.#queue, this.#attempt);
    this.#attempt += 1;
    this.#accountCalls.supersedeRequests();
    const { companion, opened } = this.#state;
    if (opened) this.#abandoned.add(opened.token);
    this.#changeState({
      busyAttempt: null,
      isAccountBusy: false,
      isProvisioning: false,
      opened: null,
      companion: companion && this.#abandoned.hideIn(companion),
      ...changes,
    });
  }

  /** Like `#endAttempt`, but leaves the pairing open. */
  #endAttemptKeepingPairing(action: PairingFlowAction): void {
    const flow = phonePairingReducer(this.#state.flow, action);
    this.store.change({ opened: null }); // keeps `#endAttempt` from closing the pairing
    this.#endAttempt({ isTimedOut: false, flow });
  }

  #failAttempt(error: string): void {
    this.#endAttempt({ error, isTimedOut: false, flow: INITIAL_PAIRING_FLOW });
  }

  #restartWithRoute(type: "use-local" | "use-tailscale", mode: PairingRouteMode): void {
    const { flow, companion } = this.#state;
    if (!companion) return;
    const started = flow.active ? flow : phonePairingReducer(flow, { type: "start", deviceIds: deviceIds(companion) });
    this.#endAttempt({ isTimedOut: false, accountError: null, flow: phonePairingReducer(started, { type }) });
    this.#preparePairing(mode);
  }

  #preparePairing(mode: PairingRouteMode, account?: CompanionAccountState): void {
    this.#changeState({ isProvisioning: true });
    this.#requestRun(mode, account);
  }

  #requestRun(routeMode: PairingRouteMode, accountOverride?: CompanionAccountState): void {
    const run: PairingRun = { routeMode, attempt: this.#attempt, ...(accountOverride && { accountOverride }) };
    const outcome = enqueuePairingRun(this.#queue, run);
    if (outcome === "duplicate") return;
    this.#changeState({ busyAttempt: run.attempt });
    if (outcome === "start") void this.#executeRun(run);
  }

  async #executeRun(run: PairingRun): Promise<void> {
    try {
      await this.#openPairing(run);
    } catch (error) {
      if (this.#isCurrent(run)) this.#failAttempt(pairingErrorText(error, translate("phone.error.pairingPrepare")));
    }
    const next = advancePairingQueue(this.#queue, run.attempt);
    if (this.#state.busyAttempt === run.attempt) this.#changeState({ busyAttempt: null });
    if (next) void this.#executeRun(next);
  }

  async #openPairing(run: PairingRun): Promise<void> {
    if (!this.#isCurrent(run)) return;
    const companion = companionBridge();
    if (!companion) return this.#failAttempt(translate("phone.error.zoravarOnly"));
    this.#changeState({ error: null });
    const running = await this.#startCompanion(companion, run);
    if (!running || !this.#isCurrent(run)) return;

    const opened = await this.#awaitChange(companion.pairing(true));
    const { pairing } = opened;
    if (!this.#isCurrent(run)) {
      if (pairing) this.#abandoned.close(pairing.token);
      return;
    }
    const now = Date.now();
    const problem = pairingProblem(opened, running.pairing?.token, now);
    const route = problem ? null : pairingRouteFor(opened, run.routeMode);
    if (!route || !pairing) {
      if (pairing) this.#abandoned.add(pairing.token);
      this.#changeState({ companion: this.#abandoned.hideIn(opened) });
      return this.#failAttempt(problem ?? missingRouteText(run.routeMode));
    }
    this.#changeState({
      companion: opened,
      opened: { ...route, token: pairing.token },
      flow: phonePairingReducer(this.#state.flow, { type: "pairing-opened", deviceIds: deviceIds(opened) }),
      isProvisioning: false,
      isTimedOut: false,
      now,
    });
  }

  /** Returns the running companion's state, or undefined if it cannot open a pairing for this run now. */
  async #startCompanion(companion: CompanionBridge, run: PairingRun): Promise<CompanionState | undefined> {
    const { routeMode, accountOverride } = run;
    const isCurrent = () => this.#isCurrent(run);
    const steps = {
      state: companion.state,
      start: () => this.#awaitChange(companion.start()),
      refreshTailscale: () => this.#awaitChange(companion.refreshTailscale()),
    };
    const isBelievedEnabled = this.#state.companion?.enabled ?? false;
    const running = await ensureCompanionRunning(steps, routeMode, isBelievedEnabled, isCurrent);
    if (!running || !isCurrent()) return undefined;
    this.#changeState({ companion: this.#abandoned.hideIn(running) });
    if (!isCurrent()) return undefined;

    const problem = remoteAccessProblem(running);
    const isForced = routeMode !== "automatic";
    const gate = pairingGate(accountOverride ?? this.#state.account, running, isForced);
    if (problem) this.#failAttempt(problem);
    else if (gate !== "open") this.#changeState({ isProvisioning: gate !== "account-required" });
    else if (isForced && !pairingTarget(running, routeMode)) this.#failAttempt(missingRouteText(routeMode));
    else return running;
    return undefined;
  }

  #isCurrent({ attempt }: Pick<PairingRun, "attempt">): boolean {
    return this.#isOpen && attempt === this.#attempt;
  }

  #accountEmail(): string {
    return this.#state.email.trim().toLowerCase();
  }

  async #callAccount(
    call: (account: CompanionAccountBridge) => Promise<CompanionAccountState>,
    fallback: MessageKey,
    options: AccountCallOptions,
  ): Promise<void> {
    const { onResponse, preparesPairing = false, outlivesAttempt = false } = options;
    const account = companionAccountBridge();
    if (!account) return;
    const attempt = this.#attempt;
    const isWanted = () => outlivesAttempt || this.#isCurrent({ attempt });
    const isNewest = this.#accountCalls.beginRequest();
    this.#changeState({
      isAccountBusy: true,
      accountError: null,
      ...(preparesPairing && { isProvisioning: true, isTimedOut: false }),
    });
    try {
      const state = await this.#awaitChange(call(account));
      if (isWanted()) onResponse(state);
    } catch (error) {
      const text = pairingErrorText(error, translate(fallback));
      const retry = () => this.#callAccount(call, fallback, options);
      if (isWanted()) this.#reportError({ isProvisioning: false, accountError: text }, text, retry);
    }
    if (isNewest()) this.#changeState({ isAccountBusy: false });
  }
}

function deviceIds(companion: CompanionState | null): readonly string[] {
  return companion?.devices.map(({ id }) => id) ?? [];
}

function missingRouteText(mode: PairingRouteMode): string {
  switch (mode) {
    case "automatic":
      return translate("phone.error.protectedUnavailable");
    case "tailscale":
      return translate("phone.error.tailscaleUnavailable");
    case "local":
      return translate("phone.error.directUnavailable");
  }
}
