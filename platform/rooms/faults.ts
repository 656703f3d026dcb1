import { z } from "zod";

/** Faults that a test can switch on, and settings that only tests can change, because no screen does. */
const roomFaults = z.object({
  /** Makes all requests fail as if the platform had no rooms. */
  roomsUnavailable: z.boolean().catch(false),
  canWriteInRooms: z.boolean().catch(true),
  /** The notification level of users and sessions, by id: "none" or "mentions". */
  roomNotify: z.record(z.string(), z.string()).catch({}),
});

export type RoomFaults = z.infer<typeof roomFaults>;

export function readRoomFaults(inForce: unknown): RoomFaults {
  return roomFaults.parse(inForce);
}
