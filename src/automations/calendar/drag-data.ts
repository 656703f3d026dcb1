import { z } from "zod";
import type { CalendarItem } from "./calendar-item";

/** The drag data type for the id of a bot that is dragged onto the calendar. */
export const BOT_DRAG_TYPE = "application/x-opennibb-bot";

/** The drag data type for a calendar event: a `DraggedEvent` as JSON. */
export const CALENDAR_EVENT_DRAG_TYPE = "application/x-opennibb-calendar-event";

const DraggedEventSchema = z.object({
  kind: z.enum(["routine", "call"]),
  /** The routine's or call's id. */
  id: z.string(),
  /** The start of the dragged occurrence. */
  at: z.number(),
});

export type DraggedEvent = Readonly<z.infer<typeof DraggedEventSchema>>;

/** Parses the data of a dropped calendar event. Null for data that another program dragged in. */
export function readDraggedEvent(data: string): DraggedEvent | null {
  try {
    return DraggedEventSchema.parse(JSON.parse(data));
  } catch {
    return null;
  }
}

/**
 * Returns the drag data of a block; null if it cannot be moved. Only calls and the upcoming occurrences of one-time and
 * daily routines can be moved: an interval has no fixed time of day, and a cron schedule is edited as a whole.
 */
export function draggedEventOf(item: CalendarItem): DraggedEvent | null {
  if (item.kind === "call") return { kind: "call", id: item.call.id, at: item.at };
  const { routine, run, at } = item;
  const isMovable = routine && !run && (routine.schedule.type === "once" || routine.schedule.type === "daily");
  return isMovable ? { kind: "routine", id: routine.id, at } : null;
}
