import { readStored, writeStored } from "@/lib/storage/stored";

const DISMISSED_ERRORS_KEY = "orvanebot.dismissed-errors.v1";
const MAX_STORED = 500;

/** The message ids of the errors that the user has dismissed, oldest first. */
export function readDismissedErrors(): readonly string[] {
  return readStored(DISMISSED_ERRORS_KEY, textsOf, []);
}

export function dismissError(messageId: string): void {
  const others = readDismissedErrors().filter((id) => id !== messageId);
  writeStored(DISMISSED_ERRORS_KEY, [...others, messageId].slice(-MAX_STORED));
}

function textsOf(value: unknown): readonly string[] | undefined {
  return Array.isArray(value) ? value.filter((entry) => typeof entry === "string") : undefined;
}
