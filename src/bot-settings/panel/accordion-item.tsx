import { ChevronDown } from "lucide-react";
import { type ReactNode, useEffect, useRef } from "react";
import { classNames } from "@/ui/class-names";
import type { BotSettingsSection } from "./sections";

interface AccordionItemProps {
  readonly section: BotSettingsSection;
  readonly hidden: boolean;
  readonly isOpen: boolean;
  /** Keeps the content mounted while it is closed, so that unsaved edits survive. */
  readonly keepsContent: boolean;
  readonly onToggle: () => void;
  readonly children: ReactNode;
}

export function AccordionItem({ section, hidden, isOpen, keepsContent, onToggle, children }: AccordionItemProps) {
  const { id, label, icon: Icon } = section;
  const item = useRef<HTMLDivElement>(null);
  useEffect(() => {
    if (isOpen) item.current?.scrollIntoView({ block: "nearest" });
  }, [isOpen]);
  return (
    <div ref={item} hidden={hidden} data-bot-settings-section={id}>
      <button
        type="button"
        aria-expanded={isOpen}
        className="flex h-9 w-full items-center gap-2.5 rounded-md px-2.5 text-left -outline-offset-2 transition-colors hover:bg-raised aria-expanded:bg-raised aria-expanded:font-medium phone:h-11"
        onClick={onToggle}
      >
        <Icon className="text-ink-secondary" />
        <span className="flex-1">{label}</span>
        <ChevronDown
          className={classNames("size-3 text-ink-tertiary transition-transform duration-fold", isOpen && "rotate-180")}
        />
      </button>
      {(isOpen || keepsContent) && (
        <div hidden={!isOpen} className="grid grid-cols-1 gap-3 pt-2 pb-4">
          {children}
        </div>
      )}
    </div>
  );
}
