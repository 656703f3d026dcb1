import type { CalendarItem } from "./calendar-item";

export interface EventColumn {
  /** Counted from the left, starting at 0. */
  readonly column: number;
  /** The number of columns that the overlapping events share. */
  readonly columns: number;
}

/** Shorter events are laid out as if they lasted this long, because their blocks have a minimum height. */
const MIN_LAYOUT_MINUTES = 15;

type LaidOutEvent = Pick<CalendarItem, "id" | "at" | "durationMinutes">;

/** Places the overlapping events of one day side by side. Returns each event's column by its id. */
export function layoutOverlappingEvents(events: readonly LaidOutEvent[]): ReadonlyMap<string, EventColumn> {
  const ordered = events
    .map((event) => ({ ...event, end: endTimeOf(event) }))
    .toSorted((one, other) => one.at - other.at || one.end - other.end || (one.id < other.id ? -1 : 1));
  const layout = new Map<string, EventColumn>();
  /** The events that overlap, directly or through others, with their columns. */
  let cluster: { readonly id: string; readonly column: number }[] = [];
  let columnEnds: number[] = [];

  function closeCluster() {
    for (const { id, column } of cluster) layout.set(id, { column, columns: columnEnds.length });
    cluster = [];
    columnEnds = [];
  }

  for (const { id, at, end } of ordered) {
    if (columnEnds.every((columnEnd) => columnEnd <= at)) closeCluster();
    const free = columnEnds.findIndex((columnEnd) => columnEnd <= at);
    const column = free < 0 ? columnEnds.length : free;
    columnEnds[column] = end;
    cluster.push({ id, column });
  }
  closeCluster();
  return layout;
}

function endTimeOf({ at, durationMinutes }: LaidOutEvent): number {
  return at + Math.max(MIN_LAYOUT_MINUTES, durationMinutes) * 60_000;
}
