import { PanelLeft } from "lucide-react";
import type { CSSProperties } from "react";
import { currentBrand } from "@/lib/brand/brand";
import { useCapabilities } from "@/lib/capabilities/use-capabilities";
import { translate } from "@/lib/language/translate";
import { IconButton } from "@/ui";
import { BrandMark } from "@/ui/brand-mark";
import { classNames } from "@/ui/class-names";
import type { useDensity } from "../density";
import { ActiveThreads, type ActiveThreadsProps } from "../inbox/active-threads";
import { DensityMenu } from "./density-menu";
import { NewMenu } from "./new-menu";
import { RefreshButton } from "./refresh-button";

export interface SidebarHeaderProps extends Pick<ActiveThreadsProps, "isPinned" | "onPin"> {
  /** Missing on the phone, where the list has all the width. */
  readonly density: ReturnType<typeof useDensity> | undefined;
}

/** Whose app this is, and what concerns the whole list. */
export function SidebarHeader({ density, ...pinning }: SidebarHeaderProps) {
  const { windowChrome } = useCapabilities().capabilities;
  const isTile = density?.density === "icons";
  const isNamed = !density || density.density === "comfortable";
  const { name } = currentBrand();
  // Where the window has no title bar of its own, it is moved by this one.
  const grip = windowChrome === "native" ? undefined : ({ appRegion: "drag" } as CSSProperties);
  const controls = grip && ({ appRegion: "no-drag" } as CSSProperties);
  return (
    <header
      style={grip}
      className={classNames(
        "flex-none items-center",
        isTile
          ? "grid grid-cols-[auto_auto] justify-center gap-1 py-3.25"
          : "flex h-13.5 gap-px pr-2.5 pl-4.5 phone:h-16",
        windowChrome === "mac-inset" && "mt-7",
      )}
    >
      <span title={name} className={isTile ? "grid place-items-center" : "flex min-w-0 flex-1 items-center gap-2.25"}>
        <BrandMark className="size-5 flex-none" />
        {isNamed && <span className="truncate font-semibold phone:text-2xl">{name}</span>}
      </span>
      <span style={controls} className={isTile ? "contents" : "flex items-center gap-px"}>
        {density && (
          <IconButton
            icon={<PanelLeft />}
            label={translate(isTile ? "sidebar.density.expand" : "sidebar.density.collapseAria")}
            hint={isTile ? undefined : translate("sidebar.density.collapse")}
            onClick={density.toggle}
          />
        )}
        {density && <DensityMenu opensBeside={isTile} density={density.density} onChoose={density.choose} />}
        <ActiveThreads opensBeside={isTile} {...pinning} />
        <RefreshButton />
        <NewMenu opensBeside={isTile} />
      </span>
    </header>
  );
}
