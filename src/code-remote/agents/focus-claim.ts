import { readStoredText, writeStoredText } from "@/lib/storage/stored";

const TAKEN_KEY = "orvane.ide.focus-taken";

let lastTaken: string | undefined;

/**
 * Returns whether the phone should follow the computer's request to open a chat. False for the request that the phone
 * followed last.
 */
export function claimIdeFocus(token: string): boolean {
  lastTaken ??= readStoredText(TAKEN_KEY);
  if (token === lastTaken) return false;
  lastTaken = token;
  writeStoredText(TAKEN_KEY, token);
  return true;
}
