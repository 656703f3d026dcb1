import { Maximize2, Minimize2, Settings, X } from "lucide-react";
import type { ReactNode } from "react";
import { useWindowChrome } from "@/lib/capabilities/use-capabilities";
import { translate } from "@/lib/language/translate";
import { useDispatch } from "@/store";
import { IconButton } from "@/ui";
import { classNames } from "@/ui/class-names";

interface PanelHeaderProps {
  /** Whether the user has expanded the panel; undefined if the window is too narrow to offer that. */
  readonly isExpanded: boolean | undefined;
  readonly onExpand: (isExpanded: boolean) => void;
  /** The tab strip. */
  readonly children: ReactNode;
}

export function PanelHeader({ isExpanded, onExpand, children }: PanelHeaderProps) {
  const dispatch = useDispatch();
  const chrome = useWindowChrome();
  const close = () => dispatch({ type: "toggleComputer", open: false });
  function openSettings() {
    close();
    dispatch({ type: "toggleSettings", open: true, section: "access" });
  }
  return (
    <header
      className={classNames("flex min-h-13.5 flex-none items-center justify-between border-b px-2.5", chrome.padClass)}
      style={chrome.dragStyle}
    >
      <div className="flex min-w-0 items-center gap-0.5" style={chrome.noDragStyle}>
        <IconButton icon={<Settings />} label={translate("computer.botSettings")} onClick={openSettings} />
        {isExpanded !== undefined && (
          <IconButton
            icon={isExpanded ? <Minimize2 /> : <Maximize2 />}
            label={translate(isExpanded ? "computer.fullscreenExit" : "computer.fullscreen")}
            pressed={isExpanded}
            onClick={() => onExpand(!isExpanded)}
          />
        )}
        {children}
      </div>
      <IconButton
        icon={<X />}
        label={translate(isExpanded ? "computer.fullscreenExit" : "computer.close")}
        style={chrome.noDragStyle}
        onClick={isExpanded ? () => onExpand(false) : close}
      />
    </header>
  );
}
