import type { CSSProperties, ReactNode } from "react";
import { useCapabilities } from "@/lib/capabilities/use-capabilities";
import { IconButton, ModeSwitcher } from "@/ui";
import type { IconButtonProps } from "@/ui/button";
import { classNames } from "@/ui/class-names";

interface HeaderBarProps {
  readonly left?: ReactNode;
  readonly centre?: ReactNode;
  readonly right?: ReactNode;
}

export function HeaderBar({ left, centre, right }: HeaderBarProps) {
  const { macInset, winCaption, dragStyle, noDragStyle } = useDesignWindowChrome();
  return (
    <header
      className={classNames(
        // A window on half of a small screen is narrower than the toolbar, which then wraps.
        "flex min-h-11 flex-none gap-x-3 border-b bg-panel max-[839px]:flex-wrap",
        macInset ? "pl-20" : "pl-3",
        winCaption ? "pr-36" : "pr-2",
      )}
    >
      <div style={dragStyle} className="flex min-w-0 flex-1 items-center max-[839px]:flex-auto">
        <div style={noDragStyle} className="flex min-w-0 items-center gap-2">
          <span className="flex-none">
            <ModeSwitcher mode="design" />
          </span>
          {left}
        </div>
      </div>
      <div style={noDragStyle} className="flex flex-none items-center gap-0.5">
        {centre}
      </div>
      <div style={dragStyle} className="flex items-center justify-end min-[1100px]:flex-1">
        <div style={noDragStyle} className="flex items-center gap-0.5">
          {right}
        </div>
      </div>
    </header>
  );
}

const DRAG_REGIONS = {
  dragStyle: { appRegion: "drag" } as CSSProperties,
  noDragStyle: { appRegion: "no-drag" } as CSSProperties,
};

/** Without a native title bar, lets the user drag the window by the header, and leaves space for the window buttons. */
function useDesignWindowChrome() {
  const { windowChrome } = useCapabilities().capabilities;
  const regions: Partial<typeof DRAG_REGIONS> = windowChrome === "native" ? {} : DRAG_REGIONS;
  return { macInset: windowChrome === "mac-inset", winCaption: windowChrome === "win-caption", ...regions };
}

interface ToolbarButtonProps extends Omit<IconButtonProps, "pressed" | "size"> {
  readonly shortcut?: string;
  /** Whether a toggle button is pressed. Leave this undefined for other buttons. */
  readonly active?: boolean;
}

export function ToolbarButton({ label, shortcut, active, ...buttonProps }: ToolbarButtonProps) {
  return (
    <IconButton size="large" label={shortcut ? `${label} (${shortcut})` : label} pressed={active} {...buttonProps} />
  );
}

export function ToolbarSeparator() {
  return <span className="mx-1.5 h-4 w-px flex-none bg-hairline max-[1050px]:hidden" />;
}
