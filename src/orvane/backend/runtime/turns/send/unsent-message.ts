/** Thrown when a message is not delivered to the agent. The error message is shown to the user. */
export class UnsentMessage extends Error {
  /** What blocked the message: one of the pre-send checks, or "agent" if the runtime rejected it. */
  readonly blockedBy: "computer" | "cursor" | "claude" | "file" | "agent";
  /** The cause in a few words, for the log. */
  readonly logText: string;

  constructor(blockedBy: UnsentMessage["blockedBy"], reason: string, logText = reason) {
    super(reason);
    this.blockedBy = blockedBy;
    this.logText = logText;
  }
}
