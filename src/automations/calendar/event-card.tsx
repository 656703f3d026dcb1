import { Phone } from "lucide-react";
import { type CSSProperties, type KeyboardEvent, type PointerEvent, useState } from "react";
import { translate } from "@/lib/language/translate";
import { followPointer } from "@/lib/pointer/follow-pointer";
import type { Bot } from "@/lib/records/bot";
import type { Group } from "@/lib/records/group";
import { addDays, SNAP_MINUTES } from "@/lib/schedules/dates";
import { longDateLabel } from "@/lib/schedules/describe";
import { countOf } from "@/lib/text/count-of";
import { formatClockTime } from "@/lib/time/clock-time";
import { BotAvatar } from "@/mascot";
import { classNames } from "@/ui/class-names";
import type { CalendarItem } from "./calendar-item";
import { CALENDAR_EVENT_DRAG_TYPE, type DraggedEvent, draggedEventOf } from "./drag-data";
import { eventBotId, eventColor, eventDetail, eventTitle, runMascotMood } from "./event-appearance";
import { heightOf, MIN_BLOCK_PX, offsetInDay } from "./geometry";
import type { EventColumn } from "./overlap-layout";

/** Shorter blocks show only their title. */
const FULL_CARD_MINUTES = 30;

/** The widths in pixels below which a block shows no text (`MIN_TEXT_WIDTH`) or no avatar (`MIN_MARK_WIDTH`). */
const MIN_TEXT_WIDTH = 26;
const MIN_MARK_WIDTH = 76;

const MIN_CALL_MINUTES = 5;
const MAX_CALL_MINUTES = 240;

export interface CalendarEventCardProps {
  readonly item: CalendarItem;
  readonly bots: readonly Bot[];
  readonly groups: readonly Group[];
  /** Whether the calendar shows a whole week, which makes the blocks narrow. */
  readonly compact: boolean;
  readonly layout: EventColumn | undefined;
  /** The width of the day's column, in pixels. */
  readonly columnWidth: number;
  /** The shown days; the keyboard moves a block only within them. `to` is exclusive. */
  readonly range: { readonly from: number; readonly to: number };
  readonly onOpen: () => void;
  readonly onMove: (event: DraggedEvent, at: number) => void;
  /** The card shows the new length until the promise settles. */
  readonly onResize: (minutes: number) => Promise<void>;
}

/** One block of the calendar. Drag it, or press Alt and an arrow key, to move it. */
export function CalendarEventCard({
  item,
  bots,
  groups,
  compact,
  layout = { column: 0, columns: 1 },
  columnWidth,
  range,
  onOpen,
  onMove,
  onResize,
}: CalendarEventCardProps) {
  const dragged = draggedEventOf(item);
  const move = useKeyboardMove(item.at, range, (at) => dragged && onMove(dragged, at));
  const [draftMinutes, setDraftMinutes] = useState<number | null>(null);
  const minutes = draftMinutes ?? item.durationMinutes;
  const at = move.movedTo ?? item.at;
  const bot = bots.find(({ id }) => id === eventBotId(item));
  const run = item.kind === "routine" ? item.run : null;
  const hasFailed = run?.status === "failed" || run?.status === "missed";
  const isCron = item.kind === "routine" && item.routine?.schedule.type === "cron";
  const title = eventTitle(item);
  const detail = eventDetail(item, bots, groups);
  const isFull = minutes >= FULL_CARD_MINUTES;
  const width = columnWidth / layout.columns;
  const hasText = width >= MIN_TEXT_WIDTH;
  const isMoving = move.movedTo !== undefined;

  async function resize(newMinutes: number) {
    if (newMinutes !== item.durationMinutes) await onResize(newMinutes);
    setDraftMinutes(null);
  }

  return (
    <div
      data-calendar-event
      data-moving={isMoving || undefined}
      className={classNames("group/event absolute", isMoving && "z-10")}
      style={{
        left: `calc(${(layout.column / layout.columns + move.days) * 100}% + 2px)`,
        width: `calc(${100 / layout.columns}% - 4px)`,
        top: offsetInDay(at),
        height: Math.max(MIN_BLOCK_PX, heightOf(minutes)) - 1,
      }}
    >
      <button
        type="button"
        draggable={dragged !== null}
        title={isCron ? translate("schedule.openToMove") : undefined}
        aria-label={hasText ? undefined : `${title}, ${formatClockTime(at)} · ${detail}`}
        aria-description={dragged ? translate("routines.moveHint") : undefined}
        className={classNames(
          "flex size-full rounded-sm border border-l-3 text-start transition-[background-color,box-shadow]",
          "border-[color-mix(in_oklab,var(--event)_34%,var(--color-card))] border-l-(--event)",
          "bg-[linear-gradient(color-mix(in_oklab,var(--event)_20%,var(--color-card)),color-mix(in_oklab,var(--event)_13%,var(--color-card)))]",
          "hover:shadow-md focus-visible:outline-offset-1",
          isFull ? "items-start gap-1.5 py-px" : "items-center",
          hasText && "px-1", // without text, the padding alone can be wider than the column
          dragged && "cursor-grab active:cursor-grabbing",
          run?.status === "cancelled" && "opacity-55",
          hasFailed && "border-danger!",
          isMoving && "shadow-lg",
        )}
        style={{ "--event": eventColor(item, bot) } as CSSProperties}
        onClick={onOpen}
        onKeyDown={dragged ? move.handleKey : undefined}
        onBlur={move.cancel}
        onDragStart={({ dataTransfer }) => {
          if (!dragged) return;
          dataTransfer.effectAllowed = "move";
          dataTransfer.setData(CALENDAR_EVENT_DRAG_TYPE, JSON.stringify(dragged));
        }}
      >
        {isFull && width >= MIN_MARK_WIDTH && <LeadingMark item={item} bot={bot} size={compact ? 22 : 26} />}
        {hasText && (
          <span className="min-w-0 flex-1">
            <span className={classNames("block truncate font-medium", isFull ? "text-xs/3.75" : "text-2xs/3")}>
              {title}
            </span>
            {isFull && (
              <span className="block truncate text-2xs/3.5 text-ink-secondary">
                {formatClockTime(at)} · {detail}
              </span>
            )}
          </span>
        )}
        {isFull && width >= MIN_MARK_WIDTH && item.kind === "call" && <OtherBots item={item} bots={bots} />}
      </button>
      {item.kind === "call" && (
        <ResizeHandle minutes={minutes} onChange={setDraftMinutes} onCommit={(newMinutes) => void resize(newMinutes)} />
      )}
      {isMoving && (
        <span role="status" className="sr-only">
          {longDateLabel(at)}, {formatClockTime(at)}. Press Enter to move it there, or Escape to cancel.
        </span>
      )}
    </div>
  );
}

