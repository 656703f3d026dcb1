import { type RefObject, useEffect, useEffectEvent, useLayoutEffect, useMemo, useRef, useState } from "react";
import { currentLanguage, translate } from "@/lib/language/translate";
import type { Bot } from "@/lib/records/bot";
import type { Group } from "@/lib/records/group";
import type { Routine } from "@/lib/records/routine";
import { addDays, startOfDay } from "@/lib/schedules/dates";
import { gmtOffsetLabel } from "@/lib/schedules/describe";
import { dateFormat } from "@/lib/time/date-format";
import { classNames } from "@/ui/class-names";
import type { CalendarItem } from "./calendar-item";
import { DayColumn } from "./day-column";
import type { DraggedEvent } from "./drag-data";
import { CalendarEventCard } from "./event-card";
import { CALENDAR_HOUR_PX, type DayCount, isToday, MIN_COLUMN_PX, offsetInDay } from "./geometry";
import type { NewSlot } from "./new-slot";
import { layoutOverlappingEvents } from "./overlap-layout";
import { SlotCursor } from "./slot-cursor";

const GUTTER_PX = 64;
const HOURS = Array.from({ length: 24 }, (_, hour) => hour);
const MORNING_HOUR = 7;

/** A line for each hour and a fainter one for each half hour. */
const GRID_LINES = {
  backgroundImage: `linear-gradient(var(--color-hairline) 1px, transparent 1px), linear-gradient(color-mix(in oklab, var(--color-hairline) 45%, transparent) 1px, transparent 1px)`,
  backgroundSize: `100% ${CALENDAR_HOUR_PX}px`,
  backgroundPosition: `0 0, 0 ${CALENDAR_HOUR_PX / 2}px`,
};

export interface CalendarGridProps {
  /** Midnight of the first shown day. */
  readonly anchor: number;
  readonly days: DayCount;
  /** The items of the visible days, sorted by time. */
  readonly items: readonly CalendarItem[];
  readonly bots: readonly Bot[];
  readonly groups: readonly Group[];
  /** The bot to schedule in the next slot that the user clicks or picks by keyboard. */
  readonly placedBot?: Bot;
  /** The routine that the user has just created. The grid scrolls to it. */
  readonly newRoutine?: Routine;
  readonly onPlacingEnd: () => void;
  readonly onOpen: (item: CalendarItem) => void;
  readonly onCreate: (slot: NewSlot) => void;
  readonly onMove: (event: DraggedEvent, at: number) => void;
  readonly onResize: (item: CalendarItem, minutes: number) => Promise<void>;
}

/** A time grid of one, three or seven days. */
export function CalendarGrid({
  anchor,
  days,
  items,
  placedBot,
  newRoutine,
  onPlacingEnd,
  onCreate,
  onMove,
  ...cardProps
}: CalendarGridProps) {
  const scroller = useRef<HTMLElement>(null);
  const shownDays = HOURS.slice(0, days).map((index) => addDays(anchor, index));
  const itemsByDay = useMemo(() => groupByDay(items), [items]);

  // Scroll to the current time or, if today is not shown, to the morning. Keep the position when the user pages through
  // the dates.
  // biome-ignore lint/correctness/useExhaustiveDependencies: `anchor` must not scroll
  useLayoutEffect(() => {
    const today = shownDays.findIndex((day) => isToday(day));
    const hour = today < 0 ? MORNING_HOUR : Math.max(new Date().getHours() - 2, 0);
    scroller.current?.scrollTo({ top: hour * CALENDAR_HOUR_PX, left: today * MIN_COLUMN_PX[days] });
  }, [days]);

  /** The value at mount. The grid only scrolls to routines that are created while it is mounted. */
  const [earlierRoutine] = useState(newRoutine);
  const showRoutine = useEffectEvent(({ id }: Routine) => {
    const element = scroller.current;
    const item = items.find((candidate) => candidate.kind === "routine" && candidate.routine?.id === id);
    if (!element || !item) return;
    const top = offsetInDay(item.at);
    const { scrollTop, clientHeight } = element;
    const isVisible = top >= scrollTop && top + 2 * CALENDAR_HOUR_PX <= scrollTop + clientHeight;
    if (!isVisible) element.scrollTo({ top: top - CALENDAR_HOUR_PX });
  });
  useEffect(() => {
    if (newRoutine && newRoutine !== earlierRoutine) showRoutine(newRoutine);
  }, [newRoutine, earlierRoutine]);

  const createAtSlot = (slot: NewSlot) => {
    const botIds = placedBot && slot.botIds.length === 0 ? [placedBot.id] : slot.botIds;
    onCreate({ ...slot, botIds });
  };

  const columnWidth = useColumnWidth(scroller, days);

  const columns = {
    gridTemplateColumns: `${GUTTER_PX}px repeat(${days}, minmax(0, 1fr))`,
    minWidth: GUTTER_PX + days * MIN_COLUMN_PX[days],
  };
  return (
    <section
      ref={scroller}
      aria-label={translate("routines.calendar")}
      className="relative min-h-0 min-w-0 flex-1 overflow-auto overscroll-contain"
    >
      <div className="sticky top-0 z-30 grid border-b bg-app" style={columns}>
        <div className="sticky left-0 grid items-end justify-end bg-app pr-2 pb-1.5 font-mono text-2xs text-ink-secondary">
          {gmtOffsetLabel(-new Date(anchor).getTimezoneOffset())}
        </div>
        {shownDays.map((day) => (
          <DayHeading key={day} day={day} />
        ))}
      </div>
      <div className="relative grid" style={{ ...columns, height: 24 * CALENDAR_HOUR_PX }}>
        <HourLabels />
        {shownDays.map((day) => (
          <DayColumn key={day} day={day} onCreate={createAtSlot} onMove={onMove}>
            <DayEvents
              items={itemsByDay.get(day)}
              range={{ from: anchor, to: addDays(anchor, days) }}
              compact={days === 7}
              columnWidth={columnWidth}
              onMove={onMove}
              {...cardProps}
            />
          </DayColumn>
        ))}
        <div className="pointer-events-none absolute inset-y-0 right-0" style={{ left: GUTTER_PX }}>
          <SlotCursor
            key={anchor}
            anchor={anchor}
            days={days}
            placedBot={placedBot}
            onCreate={createAtSlot}
            onLeave={onPlacingEnd}
          />
        </div>
      </div>
    </section>
  );
}

