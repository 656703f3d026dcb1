import type {
  CompanionAccountBridge,
  CompanionAccountState,
  CompanionBridge,
  CompanionState,
} from "@shared/bridge/remote-access";
import { withAsciiDigits } from "@/lib/language/ascii-digits";
import { type MessageKey, translate } from "@/lib/language/translate";
import { createResponseOrder } from "@/lib/loading/response-order";
import { showError } from "@/lib/notices/notices";
import { Observable } from "@/lib/observable/observable";
import { pollEvery } from "@/lib/polling/poll-every";
import { companionAccountBridge, companionBridge } from "../bridges";
import { AbandonedPairings } from "./abandoned-pairings";
import { type AutomaticTransition, dueTransition } from "./automatic-transitions";
import { ensureCompanionRunning } from "./companion-steps";
import { type PairingRouteMode, pairingRouteFor, pairingTarget } from "./endpoints";
import { pairingErrorText } from "./error-text";
import {
  accountStatusOf,
  type PairingFlow,
  type PairingFlowAction,
  pairingGate,
  pairingProblem,
  phonePairingReducer,
  remoteAccessProblem,
  routeModeOf,
} from "./flow";
import { initialPairingState, type PhonePairingState } from "./phone-pairing-state";
import {
  advancePairingQueue,
  dropPendingRun,
  enqueuePairingRun,
  type PairingRun,
  type PairingRunQueue,
} from "./run-queue";
import { StateReader } from "./state-reader";

/** How long secure access may take to become ready. */
const PROVISIONING_TIMEOUT_MS = 30_000;

const PAIRING_POLL_MS = 1000;
const RESTING_POLL_MS = 10_000;

interface AccountCallOptions {
  readonly onResponse: (account: CompanionAccountState) => void;
  /** Whether the call is the first step of a pairing, which may time out. */
  readonly preparesPairing?: boolean;
  /** Whether the response is used even after the attempt has ended. By default, it is then ignored. */
  readonly outlivesAttempt?: boolean;
}

/**
 * Pairs another device with this computer. What always holds:
 * - Each attempt has a number, because the bridge's responses may arrive late and in any order. A response changes
 *   nothing once its attempt has ended or the page has closed.
 * - A pairing that an abandoned attempt opened, or still opens, is closed on the desktop by its token. This never closes
 *   anybody else's pairing.
 * - Every change of the state goes through `#changeState`, which also performs the transitions that are then due.
 *
 * An ordinary attempt:
 * 1. `start` begins it. If secure access is not ready yet, the attempt waits for a poll that says so.
 * 2. A run opens a pairing: it turns remote access on if necessary, requests the pairing and checks it. The page shows
 *    its code.
 * 3. The phone uses the code. A poll finds the new device, which ends the attempt.
 */
export class PhonePairing {
  readonly store = new Observable<PhonePairingState>(initialPairingState());

  #isOpen = false;
  #attempt = 0;
  readonly #queue: PairingRunQueue = {};
  readonly #reader = new StateReader((companion, account) => this.#applyStates(companion, account));
  readonly #abandoned = new AbandonedPairings((call) => this.#reader.awaitChange(call));
  /** Only the end of the newest account call clears the busy flag. */
  readonly #accountCalls = createResponseOrder();

