/**
 * An error of the speech programs. "unreadable" means that the caller's audio is invalid, "unavailable" that a program
 * is missing on this machine.
 */
export class SpeechError extends Error {
  readonly kind: "unreadable" | "unavailable";

  constructor(kind: SpeechError["kind"], message: string) {
    super(message);
    this.kind = kind;
  }
}
