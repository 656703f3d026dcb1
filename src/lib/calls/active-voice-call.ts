import { useSyncExternalStore } from "react";

/**
 * The id of the bot or group that the user is in a hands-free call with. No control of the app starts such a call yet.
 */
let active: string | undefined;
const listeners = new Set<() => void>();

export const activeVoiceCall = (): string | undefined => active;

export function setActiveVoiceCall(id: string | undefined): void {
  active = id;
  for (const changed of [...listeners]) changed();
}

/** Ends the hands-free call with this bot or group. Returns false if there is none. */
export function endVoiceCall(id: string): boolean {
  if (active !== id) return false;
  setActiveVoiceCall(undefined);
  return true;
}

export function useActiveVoiceCall(): string | undefined {
  return useSyncExternalStore(subscribe, activeVoiceCall);
}

function subscribe(changed: () => void): () => void {
  listeners.add(changed);
  return () => listeners.delete(changed);
}
