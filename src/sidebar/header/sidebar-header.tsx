import { PanelLeft, RefreshCw } from "lucide-react";
import type { CSSProperties } from "react";
import { anyExtraModeAvailable } from "@/lib/app-mode/app-mode";
import { currentBrand } from "@/lib/brand/brand";
import { useCapabilities } from "@/lib/capabilities/use-capabilities";
import { translate } from "@/lib/language/translate";
import { useAction } from "@/lib/local-api/use-action";
import { refreshBots } from "@/store/refresh-bots";
import { IconButton, ModeSwitcher } from "@/ui";
import { BrandMark } from "@/ui/brand-mark";
import { classNames } from "@/ui/class-names";
import type { useDensity } from "../density";
import { ActiveThreads, type ActiveThreadsProps } from "../inbox/active-threads";
import { DensityMenu } from "./density-menu";
import { NewMenu } from "./new-menu";

export interface SidebarHeaderProps extends Pick<ActiveThreadsProps, "isPinned" | "onPin"> {
  readonly density: ReturnType<typeof useDensity>;
}

/** The brand mark and the buttons that apply to the whole list. */
export function SidebarHeader({ density, ...pinning }: SidebarHeaderProps) {
  const { windowChrome } = useCapabilities().capabilities;
  const isTile = density.density === "icons";
  const isNamed = density.density === "comfortable";
  const { name } = currentBrand();
  // Without a native title bar, this header is the window's drag region.
  const grip = windowChrome === "native" ? undefined : ({ appRegion: "drag" } as CSSProperties);
  const controls = grip && ({ appRegion: "no-drag" } as CSSProperties);
  return (
    <header
      style={grip}
      className={classNames(
        "flex-none items-center",
        isTile ? "grid grid-cols-[auto_auto] justify-center gap-1 py-3.25" : "flex h-13.5 gap-px pr-2.5 pl-4.5",
        windowChrome === "mac-inset" && "mt-7",
      )}
    >
      {anyExtraModeAvailable() ? (
        <span className={isTile ? "grid place-items-center" : "-ml-1.5 flex min-w-0 flex-1"}>
          <ModeSwitcher mode="orvane" showName={isNamed} style={controls} />
        </span>
      ) : (
        <span title={name} className={isTile ? "grid place-items-center" : "flex min-w-0 flex-1 items-center gap-2.25"}>
          <BrandMark className="size-5 flex-none" />
          {isNamed && <span className="truncate font-semibold">{name}</span>}
        </span>
      )}
      <span style={controls} className={isTile ? "contents" : "flex items-center gap-px"}>
        <IconButton
          icon={<PanelLeft />}
          label={translate(isTile ? "sidebar.density.expand" : "sidebar.density.collapseAria")}
          hint={isTile ? undefined : translate("sidebar.density.collapse")}
          onClick={density.toggle}
        />
        <DensityMenu opensBeside={isTile} density={density.density} onChoose={density.choose} />
        <ActiveThreads opensBeside={isTile} {...pinning} />
        <RefreshButton />
        <NewMenu opensBeside={isTile} />
      </span>
    </header>
  );
}

function RefreshButton() {
  const { isRunning, run } = useAction();
  return (
    <IconButton
      icon={<RefreshCw />}
      label={translate("sidebar.refresh")}
      busy={isRunning}
      onClick={() => void run(refreshBots)}
    />
  );
}
