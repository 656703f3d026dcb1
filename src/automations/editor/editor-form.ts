import { translate } from "@/lib/language/translate";
import type { Bot } from "@/lib/records/bot";
import type { RoutineAttachment, RunPlace, Schedule } from "@/lib/records/routine";
import { addDays, atTimeOfDay, dateTimeFromInputs, localDateValue, localTimeValue } from "@/lib/schedules/dates";
import { defaultResultsThread } from "@/lib/schedules/results-thread";
import {
  type CronForm,
  type CronResult,
  cronEditorState,
  isCronChoice,
  PREVIEWED_RUNS,
  scheduleFromEditor,
} from "./cron-form";
import type { RoutineEditorSeed } from "./editor-seed";
import { type IntervalForm, intervalErrors, intervalFormOf, intervalScheduleOf } from "./interval-form";
import { isPlainChoice, type RepeatChoice, repeatChoiceOf, scheduleForRepeat } from "./repeat";

export interface EditorForm {
  readonly kind: "routine" | "call";
  readonly title: string;
  readonly instructions: string;
  /** "YYYY-MM-DD"; empty if the user cleared the field. */
  readonly date: string;
  /** "HH:MM" or empty. */
  readonly time: string;
  readonly durationMinutes: number;
  readonly repeat: RepeatChoice;
  readonly cron: CronForm;
  /** While false, an existing cron schedule is saved as it is stored. */
  readonly isCronChanged: boolean;
  readonly weekdays: readonly number[];
  readonly interval: IntervalForm;
  readonly botIds: readonly string[];
  /** Null creates a new thread for each run; undefined keeps the routine's current destination. */
  readonly resultsThreadId: string | null | undefined;
  readonly rememberLastRun: boolean;
  readonly target: "bot" | "room-goal";
  readonly groupId: string;
  readonly runOn: RunPlace;
  readonly attachments: readonly RoutineAttachment[];
}

/** The values that do not change while the editor is open. */
export interface EditorContext {
  readonly seed: RoutineEditorSeed;
  /** The bots from which the user can choose. */
  readonly bots: readonly Bot[];
  /** If set, the routine belongs to this bot, and the user cannot choose another. */
  readonly lockedBotId?: string;
  readonly defaultRunOn?: RunPlace;
  readonly routinesOnly: boolean;
  /** When the editor was opened. The next runs are previewed from then. */
  readonly openedAt: number;
}

export function initialForm({ seed, bots, lockedBotId, defaultRunOn, routinesOnly }: EditorContext): EditorForm {
  const { routine, call } = seed;
  const at = eventTimeOf(seed);
  const schedule = originalSchedule(seed);
  const isGoal = routine?.target === "room-goal";
  const botIds = lockedBotId ? [lockedBotId] : routine ? [routine.botId] : (call?.botIds ?? seed.botIds);
  return {
    kind: routinesOnly ? "routine" : seed.kind,
    title: routine?.name ?? call?.name ?? seed.name ?? "",
    instructions: routine?.prompt ?? call?.description ?? seed.description ?? "",
    date: localDateValue(at),
    // Use the time of the schedule. On the day of a clock change, this occurrence can have a different time.
    time: schedule.type === "daily" ? schedule.time : localTimeValue(at),
    durationMinutes: routine?.durationMinutes ?? call?.durationMinutes ?? seed.durationMinutes,
    repeat: repeatChoiceOf(schedule, at),
    cron: cronEditorState(schedule.type === "cron" ? schedule : undefined, at),
    isCronChanged: false,
    weekdays: schedule.type === "daily" ? schedule.weekdays : [new Date(at).getDay()],
    interval: intervalFormOf(schedule),
    botIds,
    resultsThreadId: initialResultsThread(
      seed,
      bots.find(({ id }) => id === botIds[0]),
    ),
    rememberLastRun: routine?.rememberLastRun === true,
    target: routine?.target ?? "bot",
    groupId: routine?.groupId ?? "",
    runOn: routine?.runOn ?? defaultRunOn ?? "nibb",
    attachments: isGoal ? [] : (routine?.attachments ?? call?.attachments ?? []),
  };
}

/** Returns the form with other bots selected. Results then go to the default thread of the first one. */
export function withBots(form: EditorForm, botIds: readonly string[], bots: readonly Bot[]): EditorForm {
  if (botIds[0] === form.botIds[0]) return { ...form, botIds };
  return { ...form, botIds, resultsThreadId: defaultResultsThread(bots.find(({ id }) => id === botIds[0])) };
}

