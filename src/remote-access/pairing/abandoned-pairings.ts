import type { CompanionState } from "@shared/bridge/remote-access";
import { companionBridge } from "../bridges";
import { closeStalePairing } from "./companion-steps";

/**
 * The pairings that this page has abandoned, by token. After a failed call, the desktop may still report one, so each
 * state that it sends must pass through `hideIn`.
 */
export class AbandonedPairings {
  readonly #tokens = new Set<string>();
  readonly #closing = new Set<string>();
  readonly #mutate: (call: Promise<CompanionState>) => Promise<CompanionState>;

  /** `mutate` wraps each call that changes the desktop's state. */
  constructor(mutate: (call: Promise<CompanionState>) => Promise<CompanionState>) {
    this.#mutate = mutate;
  }

  /** Marks a pairing as abandoned. It is closed when a state from the desktop contains it. */
  add(token: string): void {
    this.#tokens.add(token);
  }

  /** Removes an abandoned pairing from the desktop's state, and closes it on the desktop. */
  hideIn(companion: CompanionState): CompanionState {
    const token = companion.pairing?.token;
    if (token === undefined || !this.#tokens.has(token)) return companion;
    this.close(token);
    return { ...companion, pairing: null };
  }

  /**
   * Closes a pairing on the desktop. If that fails, it is tried again for the next state that still contains the
   * pairing.
   */
  close(token: string): void {
    this.#tokens.add(token);
    const companion = companionBridge();
    if (!companion || this.#closing.has(token)) return;
    this.#closing.add(token);
    const { state, pairing } = companion;
    const setPairingOpen = (open: boolean, expectedToken?: string) => this.#mutate(pairing(open, expectedToken));
    void closeStalePairing({ state, pairing: setPairingOpen }, token).then(() => this.#closing.delete(token));
  }
}
