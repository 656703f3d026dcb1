import { ChevronDown, ChevronRight, Ellipsis, GripVertical } from "lucide-react";
import type { ComponentProps, KeyboardEvent } from "react";
import { translate } from "@/lib/language/translate";
import { IconButton } from "@/ui";
import { classNames } from "@/ui/class-names";
import { useRowMenu } from "@/ui/use-row-menu";
import { RowTools } from "../rows/row-tools";
import { SectionMenu } from "../teams/section-menu";
import { FoldedMembers } from "./folded-members";
import type { SidebarSection } from "./sidebar-contents";

export interface SectionHeaderProps {
  readonly section: SidebarSection;
  readonly name: string;
  readonly isFolded: boolean;
  /** Collapses or expands the section. Undefined while this is not possible, such as during a search. */
  readonly onToggle?: () => void;
  /** Moves the section up (offset -1) or down (1). Undefined if there is only one section. */
  readonly onMove?: (offset: number) => void;
  readonly handleProps: ComponentProps<"span">;
  readonly isDragged: boolean;
}

const MOVES: Readonly<Record<string, number>> = { ArrowUp: -1, ArrowDown: 1 };

/** A section's header: collapses and reorders the section, and summarizes its members while collapsed. */
export function SectionHeader({
  section,
  name,
  isFolded,
  onToggle,
  onMove,
  handleProps,
  isDragged,
}: SectionHeaderProps) {
  const { team } = section;
  const menu = useRowMenu();

  function moveByKey(event: KeyboardEvent) {
    const offset = event.altKey ? MOVES[event.key] : undefined;
    if (offset === undefined || !onMove) return;
    event.preventDefault();
    onMove(offset);
  }
  const labelClasses = "flex h-control min-w-0 items-center gap-1 px-2.5 font-medium text-ink-secondary text-xs";
  const label = (
    <span dir="auto" className="truncate">
      {name}
    </span>
  );
  return (
    <div
      data-section={name}
      className={classNames(
        "group/row relative flex items-center rounded-sm",
        onToggle && "transition-colors hover:bg-raised/60",
      )}
      {...(team !== undefined && menu.row)}
    >
      <h3 className="min-w-0 flex-1">
        {onToggle ? (
          <button
            type="button"
            aria-expanded={!isFolded}
            aria-keyshortcuts={onMove ? "Alt+ArrowUp Alt+ArrowDown" : undefined}
            title={toggleHint(name, isFolded, onMove !== undefined)}
            className={classNames("-outline-offset-2 w-full rounded-sm text-start", labelClasses)}
            onClick={onToggle}
            onKeyDown={moveByKey}
          >
            {label}
            {isFolded ? (
              <ChevronRight className="size-3 text-ink-tertiary" />
            ) : (
              <ChevronDown className="size-3 text-ink-tertiary" />
            )}
            {isFolded && <FoldedMembers section={section} />}
          </button>
        ) : (
          <span className={labelClasses}>{label}</span>
        )}
      </h3>
      <RowTools>
        {team !== undefined && (
          <IconButton
            {...menu.button}
            icon={<Ellipsis />}
            label={translate("sidebar.section.menu", { name })}
            className="size-6!"
          />
        )}
        {onMove && (
          <span
            aria-hidden="true"
            title={translate("sidebar.section.dragToReorder")}
            className={classNames(
              "grid size-6 cursor-grab place-items-center text-ink-tertiary pointer-coarse:hidden",
              isDragged && "opacity-40",
            )}
            {...handleProps}
          >
            <GripVertical className="size-3.5" />
          </span>
        )}
      </RowTools>
      {team !== undefined && menu.open && <SectionMenu {...menu.open} team={team} />}
    </div>
  );
}

function toggleHint(name: string, isFolded: boolean, canMove: boolean): string {
  if (canMove) {
    return translate(isFolded ? "sidebar.section.expandReorder" : "sidebar.section.collapseReorder", { name });
  }
  return translate(isFolded ? "sidebar.section.expand" : "sidebar.section.collapse", { name });
}
