import { useSyncExternalStore } from "react";

/** Shown where a room of this device would take a message while the platform's rooms are in use. */
export const OLDER_ROOM_NOTICE =
  "This older room lives only on this device and is read-only now. Create a Room to keep talking with these bots.";

let enabled = false;
const listeners = new Set<() => void>();

/** Whether the platform's rooms are in use. This device's own rooms can then only be read. */
export function cloudRoomsEnabled(): boolean {
  return enabled;
}

/** Only the refresh of the cloud rooms' list knows the answer. */
export function setCloudRoomsEnabled(nowEnabled: boolean): void {
  if (enabled === nowEnabled) return;
  enabled = nowEnabled;
  for (const changed of listeners) changed();
}

export function useCloudRoomsEnabled(): boolean {
  return useSyncExternalStore(watch, cloudRoomsEnabled);
}

/** Cloud rooms are offered to whoever has one already, and wherever a project has the feature. */
export function roomsOfferedFor(facts: {
  readonly roomCount: number;
  readonly projectFlags: readonly unknown[];
}): boolean {
  return facts.roomCount > 0 || facts.projectFlags.includes(true);
}

function watch(changed: () => void): () => void {
  listeners.add(changed);
  return () => listeners.delete(changed);
}
