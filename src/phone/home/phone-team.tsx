import { ChevronDown } from "lucide-react";
import type { ReactNode } from "react";
import { translate } from "@/lib/language/translate";
import { haptic } from "@/lib/phone/haptic";
import { useLongPress } from "@/ui";
import { classNames } from "@/ui/class-names";
import { PRESSABLE_ROW, RowButton } from "../lists/row-button";

export interface PhoneTeamProps {
  readonly name: string;
  readonly count: number;
  readonly isCollapsed: boolean;
  readonly onToggle: () => void;
  readonly onMenu: () => void;
  readonly children: ReactNode;
}

/** A team on the home screen. A tap on its header folds it, and a long press opens its menu. */
export function PhoneTeam({ name, count, isCollapsed, onToggle, onMenu, children }: PhoneTeamProps) {
  const press = useLongPress(() => {
    haptic("medium");
    onMenu();
  });
  return (
    <section aria-label={name}>
      <div className={classNames("flex h-11 items-center gap-2 px-5 text-ink-secondary text-sm", PRESSABLE_ROW)}>
        <h2 className="flex min-w-0 font-medium">
          <RowButton
            aria-label={translate(count === 1 ? "phone.team.ariaOne" : "phone.team.aria", { name, count })}
            aria-expanded={!isCollapsed}
            {...press.handlers}
            onClick={() => {
              if (!press.consumedClick()) onToggle();
            }}
          >
            {name}
          </RowButton>
        </h2>
        <span aria-hidden="true" className="rounded-full bg-raised px-1.5 font-mono text-2xs">
          {count}
        </span>
        <ChevronDown
          className={classNames(
            "ms-auto size-4! text-ink-tertiary transition-[rotate] duration-fold",
            isCollapsed && "-rotate-90",
          )}
        />
      </div>
      {!isCollapsed && children}
    </section>
  );
}