interface LeadingMarkProps {
  readonly item: CalendarItem;
  readonly bot: Bot | undefined;
  readonly size: number;
}

function LeadingMark({ item, bot, size }: LeadingMarkProps) {
  if (item.kind === "call") return <Phone className="mt-1 size-3.5 text-(--event)" />;
  if (!bot) return null;
  const status = item.run?.status;
  const isActive = status === "running" || status === "waiting";
  return (
    <span className="flex-none">
      <BotAvatar bot={bot} size={size} state={runMascotMood(status)} animated={isActive} label="" />
    </span>
  );
}

function OtherBots({ item, bots }: Pick<LeadingMarkProps, "item"> & { readonly bots: readonly Bot[] }) {
  const known = item.kind === "call" ? bots.filter(({ id }) => item.call.botIds.includes(id)).length : 0;
  if (known < 2) return null;
  return (
    <span className="mt-0.5 flex-none rounded-full bg-raised px-1 font-mono text-2xs" title={countOf(known, "bot")}>
      +{known - 1}
    </span>
  );
}

interface ResizeHandleProps {
  readonly minutes: number;
  readonly onChange: (minutes: number) => void;
  readonly onCommit: (minutes: number) => void;
}

function ResizeHandle({ minutes, onChange, onCommit }: ResizeHandleProps) {
  function startResize(event: PointerEvent) {
    event.preventDefault();
    const startY = event.clientY;
    let resized = minutes;
    followPointer(event.pointerId, {
      onMove({ clientY }) {
        resized = snapLength(minutes + ((clientY - startY) / heightOf(60)) * 60);
        onChange(resized);
      },
      onEnd: (released) => onCommit(released ? resized : minutes),
    });
  }
  function resizeByKey(event: KeyboardEvent) {
    const step = { ArrowDown: SNAP_MINUTES, ArrowUp: -SNAP_MINUTES }[event.key];
    if (step === undefined) return;
    event.preventDefault();
    onChange(snapLength(minutes + step));
  }
  return (
    <div
      role="slider"
      aria-label={translate("routines.resize")}
      aria-orientation="vertical"
      aria-valuemin={MIN_CALL_MINUTES}
      aria-valuemax={MAX_CALL_MINUTES}
      aria-valuenow={minutes}
      aria-valuetext={`${minutes} minutes`}
      tabIndex={0}
      className="absolute inset-x-1 bottom-0 h-1.5 cursor-ns-resize touch-none rounded-full bg-control opacity-0 transition-opacity focus-visible:opacity-100 group-hover/event:opacity-70"
      onPointerDown={startResize}
      onKeyDown={resizeByKey}
      onBlur={() => onCommit(minutes)}
    />
  );
}

function snapLength(minutes: number): number {
  const snapped = Math.round(minutes / SNAP_MINUTES) * SNAP_MINUTES;
  return Math.min(Math.max(snapped, MIN_CALL_MINUTES), MAX_CALL_MINUTES);
}

const MOVE_STEP_MINUTES = 15;

/** Alt and the arrow keys move the block, Enter saves its new time, and Escape puts it back. */
function useKeyboardMove(start: number, { from, to }: CalendarEventCardProps["range"], onMove: (at: number) => void) {
  const [movedTo, setMovedTo] = useState<number>();
  const [days, setDays] = useState(0);
  function cancelMove() {
    setMovedTo(undefined);
    setDays(0);
  }
  function handleKey(event: KeyboardEvent) {
    const at = movedTo ?? start;
    const step = ARROWS[event.key];
    if (step && event.altKey) {
      event.preventDefault();
      const date = new Date(addDays(at, step.days));
      const day = date.getDate();
      date.setMinutes(date.getMinutes() + step.minutes);
      if (date.getDate() !== day || date.getTime() < from || date.getTime() >= to) return;
      setMovedTo(date.getTime());
      setDays(days + step.days);
    } else if (movedTo !== undefined && (event.key === "Enter" || event.key === "Escape")) {
      event.preventDefault();
      event.stopPropagation();
      if (event.key === "Enter") onMove(movedTo);
      cancelMove();
    }
  }
  return { movedTo, days, handleKey, cancel: cancelMove };
}

const ARROWS: Readonly<Record<string, { readonly days: number; readonly minutes: number } | undefined>> = {
  ArrowUp: { days: 0, minutes: -MOVE_STEP_MINUTES },
  ArrowDown: { days: 0, minutes: MOVE_STEP_MINUTES },
  ArrowLeft: { days: -1, minutes: 0 },
  ArrowRight: { days: 1, minutes: 0 },
};
