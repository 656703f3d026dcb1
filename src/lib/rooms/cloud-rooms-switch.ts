import { Observable, useObservable } from "@/lib/observable/observable";

/** The notice that replaces the composer of a local room while cloud rooms are enabled. */
export const OLDER_ROOM_NOTICE = "This older room is read-only now. Create a Room to keep talking with these bots.";

const cloudRooms = new Observable({ isEnabled: false });

/** Whether the platform's cloud rooms are in use. Local rooms are then read-only. */
export function cloudRoomsEnabled(): boolean {
  return cloudRooms.get().isEnabled;
}

/** Only the code that refreshes the cloud room list should call this. */
export function setCloudRoomsEnabled(isEnabled: boolean): void {
  if (isEnabled !== cloudRoomsEnabled()) cloudRooms.change({ isEnabled });
}

export function useCloudRoomsEnabled(): boolean {
  return useObservable(cloudRooms).isEnabled;
}

/** Cloud rooms are offered if the user already has one, or any project has the feature enabled. */
export function roomsOfferedFor(facts: {
  readonly roomCount: number;
  readonly projectFlags: readonly unknown[];
}): boolean {
  return facts.roomCount > 0 || facts.projectFlags.includes(true);
}
