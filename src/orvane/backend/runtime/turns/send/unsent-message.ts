/** Thrown when a message is not delivered to the agent. The error message is shown to the user. */
export class UnsentMessage extends Error {
  /** What blocked the message: one of the pre-send checks, or "agent" if the runtime rejected it. */
  readonly heldBy: "computer" | "cursor" | "claude" | "file" | "agent";

  constructor(heldBy: UnsentMessage["heldBy"], reason: string) {
    super(reason);
    this.heldBy = heldBy;
  }
}
