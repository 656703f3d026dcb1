import { reasonOf } from "@shared/errors/reason";
import {
  CronError,
  type CronSchedule,
  isKnownTimeZone,
  previewCronRuns,
  validateCronSchedule,
} from "@shared/schedules/cron";
import { localTimeIn } from "@shared/schedules/zone-time";

import { translate } from "@/lib/language/translate";

/** The repeat choices that are stored as a cron expression. */
export type CronChoice = "monthly" | "yearly" | "cron";

/** The values of the fields. Each choice uses some of them. */
export interface CronForm {
  readonly expression: string;
  readonly timeZone: string;
  /** "1" to "31", or "L" for the last day of the month. */
  readonly day: string;
  /** "1" to "12". */
  readonly month: string;
  /** "HH:MM". */
  readonly time: string;
}

export type CronResult =
  | { readonly schedule: CronSchedule; readonly runs: readonly number[]; readonly error: "" }
  | { readonly schedule: null; readonly runs: readonly []; readonly error: string };

export const PREVIEWED_RUNS = 3;

export function isCronChoice(choice: string): choice is CronChoice {
  return choice === "monthly" || choice === "yearly" || choice === "cron";
}

export function cronChoiceOf({ expression }: Pick<CronSchedule, "expression">): CronChoice {
  const simple = parseSimpleCron(expression);
  if (!simple) return "cron";
  return simple.month === "*" ? "monthly" : "yearly";
}

/**
 * Parses a cron expression for one day of the month at one time, in every month ("*") or in a single one. Undefined for
 * others.
 */
export function parseSimpleCron(expression: string): Pick<CronForm, "day" | "month" | "time"> | undefined {
  const [minute = "", hour = "", day = "", month = "", weekday, ...rest] = expression.trim().split(/\s+/);
  const isSimple =
    weekday === "*" &&
    rest.length === 0 &&
    isNumberIn(minute, 0, 59) &&
    isNumberIn(hour, 0, 23) &&
    (day === "L" || isNumberIn(day, 1, 31)) &&
    (month === "*" || isNumberIn(month, 1, 12));
  if (!isSimple) return undefined;
  return { day: day === "L" ? day : String(Number(day)), month, time: `${twoDigits(hour)}:${twoDigits(minute)}` };
}

/** The form for an existing schedule or, without one, for a new one that runs at `at`. */
export function cronEditorState(schedule: CronSchedule | undefined, at: number): CronForm {
  const timeZone = schedule?.timeZone ?? Intl.DateTimeFormat().resolvedOptions().timeZone;
  const simple = schedule && parseSimpleCron(schedule.expression);
  const local = new Date(localTimeIn(isKnownTimeZone(timeZone) ? timeZone : "UTC", at));
  const time = simple?.time ?? `${twoDigits(local.getUTCHours())}:${twoDigits(local.getUTCMinutes())}`;
  const day = simple?.day ?? String(local.getUTCDate());
  return {
    expression: schedule?.expression ?? `${cronTimeFields(time)} ${day} * *`,
    timeZone,
    day,
    month: String(Number(simple?.month) || local.getUTCMonth() + 1),
    time,
  };
}

/**
 * Validates the schedule that the form describes, and lists its next runs. While the form is unchanged, pass the stored
 * schedule as `unchanged`, so that it is saved exactly as it was.
 */
export function scheduleFromEditor(
  choice: CronChoice,
  form: CronForm,
  now: number,
  unchanged?: CronSchedule,
): CronResult {
  try {
    const candidate = unchanged ?? { type: "cron", timeZone: form.timeZone, expression: expressionOf(choice, form) };
    const schedule = validateCronSchedule(candidate, now);
    return { schedule: unchanged ?? schedule, runs: previewCronRuns(schedule, now, PREVIEWED_RUNS), error: "" };
  } catch (error) {
    return { schedule: null, runs: [], error: problemText(error) };
  }
}

function problemText(error: unknown): string {
  if (!(error instanceof CronError)) return reasonOf(error);
  return translate(`schedule.cronError.${error.problem}`, { reason: error.reason });
}

function expressionOf(choice: CronChoice, { expression, day, month, time }: CronForm): string {
  if (choice === "cron") return expression;
  if (!/^\d\d:\d\d$/.test(time)) throw new Error(translate("schedule.timeError"));
  return `${cronTimeFields(time)} ${day} ${choice === "monthly" ? "*" : month} *`;
}

/** The minute and hour fields of a cron expression, for a time such as "09:05". */
function cronTimeFields(time: string): string {
  const [hour, minute] = time.split(":").map(Number);
  return `${minute} ${hour}`;
}

function isNumberIn(field: string, min: number, max: number): boolean {
  return /^\d+$/.test(field) && Number(field) >= min && Number(field) <= max;
}

function twoDigits(value: string | number): string {
  return String(value).padStart(2, "0");
}
