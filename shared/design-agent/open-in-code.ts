/** The design's chat, to be shown in code mode. Where it has none, a new one is made. */
export interface OpenInCodeInput {
  readonly folder: string;
  readonly engine: string | null;
  readonly sessionId: string | null;
  readonly model: string | null;
  readonly thinking: string | null;
  /** The selected board's name. */
  readonly title: string | null;
  /** The first message of a new chat. */
  readonly context: string;
  readonly auto: boolean;
}

/** With `engine` and `sessionId`, a chat was made or brought back, which the design continues from now on. */
export type OpenInCodeResult =
  | { readonly ok: true; readonly engine?: string; readonly sessionId?: string }
  | { readonly ok: false; readonly reason: "not-available" | "invalid-request" | "not-built" };
