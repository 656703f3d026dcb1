import type { DesignAgentEvent, DesignAgentTurn } from "@shared/design-agent/turns";

type StartedTurn = Omit<DesignAgentTurn, "events">;

/** Stores the last turn of each design, by folder, until a page has shown its end. */
export class LastTurns {
  readonly #turns = new Map<string, StartedTurn & { readonly events: DesignAgentEvent[] }>();
  /** The ids of the turns that a page has read. */
  readonly #read = new Set<string>();

  /** Throws if a turn is still running in the folder, because two agents would overwrite each other's files. */
  begin(folder: string, turn: StartedTurn): void {
    const last = this.#turns.get(folder);
    if (last && last.events.at(-1)?.type !== "done") throw new Error("The agent is still at work on this design");
    this.#turns.set(folder, { ...turn, events: [] });
  }

  add(folder: string, event: DesignAgentEvent): void {
    const turn = this.#turns.get(folder);
    if (turn?.runId !== event.runId) return;
    const last = turn.events.at(-1);
    const isContinued = event.type === "text" && event.delta && last?.type === "text" && last.delta;
    if (isContinued) turn.events.splice(-1, 1, { ...last, text: last.text + event.text });
    else turn.events.push(event);
  }

  /**
   * Returns the live `events` array rather than a copy, so that the response includes events emitted while it is being
   * sent.
   */
  get(folder: string): DesignAgentTurn | null {
    const turn = this.#turns.get(folder);
    if (turn) this.#read.add(turn.runId);
    return turn ?? null;
  }

  /** Whether a page has read this turn, which it then shows until its "done" event. */
  isShown(runId: string): boolean {
    return this.#read.has(runId);
  }

  forget(runId: unknown): void {
    for (const [folder, turn] of this.#turns) {
      if (turn.runId !== runId) continue;
      this.#turns.delete(folder);
      this.#read.delete(turn.runId);
    }
  }
}