/** The width of a day's column, in pixels. */
function useColumnWidth(scroller: RefObject<HTMLElement | null>, days: DayCount): number {
  const [gridWidth, setGridWidth] = useState(0);
  useLayoutEffect(() => {
    const element = scroller.current;
    if (!element) return undefined;
    const measureWidth = () => setGridWidth(element.clientWidth);
    measureWidth();
    const resized = new ResizeObserver(measureWidth);
    resized.observe(element);
    return () => resized.disconnect();
  }, [scroller]);
  return Math.max(MIN_COLUMN_PX[days], (gridWidth - GUTTER_PX) / days);
}

function groupByDay(items: readonly CalendarItem[]): ReadonlyMap<number, readonly CalendarItem[]> {
  const days = new Map<number, CalendarItem[]>();
  for (const item of items) {
    const day = startOfDay(item.at);
    const known = days.get(day);
    if (known) known.push(item);
    else days.set(day, [item]);
  }
  return days;
}

function DayHeading({ day }: { readonly day: number }) {
  const date = new Date(day);
  const isCurrent = isToday(day);
  return (
    <div
      aria-current={isCurrent ? "date" : undefined}
      className={classNames(
        "flex h-13 flex-col items-center justify-center gap-0.5 border-l text-xs",
        isCurrent ? "font-medium text-accent-text" : "text-ink-secondary",
      )}
    >
      {dateFormat(currentLanguage(), "weekday").format(date)}
      <span
        className={classNames(
          "grid size-6.5 place-items-center rounded-full font-medium text-lg leading-none",
          isCurrent ? "bg-accent text-accent-ink" : "text-ink",
        )}
      >
        {date.getDate()}
      </span>
    </div>
  );
}

/**
 * The labels of the hours 1 to 23, centred on their grid lines. They stay at the left edge while the grid scrolls
 * sideways.
 */
function HourLabels() {
  const format = new Intl.DateTimeFormat(currentLanguage(), { hour: "numeric" });
  return (
    <div className="sticky left-0 z-20 bg-app">
      {HOURS.slice(1).map((hour) => (
        <span
          key={hour}
          className="absolute right-2 -translate-y-1/2 whitespace-nowrap font-mono text-2xs text-ink-secondary"
          style={{ top: hour * CALENDAR_HOUR_PX }}
        >
          {format.format(new Date(2001, 0, 1, hour))}
        </span>
      ))}
    </div>
  );
}

interface DayEventsProps extends Pick<CalendarGridProps, "bots" | "groups" | "onOpen" | "onMove" | "onResize"> {
  readonly items?: readonly CalendarItem[];
  readonly range: { readonly from: number; readonly to: number };
  readonly compact: boolean;
  readonly columnWidth: number;
}

/**
 * The events have their own compositing layer. Otherwise, each step of a drag would repaint every block of the week.
 */
function DayEvents({ items = [], onOpen, onResize, ...cardProps }: DayEventsProps) {
  const layout = useMemo(() => layoutOverlappingEvents(items), [items]);
  return (
    <div className="absolute inset-0 will-change-transform has-[[data-moving]]:z-10" style={GRID_LINES}>
      {items.map((item) => (
        <CalendarEventCard
          key={item.id}
          item={item}
          layout={layout.get(item.id)}
          onOpen={() => onOpen(item)}
          onResize={(minutes) => onResize(item, minutes)}
          {...cardProps}
        />
      ))}
    </div>
  );
}
