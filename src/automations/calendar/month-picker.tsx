import { ChevronLeft, ChevronRight } from "lucide-react";
import { useState } from "react";
import { currentLanguage, translate } from "@/lib/language/translate";
import { addDays, startOfWeek } from "@/lib/schedules/dates";
import { IconButton } from "@/ui";
import { classNames } from "@/ui/class-names";
import { isToday } from "./geometry";

const SHOWN_DAYS = 42;

export interface MonthPickerProps {
  /** Midnight of the chosen day. */
  readonly anchor: number;
  readonly onSelect: (day: number) => void;
}

/** A small month calendar. Paging through the months does not change the chosen day. */
export function MonthPicker({ anchor, onSelect }: MonthPickerProps) {
  const [paged, setPaged] = useState({ anchor, month: monthStart(anchor) });
  const month = paged.anchor === anchor ? paged.month : monthStart(anchor);
  const turnPage = (months: number) => setPaged({ anchor, month: addMonths(month, months) });
  const firstDay = startOfWeek(month);
  const days = Array.from({ length: SHOWN_DAYS }, (_, index) => addDays(firstDay, index));
  const format = (options: Intl.DateTimeFormatOptions) => new Intl.DateTimeFormat(currentLanguage(), options);
  const fullDate = format({ dateStyle: "full" });
  const initial = format({ weekday: "narrow" });
  return (
    <section aria-label={translate("routines.month")}>
      <div className="mb-1 flex items-center gap-0.5 pl-2">
        <h2 className="flex-1 font-semibold">{format({ month: "long", year: "numeric" }).format(month)}</h2>
        <IconButton icon={<ChevronLeft />} label={translate("routines.previousMonth")} onClick={() => turnPage(-1)} />
        <IconButton icon={<ChevronRight />} label={translate("routines.nextMonth")} onClick={() => turnPage(1)} />
      </div>
      <div aria-hidden="true" className="grid grid-cols-7 text-center text-2xs text-ink-secondary">
        {days.slice(0, 7).map((day) => (
          <span key={day}>{initial.format(day)}</span>
        ))}
      </div>
      <div className="mt-1 grid grid-cols-7 justify-items-center gap-y-0.5">
        {days.map((day) => {
          const isInMonth = monthStart(day) === month;
          return (
            <button
              key={day}
              type="button"
              aria-label={fullDate.format(day)}
              aria-current={isToday(day) ? "date" : undefined}
              aria-pressed={day === anchor}
              className={classNames(
                "grid size-7 place-items-center rounded-full text-sm tabular-nums transition-colors",
                dayClassName(day === anchor, isToday(day), isInMonth),
              )}
              onClick={() => onSelect(day)}
            >
              {new Date(day).getDate()}
            </button>
          );
        })}
      </div>
    </section>
  );
}

function dayClassName(isChosen: boolean, isCurrent: boolean, isInMonth: boolean): string {
  if (isChosen) return "bg-accent font-medium text-accent-ink";
  if (isCurrent) return "font-semibold text-accent-text hover:bg-raised";
  return classNames("hover:bg-raised", !isInMonth && "text-ink-secondary");
}

function monthStart(time: number): number {
  return addMonths(time, 0);
}

/** Returns the first day of the month that is `months` after the month of `time`. */
function addMonths(time: number, months: number): number {
  const date = new Date(time);
  return new Date(date.getFullYear(), date.getMonth() + months).getTime();
}
