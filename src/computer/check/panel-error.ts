import { type MessageKey, translate } from "@/lib/language/translate";

/** What went wrong in the computer panel: a text from the backend, or a message key with the problem to put into it. */
export type ComputerPanelError = string | KeyedError;

interface KeyedError {
  readonly key: MessageKey;
  /** What the backend reported; `fallbackKey` stands in for it. Both only for a key with a `{problem}`. */
  readonly problem?: string;
  readonly fallbackKey?: MessageKey;
}

/** Translates on each call, so that a shown error follows the app's language. */
export function panelErrorText(error: ComputerPanelError): string {
  if (typeof error === "string") return error;
  const { key, problem, fallbackKey } = error;
  if (!fallbackKey) return translate(key);
  return translate(key, { problem: problem || translate(fallbackKey) });
}

/** Whether the model cannot use the computer. That says nothing about the computer's files and shells, which work. */
export function isModelError(error: ComputerPanelError): boolean {
  return (
    typeof error === "object" && (error.key === "computer.err.cloudEngine" || error.key === "computer.err.vpsEngine")
  );
}
