import { weekdayName } from "@/lib/schedules/weekday-names";
import { ALL_WEEKDAYS } from "@/lib/schedules/weekdays";
import { classNames } from "@/ui/class-names";

export interface DayTogglesProps {
  readonly label: string;
  readonly selected: readonly number[];
  /** How many letters of the day's name to show. */
  readonly letters: 1 | 2;
  /** Prevents the user from deselecting the last selected day. */
  readonly keepsOne?: boolean;
  readonly onChange: (weekdays: readonly number[]) => void;
}

/** A toggle for each weekday, starting with Sunday. */
export function DayToggles({ label, selected, letters, keepsOne = false, onChange }: DayTogglesProps) {
  function toggleWeekday(weekday: number) {
    const others = selected.filter((other) => other !== weekday);
    if (others.length === selected.length) onChange([...selected, weekday].toSorted((one, other) => one - other));
    else if (others.length > 0 || !keepsOne) onChange(others);
  }
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset cannot be laid out as a row
    <div role="group" aria-label={label} className="flex gap-1.5 phone:gap-1">
      {ALL_WEEKDAYS.map((weekday) => {
        const name = weekdayName(weekday);
        const isSelected = selected.includes(weekday);
        return (
          <button
            key={weekday}
            type="button"
            aria-pressed={isSelected}
            aria-label={name}
            className={classNames(
              "grid h-button w-button min-w-0 place-items-center rounded-full font-medium text-sm transition-colors",
              isSelected ? "bg-accent text-accent-ink" : "bg-raised text-ink-secondary hover:bg-raised-hover",
            )}
            onClick={() => toggleWeekday(weekday)}
          >
            {name.slice(0, letters)}
          </button>
        );
      })}
    </div>
  );
}
