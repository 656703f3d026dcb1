import { ChevronLeft, Map as MapIcon, Plus, Users } from "lucide-react";
import { useWindowChrome } from "@/lib/capabilities/use-capabilities";
import { translate, translateCount } from "@/lib/language/translate";
import { useIsPhoneLayout } from "@/lib/layout/layout-class";
import { phoneNav } from "@/lib/phone/phone-nav";
import { Button, IconButton, MenuItem, PopoverMenu, usePopover } from "@/ui";
import { classNames } from "@/ui/class-names";

interface TeamMapHeaderProps {
  readonly botCount: number;
  /** Missing if teams cannot be managed. */
  readonly onCreateTeam: (() => void) | undefined;
}

export function TeamMapHeader({ botCount, onCreateTeam }: TeamMapHeaderProps) {
  const chrome = useWindowChrome();
  return (
    <header
      className={classNames(
        "flex min-h-13.5 flex-none items-center gap-3 border-b px-4 py-2 phone:px-2",
        chrome.padClass,
      )}
      style={chrome.dragStyle}
    >
      {useIsPhoneLayout() ? (
        <IconButton icon={<ChevronLeft />} label={translate("phone.back")} onClick={phoneNav.openHome} />
      ) : (
        <MapIcon className="text-ink-secondary" />
      )}
      <div className="min-w-0 flex-1">
        <div className="flex items-baseline gap-2">
          <h1 className="truncate font-semibold text-lg">{translate("sidebar.nav.teamMap")}</h1>
          <span className="flex-none text-ink-secondary text-sm">{translateCount("recipes.bots", botCount)}</span>
        </div>
        <p className="truncate text-ink-secondary text-sm">{translate("canvas.description")}</p>
      </div>
      {onCreateTeam && (
        <div className="flex-none" style={chrome.controlsShiftStyle}>
          <AddMenu onCreateTeam={onCreateTeam} />
        </div>
      )}
    </header>
  );
}

function AddMenu({ onCreateTeam }: { readonly onCreateTeam: () => void }) {
  const { trigger, popover } = usePopover();
  const label = "Add to team map";
  return (
    <>
      <Button icon={<Plus />} aria-label={label} {...trigger}>
        {translate("common.add")}
      </Button>
      <PopoverMenu {...popover} label={label} align="end">
        <MenuItem
          compact
          icon={<Users />}
          title={translate("team.create")}
          onClick={() => {
            popover.onClose();
            onCreateTeam();
          }}
        />
      </PopoverMenu>
    </>
  );
}
