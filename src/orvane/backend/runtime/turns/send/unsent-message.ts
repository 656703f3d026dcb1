/** Thrown when a message is not delivered to the agent. The error message is shown to the user. */
export class UnsentMessage extends Error {
  /** What blocked the message: one of the pre-send checks, or "agent" if the runtime rejected it. */
  readonly heldBy: "computer" | "cursor" | "claude" | "file" | "agent";
  /** The cause in a few words, for the log. */
  readonly logText: string;

  constructor(heldBy: UnsentMessage["heldBy"], reason: string, logText = reason) {
    super(reason);
    this.heldBy = heldBy;
    this.logText = logText;
  }
}
