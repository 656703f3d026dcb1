/** "unreadable" sound is the caller's fault; with "unavailable", this machine lacks a program. */
export class SpeechError extends Error {
  readonly kind: "unreadable" | "unavailable";

  constructor(kind: SpeechError["kind"], message: string) {
    super(message);
    this.kind = kind;
  }
}
