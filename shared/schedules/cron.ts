import { Cron } from "croner";
import { reasonOf } from "../errors/reason";
import { isRecord } from "../values/is-record";
import { normalizeCronExpression } from "./cron-expression";
import { instantOf, localTimeIn } from "./zone-time";

/**
 * A cron schedule, as displayed by the page and run by the platform. If a clock change skips a run's time, the run
 * takes place right after the change; if the time occurs twice, it runs once. All timestamps are in milliseconds.
 */
export interface CronSchedule {
  readonly type: "cron";
  /** The expression with five fields: minute, hour, day of the month, month and weekday. */
  readonly expression: string;
  /** The IANA name of the time zone. */
  readonly timeZone: string;
}

/** Computes the local times that match an expression. These have no time zone: see `zone-time.ts`. */
type CronPattern = Pick<Cron, "nextRun">;

export interface ParsedCron {
  readonly schedule: CronSchedule;
  readonly pattern: CronPattern;
}

/** What is wrong with a schedule that the user entered. */
export type CronProblem = "expression" | "fields" | "noRuns" | "timeZone" | "unknownTimeZone";

/** An error in the user's input. Its message is English; the page translates the problem. */
export class CronError extends Error {
  readonly problem: CronProblem;
  /** The part of the message that depends on the expression. */
  readonly reason: string;

  constructor(problem: CronProblem, message: string, reason = "") {
    super(message + reason);
    this.problem = problem;
    this.reason = reason;
  }
}

const CRON_MAX_LENGTH = 256;
const CRON_PREVIEW_MAX_RUNS = 1000;
const ZONE_MAX_LENGTH = 128;
/**
 * The maximum number of run times that one listing may drop because a clock change repeats or skips them: one for every
 * minute of a day.
 */
const MAX_DROPPED_RUNS = 1440;

const SCHEDULE_KEYS = ["type", "expression", "timeZone"];
const ZONE_NAME = /^(UTC|[A-Za-z][A-Za-z0-9_+-]*(\/[A-Za-z0-9_+-]+)+)$/;

/** Parses a schedule. Throws an error whose message can be shown to the user. */
export function parseCronSchedule(value: unknown): ParsedCron {
  if (!isRecord(value) || value.type !== "cron" || typeof value.expression !== "string") {
    throw new Error("Choose a valid cron schedule");
  }
  if (Object.keys(value).some((key) => !SCHEDULE_KEYS.includes(key))) {
    throw new Error(
      "Cron schedules accept only type, expression and timeZone; start/end dates and other restrictions are not supported",
    );
  }
  const expression = normalizeCronExpression(value.expression);
  if (expression.length > CRON_MAX_LENGTH || expression.split(" ").length !== 5 || expression.includes("@")) {
    throw new CronError(
      "fields",
      "Cron must have five fields: minute hour day-of-month month weekday (no seconds, year, or macros)",
    );
  }
  const timeZone = typeof value.timeZone === "string" ? value.timeZone.trim() : "";
  if (timeZone.length > ZONE_MAX_LENGTH || !ZONE_NAME.test(timeZone)) {
    throw new CronError("timeZone", "Choose an IANA timezone such as America/New_York, Asia/Kolkata, or UTC");
  }
  if (!isKnownTimeZone(timeZone)) {
    throw new CronError(
      "unknownTimeZone",
      "Choose a valid IANA timezone such as America/New_York, Asia/Kolkata, or UTC",
    );
  }
  return { schedule: { type: "cron", expression, timeZone }, pattern: parsePattern(expression) };
}

/** Parses a schedule and also rejects one that never runs again, such as one for 30 February. */
export function validateCronSchedule(value: unknown, now = Date.now()): CronSchedule {
  const parsed = parseCronSchedule(value);
  if (cronRunsAfter(parsed, now, 1).length === 0) {
    throw new CronError("noRuns", "This cron expression has no future runs. Choose dates that exist.");
  }
  return parsed.schedule;
}

export function previewCronRuns(value: unknown, after: number, count: number): readonly number[] {
  if (!Number.isInteger(count) || count < 1 || count > CRON_PREVIEW_MAX_RUNS) {
    throw new Error("Choose between 1 and 1000 cron preview runs");
  }
  return cronRunsAfter(parseCronSchedule(value), after, count);
}

/** Returns the next run times in ascending order and without duplicates; fewer than `count` if the schedule ends. */
export function cronRunsAfter({ schedule, pattern }: ParsedCron, after: number, count: number): readonly number[] {
  if (!Number.isFinite(after)) throw new Error("Choose a valid cron preview date");
  const runs: number[] = [];
  let latest = after;
  let localTime: Date | null = new Date(localTimeIn(schedule.timeZone, after));
  for (let asked = 0; asked < count + MAX_DROPPED_RUNS && runs.length < count; asked++) {
    localTime = pattern.nextRun(localTime);
    if (!localTime) break;
    const run = instantOf(schedule.timeZone, localTime.getTime());
    if (run <= latest) continue;
    runs.push(run);
    latest = run;
  }
  return runs;
}

export function isKnownTimeZone(timeZone: string): boolean {
  try {
    localTimeIn(timeZone, 0);
    return true;
  } catch {
    return false;
  }
}

function parsePattern(expression: string): CronPattern {
  try {
    return new Cron(expression, { mode: "5-part", timezone: "UTC", paused: true });
  } catch (error) {
    throw new CronError("expression", "Invalid cron expression: ", reasonOf(error));
  }
}
