import { Plus } from "lucide-react";
import { type KeyboardEvent, useEffect, useRef, useState } from "react";
import { translate } from "@/lib/language/translate";
import type { Bot } from "@/lib/records/bot";
import { addDays, DEFAULT_EVENT_MINUTES, nextWholeHour, SNAP_MINUTES } from "@/lib/schedules/dates";
import { longDateLabel } from "@/lib/schedules/describe";
import { formatClockTime } from "@/lib/time/clock-time";
import { heightOf, isToday, offsetInDay } from "./geometry";
import type { NewSlot } from "./new-slot";

const STEP_MINUTES = 30;
const MINUTES_PER_DAY = 1440;
const FIRST_HOUR = 9;

interface Slot {
  /** The day's index among the shown days. */
  readonly day: number;
  readonly minute: number;
}

export interface SlotCursorProps {
  readonly anchor: number;
  readonly days: number;
  /** The bot to schedule, chosen beside the calendar. The cursor takes focus when it is set. */
  readonly placedBot: Bot | undefined;
  readonly onCreate: (slot: NewSlot) => void;
  /** Called when the cursor loses focus. */
  readonly onLeave: () => void;
}

/**
 * Creates routines by keyboard: one tab stop that the arrow keys move over the free slots, by half an hour or, with
 * Shift, by five minutes. It is visible only while it has focus.
 */
export function SlotCursor({ anchor, days, placedBot, onCreate, onLeave }: SlotCursorProps) {
  const cursor = useRef<HTMLButtonElement>(null);
  const [moved, setMoved] = useState<Slot>();
  const slot = moved ?? firstSlot(anchor, days);
  const day = Math.min(slot.day, days - 1);
  const at = new Date(addDays(anchor, day)).setHours(0, slot.minute);

  useEffect(() => {
    if (placedBot) cursor.current?.focus();
  }, [placedBot]);

  function moveByKey(event: KeyboardEvent<HTMLElement>) {
    const step = event.shiftKey ? SNAP_MINUTES : STEP_MINUTES;
    const change = {
      ArrowUp: { day, minute: Math.max(slot.minute - step, 0) },
      ArrowDown: { day, minute: Math.min(slot.minute + step, MINUTES_PER_DAY - step) },
      ArrowLeft: { day: Math.max(day - 1, 0), minute: slot.minute },
      ArrowRight: { day: Math.min(day + 1, days - 1), minute: slot.minute },
    }[event.key];
    if (!change || event.altKey || event.ctrlKey || event.metaKey) return;
    event.preventDefault();
    setMoved(change);
    requestAnimationFrame(() => cursor.current?.scrollIntoView({ block: "nearest", inline: "nearest" }));
  }

  function createAtSlot({ left, top, width }: DOMRect) {
    onCreate({ at, durationMinutes: DEFAULT_EVENT_MINUTES, botIds: [], anchor: { x: left + width, y: top } });
  }

  const when = { time: formatClockTime(at), day: longDateLabel(at) };
  return (
    <>
      <button
        ref={cursor}
        type="button"
        aria-label={
          placedBot
            ? translate("routines.scheduleBotAt", { name: placedBot.name, ...when })
            : translate("routines.scheduleAt", when)
        }
        aria-description={translate("routines.chooseTimeHint")}
        className="pointer-events-none absolute z-10 flex scroll-my-16 items-center gap-1 rounded-sm bg-card px-1.5 text-xs opacity-0 shadow-md focus:opacity-100"
        style={{
          left: `calc(${(day / days) * 100}% + 2px)`,
          width: `calc(${100 / days}% - 4px)`,
          top: offsetInDay(at),
          height: heightOf(DEFAULT_EVENT_MINUTES),
        }}
        onKeyDown={moveByKey}
        onBlur={onLeave}
        onClick={({ currentTarget }) => createAtSlot(currentTarget.getBoundingClientRect())}
      >
        <Plus className="size-3 text-accent-text" />
        <span className="truncate">
          {formatClockTime(at)} {placedBot?.name}
        </span>
      </button>
      <span role="status" className="sr-only">
        {moved && `${formatClockTime(at)}, ${longDateLabel(at)}`}
      </span>
    </>
  );
}

/** The next whole hour if today is shown, otherwise the morning of the first day. */
function firstSlot(anchor: number, days: number): Slot {
  const next = new Date(nextWholeHour());
  const today = Array.from({ length: days }, (_, index) => index).find((index) => isToday(addDays(anchor, index)));
  if (today === undefined || next.getHours() === 0) return { day: today ?? 0, minute: FIRST_HOUR * 60 };
  return { day: today, minute: next.getHours() * 60 };
}
