import { useSyncExternalStore } from "react";

/** The notice that replaces the composer of a local room while cloud rooms are enabled. */
export const OLDER_ROOM_NOTICE =
  "This older room lives only on this device and is read-only now. Create a Room to keep talking with these bots.";

let enabled = false;
const listeners = new Set<() => void>();

/** Whether the platform's cloud rooms are in use. Local rooms are then read-only. */
export function cloudRoomsEnabled(): boolean {
  return enabled;
}

/** Only the code that refreshes the cloud room list should call this. */
export function setCloudRoomsEnabled(nowEnabled: boolean): void {
  if (enabled === nowEnabled) return;
  enabled = nowEnabled;
  for (const changed of listeners) changed();
}

export function useCloudRoomsEnabled(): boolean {
  return useSyncExternalStore(subscribeToCloudRooms, cloudRoomsEnabled);
}

/** Cloud rooms are offered if the user already has one, or any project has the feature enabled. */
export function roomsOfferedFor(facts: {
  readonly roomCount: number;
  readonly projectFlags: readonly unknown[];
}): boolean {
  return facts.roomCount > 0 || facts.projectFlags.includes(true);
}

function subscribeToCloudRooms(changed: () => void): () => void {
  listeners.add(changed);
  return () => listeners.delete(changed);
}
