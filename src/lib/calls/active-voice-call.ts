import { Observable, useObservable } from "@/lib/observable/observable";

/**
 * The id of the bot or group in the current hands-free call. The app has no button for such calls; only the component
 * gallery starts them.
 */
const call = new Observable<{ readonly id: string | undefined }>({ id: undefined });

export const activeVoiceCall = (): string | undefined => call.get().id;

export function setActiveVoiceCall(id: string | undefined): void {
  call.change({ id });
}

/** Ends the hands-free call with this bot or group. Returns false if there is none. */
export function endVoiceCall(id: string): boolean {
  if (activeVoiceCall() !== id) return false;
  setActiveVoiceCall(undefined);
  return true;
}

export function useActiveVoiceCall(): string | undefined {
  return useObservable(call).id;
}
