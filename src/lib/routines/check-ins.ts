import type { DailySchedule, Routine } from "@/lib/records/routine";
import { ALL_WEEKDAYS } from "@/lib/schedules/weekdays";

/**
 * The title prefix that identifies check-ins: routines that make a bot look after one of its standing responsibilities.
 * The rest of the title is derived from the responsibility.
 */
const CHECK_IN_PREFIX = "Check-in: ";
const MAX_TITLE_LENGTH = 60;

/** Where a check-in reports what needs the user's attention, in addition to the app. */
export type CheckInChannel = "app" | "text" | "slack";

const CHANNEL_REQUESTS: Readonly<Record<CheckInChannel, string>> = {
  app: "",
  text: "Only when something needs the person, also text them the report through your Inkbox channel (iMessage or SMS).",
  slack:
    "Only when something needs the person, also send them the report as a Slack direct message through your Slack channel.",
};

export function checkInTitle(responsibility: string): string {
  const text = responsibility.replace(/\s+/g, " ").trim();
  const short = text.length > MAX_TITLE_LENGTH ? `${text.slice(0, MAX_TITLE_LENGTH - 3)}…` : text;
  return CHECK_IN_PREFIX + short;
}

/**
 * Whether a routine is the check-in for a responsibility. Long ones can have the same title, but not the same prompt.
 */
export function isCheckInFor({ name, prompt }: Pick<Routine, "name" | "prompt">, responsibility: string): boolean {
  const title = checkInTitle(responsibility);
  return name === title && (!title.endsWith("…") || prompt.includes(responsibility.trim()));
}

export function isCheckInTitle(title: string): boolean {
  return title.startsWith(CHECK_IN_PREFIX);
}

export function checkInPrompt(responsibility: string, channel: CheckInChannel = "app"): string {
  const sentences = [
    `Check-in on one of your standing responsibilities: "${responsibility.trim()}".`,
    "Look at what has changed since your last check-in and do what is needed.",
    "Then report in two or three short lines. If nothing needs the person, say so in one line.",
    CHANNEL_REQUESTS[channel],
  ];
  return sentences.filter(Boolean).join(" ");
}

export function defaultCheckInSchedule(kind: "daily" | "weekly"): DailySchedule {
  return { type: "daily", time: "09:00", weekdays: kind === "daily" ? ALL_WEEKDAYS : [1] };
}
