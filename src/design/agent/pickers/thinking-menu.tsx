import type { ThinkingLevel } from "@shared/design-agent/engines";
import { Brain, ChevronDown } from "lucide-react";
import { MenuItem, MenuSection, PopoverMenu, usePopover } from "@/ui";
import { classNames } from "@/ui/class-names";

interface DesignThinkingMenuProps {
  readonly levels: readonly ThinkingLevel[];
  readonly current: ThinkingLevel | null;
  readonly disabled?: boolean;
  readonly placement?: "up" | "down";
  readonly onPick: (levelId: string) => void;
}

/** A menu with the model's thinking levels. Renders nothing if there are fewer than two. */
export function DesignThinkingMenu({ levels, current, disabled, placement = "up", onPick }: DesignThinkingMenuProps) {
  const menu = usePopover();
  if (levels.length < 2) return null;
  return (
    <>
      <button
        type="button"
        title="Thinking: how hard the model thinks before it answers"
        disabled={disabled}
        className="inline-flex h-control items-center gap-1.5 rounded-md px-2 text-ink-secondary transition-colors enabled:hover:bg-raised enabled:hover:text-ink disabled:opacity-45 aria-expanded:bg-raised"
        {...menu.trigger}
      >
        <Brain className="size-3.5" />
        <span className="max-w-22.5 truncate">{current?.label}</span>
        <ChevronDown className={classNames("size-3 transition-transform", menu.isOpen && "rotate-180")} />
      </button>
      <PopoverMenu
        label="Thinking"
        side={placement === "up" ? "top" : "bottom"}
        align="end"
        width={200}
        {...menu.popover}
      >
        <MenuSection title="Thinking">
          {levels.map(({ id, label }) => (
            <MenuItem
              key={id}
              compact
              role="menuitemradio"
              title={label}
              selected={id === current?.id}
              onClick={() => {
                menu.close();
                onPick(id);
              }}
            />
          ))}
        </MenuSection>
      </PopoverMenu>
    </>
  );
}
