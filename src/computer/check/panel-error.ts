import { type MessageKey, translate } from "@/lib/language/translate";

/** An error of the computer panel: a text from the backend, or a message key with the problem to insert. */
export type ComputerPanelError = string | KeyedError;

interface KeyedError {
  readonly key: MessageKey;
  /**
   * The backend's error text for the `{problem}` placeholder of the message. If there is none, the text of
   * `fallbackKey` is used. Messages without the placeholder have neither.
   */
  readonly problem?: string;
  readonly fallbackKey?: MessageKey;
}

/** Returns the error's text. Call it on each render, so that the text follows the app's language. */
export function panelErrorText(error: ComputerPanelError): string {
  if (typeof error === "string") return error;
  const { key, problem, fallbackKey } = error;
  if (!fallbackKey) return translate(key);
  return translate(key, { problem: problem || translate(fallbackKey) });
}

/**
 * Whether the error is only that the model cannot use the computer. The computer's files and shells still work then.
 */
export function isModelError(error: ComputerPanelError): boolean {
  return (
    typeof error === "object" && (error.key === "computer.err.cloudEngine" || error.key === "computer.err.vpsEngine")
  );
}
