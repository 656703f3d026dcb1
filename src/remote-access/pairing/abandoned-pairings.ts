import type { CompanionState } from "@shared/bridge/remote-access";
import { companionBridge } from "../bridges";
import { closeStalePairing } from "./companion-steps";

/**
 * The pairings that this page gave up, by token. The desktop may still show one after a failed call, so each state that
 * it sends goes through `hideIn`.
 */
export class AbandonedPairings {
  readonly #tokens = new Set<string>();
  readonly #closing = new Set<string>();
  readonly #mutate: (call: Promise<CompanionState>) => Promise<CompanionState>;

  /** `mutate` is given each call that changes the desktop's state. */
  constructor(mutate: (call: Promise<CompanionState>) => Promise<CompanionState>) {
    this.#mutate = mutate;
  }

  /** The pairing stays open until a state shows it. */
  add(token: string): void {
    this.#tokens.add(token);
  }

  /** Leaves an abandoned pairing out of the desktop's state, and closes it. */
  hideIn(companion: CompanionState): CompanionState {
    const token = companion.pairing?.token;
    if (token === undefined || !this.#tokens.has(token)) return companion;
    this.close(token);
    return { ...companion, pairing: null };
  }

  /** Closes a pairing on the desktop. If that fails, the next state that still shows it tries again. */
  close(token: string): void {
    this.#tokens.add(token);
    const companion = companionBridge();
    if (!companion || this.#closing.has(token)) return;
    this.#closing.add(token);
    const { state, pairing } = companion;
    const close = (open: boolean, expectedToken?: string) => this.#mutate(pairing(open, expectedToken));
    void closeStalePairing({ state, pairing: close }, token).then(() => this.#closing.delete(token));
  }
}