  readonly #setPolling = restartOnChange((intervalMs: number) => pollEvery(() => this.#poll(), intervalMs));
  readonly #setTimeLimit = restartOnChange((flow: PairingFlow) => {
    const timer = setTimeout(() => this.#endTimedOutAttempt(flow), PROVISIONING_TIMEOUT_MS);
    return () => clearTimeout(timer);
  });

  /** Loads and polls the states. Returns the function that stops this and ends the attempt. */
  open(): () => void {
    this.#isOpen = true;
    void this.#reader.load();
    this.#settle();
    return () => {
      this.#isOpen = false;
      this.#attempt += 1;
      this.store.change({ isOpeningPairing: false }); // hot reloading opens the same object again
      this.#updateTimers();
    };
  }

  readonly setProfileEmail = (email: string): void => {
    if (email && !this.#state.isEmailEdited) this.#changeState({ email });
  };

  readonly setEmail = (email: string): void => this.#changeState({ email, isEmailEdited: true });

  readonly setCode = (text: string): void =>
    this.#changeState({ code: withAsciiDigits(text).replace(/\D/g, "").slice(0, 8) });

  readonly changeEmail = (): void => this.#changeState({ code: "", isCodeSent: false, accountError: null });

  readonly start = (): void => {
    const { companion, account } = this.#state;
    if (!companion) return;
    this.#abandonAttempt({ flow: this.#startedFlow(), error: null, accountError: null });
    const status = accountStatusOf(account);
    const isAccountReady = status === "ready" || status === "connecting";
    if (isAccountReady || pairingGate(account, companion, false) === "open") this.#preparePairing("automatic");
  };

  readonly useLocal = (): void => this.#restartWithRoute("use-local");

  readonly useTailscale = (): void => this.#restartWithRoute("use-tailscale");

  readonly refreshCode = (): void => {
    this.#abandonAttempt();
    this.#preparePairing(routeModeOf(this.#state.flow));
  };

  readonly cancel = (): void => {
    this.#abandonAttempt({ flow: this.#flowAfter({ type: "reset" }), code: "", isCodeSent: false });
  };

  /** Call after a new device was paired. */
  readonly finish = (): void => this.#endAttempt({ flow: this.#flowAfter({ type: "reset" }) });

  readonly skip = (): void => this.#endAttempt({ flow: this.#flowAfter({ type: "skip" }) });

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
        this.#preparePairing("automatic");
      },
    });
  };

  readonly retryAccount = async (): Promise<void> => {
    if (!companionAccountBridge()) return;
    const isPairing = this.#state.flow.active;
    this.#abandonAttempt(isPairing ? { flow: this.#startedFlow() } : {});
    await this.#callAccount((account) => account.retry(), "phone.error.restore", {
      preparesPairing: true,
      onResponse: (account) => {
        this.#changeState({ account, isProvisioning: false });
        if (isPairing) this.#preparePairing("automatic");
        else void this.#reader.load();
      },
    });
  };

  /** Runs one call of the companion for the page around the flow. */
  readonly act = async (call: (companion: CompanionBridge) => Promise<CompanionState>): Promise<void> => {
    const companion = companionBridge();
    if (!companion) return;
    this.#changeState({ companionCalls: this.#state.companionCalls + 1, error: null });
    try {
      const state = await this.#reader.awaitChange(call(companion));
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
        void this.#reader.load();
      },
    });

  get #state(): PhonePairingState {
    return this.store.get();
  }

  #changeState(changes: Partial<PhonePairingState>): void {
    if (!this.#isOpen) return;
    this.store.change(changes);
    this.#settle();
  }

  /** Performs the transition that is due. That changes the state, which leads to the next transition, if any. */
  #settle(): void {
    const transition = dueTransition(this.#state);
    if (transition) this.#perform(transition);
    this.#updateTimers();
  }

  #perform(transition: AutomaticTransition): void {
    switch (transition.type) {
      case "complete":
        // End the attempt: otherwise, a run that requests another code would still open a pairing.
        this.#endAttempt({ flow: this.#flowAfter({ type: "paired", deviceName: transition.deviceName }) });
        break;
      case "fail":
        this.#failAttempt(transition.error);
        break;
      case "set-provisioning":
        this.#changeState({ isProvisioning: transition.isProvisioning });
        break;
      case "open-pairing":
        this.#requestRun("automatic");
    }
  }

  #updateTimers(): void {
    const { flow, companion, isProvisioning, isTimedOut } = this.#state;
    const pollMs = flow.active || companion?.pairing ? PAIRING_POLL_MS : RESTING_POLL_MS;
    this.#setPolling(this.#isOpen ? pollMs : undefined);
    this.#setTimeLimit(this.#isOpen && flow.active && isProvisioning && !isTimedOut ? flow : undefined);
  }

  async #poll(): Promise<void> {
    this.#changeState({ now: Date.now() });
    await this.#reader.load();
  }

  #applyStates(companion: CompanionState | null, account: CompanionAccountState | null): void {
    this.#changeState({
      ...(companion && { companion: this.#abandoned.hideIn(companion) }),
      ...(account && { account }),
      ...(account?.email && !this.#state.isEmailEdited && { email: account.email }),
    });
  }

  #flowAfter(action: PairingFlowAction): PairingFlow {
    return phonePairingReducer(this.#state.flow, action);
  }

  #startedFlow(): PairingFlow {
    return this.#flowAfter({ type: "start", deviceIds: deviceIds(this.#state.companion) });
  }

  /** Ends the current attempt, so that its pending calls can no longer change this page. Its pairing stays open. */
  #endAttempt(changes?: Partial<PhonePairingState>): void {
    dropPendingRun(this.#queue, this.#attempt);
    this.#attempt += 1;
    this.#accountCalls.supersedeRequests();
    const { companion } = this.#state;
    this.#changeState({
      companion: companion && this.#abandoned.hideIn(companion),
      opened: null,
      isOpeningPairing: false,
      isAccountBusy: false,
      isProvisioning: false,
      isTimedOut: false,
      ...changes,
    });
  }

  /** Ends the current attempt and closes its pairing on the desktop. */
  #abandonAttempt(changes?: Partial<PhonePairingState>): void {
    const { opened } = this.#state;
    if (opened) this.#abandoned.add(opened.token);
    this.#endAttempt(changes);
  }

  #failAttempt(error: string): void {
    this.#abandonAttempt({ error, flow: this.#flowAfter({ type: "reset" }) });
  }

  #endTimedOutAttempt(flow: PairingFlow): void {
    // A flow whose code has expired would stay at the code step. Restart it, so that it offers the other routes
    // instead.
    const restarted = phonePairingReducer(flow, { type: "start", deviceIds: flow.baselineDeviceIds });
    this.#abandonAttempt({ isTimedOut: true, flow: flow.pairingAttempted ? restarted : flow });
  }

  #restartWithRoute(type: "use-local" | "use-tailscale"): void {
    const { flow, companion } = this.#state;
    if (!companion) return;
    const started = flow.active ? flow : this.#startedFlow();
    this.#abandonAttempt({ accountError: null, flow: phonePairingReducer(started, { type }) });
    this.#preparePairing(type === "use-local" ? "local" : "tailscale");
  }

  #preparePairing(mode: PairingRouteMode): void {
    this.#changeState({ isProvisioning: true });
    this.#requestRun(mode);
  }

  #requestRun(routeMode: PairingRouteMode): void {
    const run: PairingRun = { routeMode, attempt: this.#attempt };
    const outcome = enqueuePairingRun(this.#queue, run);
    if (outcome === "duplicate") return;
    this.#changeState({ isOpeningPairing: true });
    if (outcome === "start") void this.#executeRun(run);
  }

  async #executeRun(run: PairingRun): Promise<void> {
    try {
      await this.#openPairing(run);
    } catch (error) {
      if (this.#isCurrent(run)) this.#failAttempt(pairingErrorText(error, translate("phone.error.pairingPrepare")));
    }
    const next = advancePairingQueue(this.#queue, run.attempt);
    if (this.#isCurrent(run)) this.#changeState({ isOpeningPairing: false });
    if (next) void this.#executeRun(next);
  }

  async #openPairing(run: PairingRun): Promise<void> {
    if (!this.#isCurrent(run)) return;
    const companion = companionBridge();
    if (!companion) return this.#failAttempt(translate("phone.error.zoravarOnly"));
    this.#changeState({ error: null });
    const running = await this.#startCompanion(companion, run);
    if (!running || !this.#isCurrent(run)) return;

    const opened = await this.#reader.awaitChange(companion.pairing(true));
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
      flow: this.#flowAfter({ type: "pairing-opened", deviceIds: deviceIds(opened) }),
      isProvisioning: false,
      isTimedOut: false,
      now,
    });
  }

  /** Returns the running companion's state, or undefined if it cannot open a pairing for this run now. */
  async #startCompanion(companion: CompanionBridge, run: PairingRun): Promise<CompanionState | undefined> {
    const { routeMode } = run;
    const isCurrent = () => this.#isCurrent(run);
    const steps = {
      state: companion.state,
      start: () => this.#reader.awaitChange(companion.start()),
      refreshTailscale: () => this.#reader.awaitChange(companion.refreshTailscale()),
    };
    const isBelievedEnabled = this.#state.companion?.enabled ?? false;
    const running = await ensureCompanionRunning(steps, routeMode, isBelievedEnabled, isCurrent);
    if (!running || !isCurrent()) return undefined;
    this.#changeState({ companion: this.#abandoned.hideIn(running) });
    if (!isCurrent()) return undefined;

    const problem = remoteAccessProblem(running);
    const isForced = routeMode !== "automatic";
    const gate = pairingGate(this.#state.account, running, isForced);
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
      const state = await this.#reader.awaitChange(call(account));
      if (isWanted()) onResponse(state);
    } catch (error) {
      const text = pairingErrorText(error, translate(fallback));
      const retry = () => this.#callAccount(call, fallback, options);
      if (isWanted()) this.#reportError({ isProvisioning: false, accountError: text }, text, retry);
    }
    if (isNewest()) this.#changeState({ isAccountBusy: false });
  }

  /** Shows the error of a failed call: on the page, or in a notice if the user has left it. */
  #reportError(changes: Partial<PhonePairingState>, error: string, retry: () => Promise<void>): void {
    this.#changeState(changes);
    if (this.#isOpen) return;
    const action = { label: translate("common.tryAgain"), run: () => void retry() };
    showError(error, { title: translate("remote.title"), action, shownMs: Number.POSITIVE_INFINITY });
  }
}

/**
 * Returns a function that runs the task with a value, such as an interval. Another value restarts the task, the same
 * one has no effect, and undefined stops it.
 */
function restartOnChange<Value>(start: (value: Value) => () => void): (value: Value | undefined) => void {
  let current: { readonly value: Value; readonly stop: () => void } | undefined;
  return (value) => {
    if (value === current?.value) return;
    current?.stop();
    current = value === undefined ? undefined : { value, stop: start(value) };
  };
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
