/** Why a sealed file can't be used. "wrong-key": it was sealed under another pairing code. */
export type IdeRemoteFailureReason = "malformed" | "wrong-key" | "unauthenticated";

export class IdeRemoteError extends Error {
  override readonly name = "IdeRemoteError";
  readonly reason: IdeRemoteFailureReason;

  constructor(message: string, reason: IdeRemoteFailureReason) {
    super(message);
    this.reason = reason;
  }
}
