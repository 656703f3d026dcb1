/** The reason why a sealed file cannot be read. "wrong-key" means that it was sealed under another pairing code. */
export type IdeRemoteFailureReason = "malformed" | "wrong-key" | "unauthenticated";

export class IdeRemoteError extends Error {
  override readonly name = "IdeRemoteError";
  readonly reason: IdeRemoteFailureReason;

  constructor(message: string, reason: IdeRemoteFailureReason) {
    super(message);
    this.reason = reason;
  }
}
