import { Cloud, Monitor } from "lucide-react";
import { describeExecutionTarget } from "@/lib/computer/execution";
import { localConnectionStatus } from "@/lib/computer/this-pc-status";
import { MenuItem, MenuSection, PopoverMenu, type usePopover } from "@/ui";
import type { ThreadPlace } from "./use-thread-place";

const TITLE = "Where this thread works";

export interface PlaceMenuProps {
  readonly place: ThreadPlace;
  readonly popover: ReturnType<typeof usePopover>["popover"];
}

export function PlaceMenu({ place, popover }: PlaceMenuProps) {
  const { status, execution } = place;
  if (!status) return null;
  const { here } = describeExecutionTarget(execution, status);
  const { paired, deviceName } = status;
  const connection = localConnectionStatus(status) ?? "Connected";
  const closeAndRun = (action?: () => void) => () => {
    popover.onClose();
    action?.();
  };
  return (
    <PopoverMenu label={TITLE} side="top" width={304} {...popover}>
      <MenuSection title={TITLE}>
        <MenuItem
          role="menuitemradio"
          icon={<Cloud />}
          title="Cloud"
          detail="Its own cloud computer"
          selected={!execution}
          onClick={closeAndRun(place.moveToCloud)}
        />
        <MenuItem
          role="menuitemradio"
          icon={<Monitor />}
          title="This PC"
          detail={paired ? `${deviceName} · ${connection}` : `Connect ${deviceName} to Orvane`}
          selected={execution !== undefined && here}
          onClick={closeAndRun(place.moveToThisPc)}
        />
        {execution && !here && (
          <MenuItem
            role="menuitemradio"
            icon={<Monitor />}
            title={execution.deviceName || "Another computer"}
            detail="Open this thread in Orvane Zoravar on that computer"
            wrap
            selected
            onClick={closeAndRun()}
          />
        )}
      </MenuSection>
    </PopoverMenu>
  );
}
