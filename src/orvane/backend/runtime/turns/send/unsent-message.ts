/** Why a message did not get to the agent, in words for the person. */
export class UnsentMessage extends Error {
  /** What held it back: a rule about the named thing, or the agent itself. */
  readonly heldBy: "computer" | "cursor" | "claude" | "file" | "agent";

  constructor(heldBy: UnsentMessage["heldBy"], reason: string) {
    super(reason);
    this.heldBy = heldBy;
  }
}
