import type { Bot } from "@/lib/records/bot";
import type { Group } from "@/lib/records/group";
import type { RunStatus } from "@/lib/records/routine";
import { runStatusLabel } from "@/lib/routines/run-status";
import { intervalLabel } from "@/lib/schedules/describe";
import { countOf } from "@/lib/text/count-of";
import { mascotGradient } from "@/mascot/colors";
import type { MascotState } from "@/mascot/states";
import type { CalendarItem, RoutineItem } from "./calendar-item";

export const CALL_COLOR = "#6d7cff";
const UNKNOWN_BOT_COLOR = "#666";

const RUN_MOODS: Readonly<Record<RunStatus, MascotState>> = {
  queued: "drowsy",
  running: "working",
  waiting: "curious",
  completed: "proud",
  failed: "sad",
  missed: "sad",
  cancelled: "sleeping",
};

export function eventTitle(item: CalendarItem): string {
  if (item.kind === "call") return item.call.name;
  return item.run?.routineName || item.routine?.name || "Routine";
}

/** The id of the bot that runs the item's routine. Undefined for a call. */
export function eventBotId(item: CalendarItem): string | undefined {
  return item.kind === "call" ? undefined : (item.routine?.botId ?? item.run?.botId);
}

export function eventColor(item: CalendarItem, bot: Bot | undefined): string {
  if (item.kind === "call") return CALL_COLOR;
  return bot ? mascotGradient(bot.color)[1] : UNKNOWN_BOT_COLOR;
}

export function runMascotMood(status: RunStatus | undefined): MascotState {
  return status ? RUN_MOODS[status] : "idle";
}

/**
 * The text after the start time in a block: the interval, the number of guests, the group, the run's status or the
 * bot's name.
 */
export function eventDetail(item: CalendarItem, bots: readonly Bot[], groups: readonly Group[]): string {
  if (item.kind === "call") return countOf(bots.filter(({ id }) => item.call.botIds.includes(id)).length, "bot");
  const { routine, run } = item;
  if (routine?.schedule.type === "interval") return intervalLabel(routine.schedule.everyMinutes);
  const group = goalGroup(item, groups);
  if (group) return [`Team goal · ${group.name}`, run && runStatusLabel(run)].filter(Boolean).join(" · ");
  if (run) return runStatusLabel(run);
  return bots.find(({ id }) => id === routine?.botId)?.name ?? "";
}

/** The group whose goal the item belongs to, if any. The id is missing if the group was deleted. */
export function goalGroup(
  { routine, run }: RoutineItem,
  groups: readonly Group[],
): { readonly id?: string; readonly name: string } | undefined {
  const work = run ?? routine;
  if (work?.target !== "room-goal") return undefined;
  return groups.find(({ id }) => id === work.groupId) ?? { name: "Group" };
}
