import { MessagesSquare, Repeat, Settings } from "lucide-react";
import type { ReactNode } from "react";
import { translate } from "@/lib/language/translate";
import { useDispatch } from "@/store";
import { classNames } from "@/ui/class-names";

export function PhoneTabBar() {
  const dispatch = useDispatch();
  return (
    <nav
      aria-label={translate("sidebar.aria")}
      className="grid flex-none grid-cols-3 border-t bg-panel pb-[env(safe-area-inset-bottom)]"
    >
      <Tab icon={<MessagesSquare />} label={translate("sidebar.section.bots")} isCurrent />
      <Tab
        icon={<Repeat />}
        label={translate("computer.routines.title")}
        onClick={() => dispatch({ type: "showRoutines", view: "list" })}
      />
      <Tab
        icon={<Settings />}
        label={translate("phone.settings.title")}
        onClick={() => dispatch({ type: "toggleAppSettings", open: true })}
      />
    </nav>
  );
}

interface TabProps {
  readonly icon: ReactNode;
  readonly label: string;
  readonly isCurrent?: boolean;
  readonly onClick?: () => void;
}

function Tab({ icon, label, isCurrent, onClick }: TabProps) {
  return (
    <button
      type="button"
      aria-current={isCurrent && "page"}
      className={classNames(
        "-outline-offset-2 flex h-14 flex-col items-center justify-center gap-0.5 text-xs transition-colors",
        isCurrent ? "font-medium text-accent-text" : "text-ink-secondary active:text-ink",
      )}
      onClick={onClick}
    >
      {icon}
      {label}
    </button>
  );
}
