import { readStoredText, writeStoredText } from "@/lib/storage/stored";

const EMAIL_GATE_KEY = "vym-email-gate";

/** Whether this browser passed the legacy e-mail step that the welcome flow replaced. */
export function emailGatePassed(): boolean {
  return readStoredText(EMAIL_GATE_KEY) !== undefined;
}

export function setEmailGate(value: string): void {
  writeStoredText(EMAIL_GATE_KEY, value);
}
