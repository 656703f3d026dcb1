/** A request to show the design's chat in code mode. If the design has no chat, a new one is created. */
export interface OpenInCodeInput {
  readonly folder: string;
  readonly engine: string | null;
  readonly sessionId: string | null;
  readonly model: string | null;
  readonly thinking: string | null;
  /** The selected board's name; null if none is selected. */
  readonly title: string | null;
  /** The first message, in case a new chat is created. */
  readonly context: string;
  readonly auto: boolean;
}

/** `engine` and `sessionId` are set if a chat was created or restored. The design then continues that chat. */
export type OpenInCodeResult =
  | { readonly ok: true; readonly engine?: string; readonly sessionId?: string }
  | { readonly ok: false; readonly reason: "not-available" | "invalid-request" | "not-built" };
