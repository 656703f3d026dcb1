import { z } from "zod";
import { readStored, writeStored } from "@/lib/storage/stored";

const QUIET_HOURS_KEY = "orvanebot.quiet-hours.v1";

/** The period in which notifications are suppressed. Times are "HH:MM"; a start later than the end spans midnight. */
export interface QuietHours {
  readonly enabled: boolean;
  readonly start: string;
  readonly end: string;
}

const DEFAULT_QUIET_HOURS: QuietHours = { enabled: false, start: "22:00", end: "08:00" };

const timeOfDay = z.iso.time({ precision: -1 });

const quietHours = z.object({
  enabled: z.boolean().default(DEFAULT_QUIET_HOURS.enabled),
  start: timeOfDay.catch(DEFAULT_QUIET_HOURS.start),
  end: timeOfDay.catch(DEFAULT_QUIET_HOURS.end),
});

export function readQuietHours(): QuietHours {
  return readStored<QuietHours>(QUIET_HOURS_KEY, quietHours, DEFAULT_QUIET_HOURS);
}

export function saveQuietHours(hours: QuietHours): void {
  writeStored(QUIET_HOURS_KEY, hours);
}

/**
 * Whether a time is within the quiet hours. The start is inclusive and the end exclusive; equal times mean no quiet
 * hours.
 */
export function inQuietHours(hours: QuietHours, time: number | Date = Date.now()): boolean {
  if (!hours.enabled) return false;
  const date = new Date(time);
  const now = date.getHours() * 60 + date.getMinutes();
  const start = minutesOf(hours.start);
  const end = minutesOf(hours.end);
  return start <= end ? start <= now && now < end : start <= now || now < end;
}

function minutesOf(time: string): number {
  const [hours, minutes] = time.split(":").map((part) => Number.parseInt(part, 10) || 0);
  return (hours ?? 0) * 60 + (minutes ?? 0);
}
