import { readStoredText, writeStoredText } from "@/lib/storage/stored";

const TAKEN_KEY = "orvane.ide.focus-taken";

let lastTaken: string | undefined;

/** Returns false if this wish of the computer to open a chat was the last one that the phone followed. */
export function claimIdeFocus(token: string): boolean {
  lastTaken ??= readStoredText(TAKEN_KEY);
  if (token === lastTaken) return false;
  lastTaken = token;
  writeStoredText(TAKEN_KEY, token);
  return true;
}
