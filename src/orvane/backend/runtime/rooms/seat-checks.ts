import { z } from "zod";
import { readStored, writeStored } from "@/lib/storage/stored";

const SEAT_CHECKS_KEY = "orvane.cloudRooms.seatChecks";
const SEAT_CHECK_MAX_AGE_MS = 7 * 24 * 60 * 60_000;

const seatCheckSchema = z.object({
  projectId: z.string(),
  roomId: z.string(),
  botId: z.string(),
  sessionId: z.string(),
  at: z.number(),
  /** Whether the seat must be removed. */
  leaving: z.boolean().optional(),
  /** The time of the first failed attempt to remove the seat. */
  triedAt: z.number().optional(),
});

/** A seat that this device has created and must check again, because another device may have created one too. */
export type SeatCheck = Readonly<z.infer<typeof seatCheckSchema>>;

/** The checks in memory, used if storage is unavailable. */
let unsaved: readonly SeatCheck[] | undefined;

export function readSeatChecks(): readonly SeatCheck[] {
  const checks = unsaved ?? readStored<readonly SeatCheck[]>(SEAT_CHECKS_KEY, z.array(seatCheckSchema), []);
  return checks.filter(({ at, triedAt = at }) => Date.now() - triedAt < SEAT_CHECK_MAX_AGE_MS);
}

export function rememberSeatCheck(check: SeatCheck): void {
  saveSeatChecks([...readSeatChecks().filter(({ sessionId }) => sessionId !== check.sessionId), check]);
}

export function forgetSeatCheck(sessionId: string): void {
  saveSeatChecks(readSeatChecks().filter((check) => check.sessionId !== sessionId));
}

function saveSeatChecks(checks: readonly SeatCheck[]): void {
  unsaved = writeStored(SEAT_CHECKS_KEY, checks) ? undefined : checks;
}