/** The event's start. NaN while a field is empty. */
export function eventTime({ date, time }: Pick<EditorForm, "date" | "time">, seed: RoutineEditorSeed): number {
  return dateTimeFromInputs(date, time, isExisting(seed) ? eventTimeOf(seed) : undefined);
}

/** Whether the event takes place only once, at a time that has passed. An existing one-time event may keep its time. */
export function isPastEvent(form: EditorForm, seed: RoutineEditorSeed): boolean {
  const at = eventTime(form, seed);
  const original = originalSchedule(seed);
  const isUnchanged = isExisting(seed) && original.type === "once" && original.at === at;
  return form.repeat === "none" && at <= Date.now() && !isUnchanged;
}

export function isExisting({ routine, call }: RoutineEditorSeed): boolean {
  return Boolean(routine ?? call);
}

/** The schedule that the cron fields describe. Undefined if the repeat choice does not use them. */
export function cronResultOf(form: EditorForm, { seed, openedAt }: EditorContext): CronResult | undefined {
  if (!isCronChoice(form.repeat)) return undefined;
  const stored = originalSchedule(seed);
  const unchanged = !form.isCronChanged && stored.type === "cron" ? stored : undefined;
  return scheduleFromEditor(form.repeat, form.cron, openedAt, unchanged);
}

/** Throws an error that can be shown to the user if the fields describe no schedule. */
export function scheduleOf(form: EditorForm, { seed }: EditorContext, cron: CronResult | undefined): Schedule {
  const { repeat } = form;
  if (repeat === "interval") return intervalScheduleOf(form.interval, Date.now(), originalSchedule(seed));
  if (!isPlainChoice(repeat)) {
    if (cron?.schedule) return cron.schedule;
    throw new Error(cron?.error || "Choose a valid schedule.");
  }
  return plainScheduleOf(form, seed);
}

/** The schedule of a call, or of a routine that runs once or on certain weekdays. */
export function plainScheduleOf(form: EditorForm, seed: RoutineEditorSeed) {
  if (!isPlainChoice(form.repeat)) throw new Error("Choose a supported call schedule.");
  const at = eventTime(form, seed);
  if (Number.isNaN(at)) throw new Error(translate("schedule.dateError"));
  return scheduleForRepeat(form.repeat, at, form);
}

/**
 * The next runs of a new repeating routine if they begin before the chosen date. Such a schedule has no first date, so
 * the user must learn that the routine does not wait for the chosen one.
 */
export function runsBeforeChosenDate(form: EditorForm, { seed, openedAt }: EditorContext): readonly number[] {
  const at = eventTime(form, seed);
  if (form.kind !== "routine" || isExisting(seed) || Number.isNaN(at) || !isPlainChoice(form.repeat)) return [];
  const schedule = scheduleForRepeat(form.repeat, at, form);
  if (schedule.type === "once") return [];
  const days = Array.from({ length: 7 * PREVIEWED_RUNS + 1 }, (_, index) => addDays(openedAt, index));
  const runs = days
    .filter((day) => schedule.weekdays.includes(new Date(day).getDay()))
    .map((day) => atTimeOfDay(day, schedule.time))
    .filter((run) => run > openedAt)
    .slice(0, PREVIEWED_RUNS);
  return runs.some((run) => run < at) ? runs : [];
}

/** Whether the fields that every save needs are filled in. The caller must check the participants. */
export function isComplete(form: EditorForm, cron: CronResult | undefined): boolean {
  const { title, instructions, kind, repeat, interval } = form;
  if (!title.trim() || (kind === "routine" && !instructions.trim())) return false;
  if (repeat === "interval" && Object.values(intervalErrors(interval)).some(Boolean)) return false;
  return !cron?.error;
}

function originalSchedule({ routine, call, at }: RoutineEditorSeed): Schedule {
  return routine?.schedule ?? call?.schedule ?? { type: "once", at };
}

/** The start of the event that the editor was opened for. */
export function eventTimeOf(seed: RoutineEditorSeed): number {
  const schedule = originalSchedule(seed);
  switch (schedule.type) {
    case "once":
      return schedule.at;
    case "daily":
      return atTimeOfDay(seed.at, schedule.time);
    case "interval":
      return schedule.anchorAt;
    case "cron":
      return seed.at;
  }
}

function initialResultsThread({ routine, ...seed }: RoutineEditorSeed, bot: Bot | undefined) {
  if (routine) return routine.resultsThreadId;
  return "resultsThreadId" in seed ? seed.resultsThreadId : defaultResultsThread(bot);
}
