import { useSyncExternalStore } from "react";

/** The id of the bot or group with which a hands-free call is on. No control of the app starts one yet. */
let active: string | undefined;
const listeners = new Set<() => void>();

export const activeVoiceCall = (): string | undefined => active;

export function setActiveVoiceCall(id: string | undefined): void {
  active = id;
  for (const changed of [...listeners]) changed();
}

/** Hangs up. Returns false if no such call is on. */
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
