import { z } from "zod";
import { readStored, removeStored, writeStored } from "@/lib/storage/stored";

const KEY = "orvane.live.playerUnavailable.v2";
const PLAYER_UNAVAILABLE_WINDOW_MS = 2 * 60 * 60_000;
const PLAYER_UNAVAILABLE_LIMIT = 2;

/** The player's recent failures. `at` is the time of the last one, in milliseconds since the epoch. */
const failures = z.object({ count: z.number(), at: z.number() });

/** Whether the player has failed so often lately that calls should not wait for it. */
export function playerUnavailable(): boolean {
  return recentFailures() >= PLAYER_UNAVAILABLE_LIMIT;
}

export function notePlayerResult(result: "loaded" | "failed"): void {
  if (result === "loaded") removeStored(KEY);
  else writeStored(KEY, { count: recentFailures() + 1, at: Date.now() });
}

function recentFailures(): number {
  const { count, at } = readStored(KEY, failures, { count: 0, at: 0 });
  return Date.now() - at < PLAYER_UNAVAILABLE_WINDOW_MS ? Math.max(0, count) : 0;
}
