import { readStoredText, writeStoredText } from "@/lib/storage/stored";

const EMAIL_GATE_KEY = "vym-email-gate";

/** Whether this browser passed the step that asked for an e-mail address before there was a welcome. */
export function emailGatePassed(): boolean {
  return readStoredText(EMAIL_GATE_KEY) !== undefined;
}

export function setEmailGate(value: string): void {
  writeStoredText(EMAIL_GATE_KEY, value);
}
