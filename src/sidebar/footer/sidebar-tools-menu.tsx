import { Blocks, ChevronUp } from "lucide-react";
import { translate } from "@/lib/language/translate";
import { classNames } from "@/ui/class-names";
import { AttentionDot, type SidebarMenuItem, SidebarPopoverMenu } from "./sidebar-popover-menu";

export interface SidebarToolsMenuProps {
  readonly items: readonly SidebarMenuItem[];
  /** Shows only the icon, for the icons density. */
  readonly isTile?: boolean;
}

/** The footer menu that links to app-wide pages. */
export function SidebarToolsMenu({ items, isTile = false }: SidebarToolsMenuProps) {
  const label = translate("sidebar.tools");
  const needsAttention = items.some(({ attention }) => attention !== undefined);
  return (
    <SidebarPopoverMenu
      items={items}
      label={label}
      tourId="tools"
      opensOnHover
      side={isTile ? "right" : "top"}
      menuWidth={256}
      triggerClassName={isTile ? FOOTER_TILE : FOOTER_ROW}
      renderTrigger={(isOpen) => {
        const dot = needsAttention && !isOpen && <AttentionDot tone="danger" />;
        const icon = <Blocks className={isOpen ? "text-accent-text" : "text-ink-secondary"} />;
        if (isTile) {
          return (
            <>
              {icon}
              <span className="absolute top-0.5 right-0.5">{dot}</span>
            </>
          );
        }
        return (
          <>
            <span className="grid w-7 flex-none place-items-center">{icon}</span>
            <span className="min-w-0 flex-1 truncate text-start">{label}</span>
            {dot}
            <ChevronUp
              className={classNames("size-3.5 text-ink-tertiary transition-[rotate]", isOpen && "rotate-180")}
            />
          </>
        );
      }}
    />
  );
}

export const FOOTER_ROW =
  "-outline-offset-2 flex h-9 w-full items-center gap-2.5 rounded-md px-2.5 transition-colors hover:bg-raised phone:h-12";

const FOOTER_TILE = "relative grid size-control place-items-center rounded-sm transition-colors hover:bg-raised";
