import { type DragEvent, type PointerEvent, type ReactNode, useState } from "react";
import { translate } from "@/lib/language/translate";
import { followPointer } from "@/lib/pointer/follow-pointer";
import { ignoreNextTouchEnd } from "@/lib/pointer/ignore-next-touch-end";
import { DEFAULT_EVENT_MINUTES, SNAP_MINUTES, timeAtOffset } from "@/lib/schedules/dates";
import { longDateLabel } from "@/lib/schedules/describe";
import { formatClockTime } from "@/lib/time/clock-time";
import { useMinuteTimer } from "@/lib/time/use-minute-timer";
import { classNames } from "@/ui/class-names";
import { BOT_DRAG_TYPE, CALENDAR_EVENT_DRAG_TYPE, type DraggedEvent, readDraggedEvent } from "./drag-data";
import { CALENDAR_HOUR_PX, heightOf, isToday, MIN_BLOCK_PX, offsetInDay } from "./geometry";
import type { NewSlot } from "./new-slot";

const MINUTE_MS = 60_000;

/** A pointer that moves no further than this, in pixels, is a click and not a drag. */
const PRESS_TOLERANCE_PX = 3;

interface Selection {
  readonly start: number;
  readonly end: number;
}

export interface DayColumnProps {
  /** The day's midnight, in milliseconds since the epoch. */
  readonly day: number;
  readonly onCreate: (slot: NewSlot) => void;
  readonly onMove: (event: DraggedEvent, at: number) => void;
  /** The day's blocks. They do not render again during a gesture, because only this component's state changes. */
  readonly children: ReactNode;
}

/** One day of the calendar: press or drag over a free slot to create a routine, or drop a bot or a block on it. */
export function DayColumn({ day, onCreate, onMove, children }: DayColumnProps) {
  const [selection, setSelection] = useState<Selection | null>(null);
  const [dropAt, setDropAt] = useState<number | null>(null);
  useMinuteTimer();

  function startSelection(press: PointerEvent) {
    const isOnBlock = press.target instanceof Element && press.target.closest("[data-calendar-event]") !== null;
    if (press.button !== 0 || isOnBlock) return;
    const column = press.currentTarget;
    // Measured at each move, because the calendar can scroll meanwhile.
    const timeAt = (y: number) => timeAtOffset(day, y, column.getBoundingClientRect().top, CALENDAR_HOUR_PX);
    const start = timeAt(press.clientY);
    let end = start + DEFAULT_EVENT_MINUTES * MINUTE_MS;
    let isDrag = false;
    setSelection({ start, end });
    followPointer(press.pointerId, {
      onMove({ clientY }) {
        isDrag ||= Math.abs(clientY - press.clientY) > PRESS_TOLERANCE_PX;
        if (!isDrag) return;
        end = Math.max(start, timeAt(clientY)) + SNAP_MINUTES * MINUTE_MS;
        setSelection((shown) => (shown?.end === end ? shown : { start, end }));
      },
      onEnd(released) {
        setSelection(null);
        if (!released) return;
        if (released.pointerType === "touch") ignoreNextTouchEnd();
        const durationMinutes = Math.round((end - start) / MINUTE_MS);
        onCreate({ at: start, durationMinutes, botIds: [], anchor: { x: released.clientX, y: released.clientY } });
      },
    });
  }

  function timeUnder({ clientY, currentTarget }: DragEvent): number {
    return timeAtOffset(day, clientY, currentTarget.getBoundingClientRect().top, CALENDAR_HOUR_PX);
  }

  function acceptDrag(event: DragEvent) {
    const { dataTransfer } = event;
    const isBlock = dataTransfer.types.includes(CALENDAR_EVENT_DRAG_TYPE);
    if (!isBlock && !dataTransfer.types.includes(BOT_DRAG_TYPE)) return;
    event.preventDefault();
    dataTransfer.dropEffect = isBlock ? "move" : "copy";
    setDropAt(timeUnder(event));
  }

  function handleDrop(event: DragEvent) {
    event.preventDefault();
    setDropAt(null);
    const at = timeUnder(event);
    const botId = event.dataTransfer.getData(BOT_DRAG_TYPE);
    const dragged = readDraggedEvent(event.dataTransfer.getData(CALENDAR_EVENT_DRAG_TYPE));
    if (botId) {
      const anchor = { x: event.clientX, y: event.clientY };
      onCreate({ at, durationMinutes: DEFAULT_EVENT_MINUTES, botIds: [botId], anchor });
    } else if (dragged) onMove(dragged, at);
  }

  function handleDragLeave({ relatedTarget, currentTarget }: DragEvent) {
    const isInside = relatedTarget instanceof Node && currentTarget.contains(relatedTarget);
    if (!isInside) setDropAt(null);
  }

  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset is meant for form fields
    <div
      role="group"
      aria-label={translate("routines.dayCalendar", { day: longDateLabel(day) })}
      className={classNames(
        "relative select-none border-l",
        isToday(day) && "bg-[color-mix(in_oklab,var(--color-accent)_4%,transparent)]",
      )}
      onPointerDown={startSelection}
      onDragOver={acceptDrag}
      onDragLeave={handleDragLeave}
      onDrop={handleDrop}
    >
      {children}
      {isToday(day) && <NowLine />}
      {selection && <SelectedTime {...selection} />}
      {dropAt !== null && <SelectedTime start={dropAt} end={dropAt + DEFAULT_EVENT_MINUTES * MINUTE_MS} isDrop />}
    </div>
  );
}

function SelectedTime({ start, end, isDrop = false }: Selection & { readonly isDrop?: boolean }) {
  const height = Math.max(MIN_BLOCK_PX, heightOf((end - start) / MINUTE_MS));
  return (
    <div
      data-selected-time
      // Positioned by a transform in its own compositing layer: otherwise, each step of a drag would repaint the week's
      // blocks.
      className="pointer-events-none absolute inset-x-0.5 top-0 z-10 overflow-hidden whitespace-nowrap rounded-sm border-2 border-accent-border bg-[color-mix(in_oklab,var(--color-accent)_18%,transparent)] px-1 font-medium text-2xs text-ink will-change-transform"
      style={{ transform: `translateY(${offsetInDay(start)}px)`, height }}
    >
      {formatClockTime(start)}
      {!isDrop && height > heightOf(20) && ` – ${formatClockTime(end)}`}
    </div>
  );
}

function NowLine() {
  return (
    <div
      aria-hidden="true"
      className="pointer-events-none absolute inset-x-0 z-10 h-px forced-color-adjust-none bg-danger before:absolute before:-top-1 before:-left-1 before:size-2.25 before:rounded-full before:bg-danger"
      style={{ top: offsetInDay(Date.now()) }}
    />
  );
}
