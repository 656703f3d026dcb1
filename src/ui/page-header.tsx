import { ArrowLeft } from "lucide-react";
import { type CSSProperties, type ReactNode, useEffect, useRef } from "react";
import { useCapabilities } from "@/lib/capabilities/use-capabilities";
import { IconButton } from "./button";
import { classNames } from "./class-names";

const DRAGS_WINDOW = { appRegion: "drag" } as CSSProperties;

export interface PageHeaderProps {
  readonly title: ReactNode;
  /** Secondary text beside the title. */
  readonly detail?: ReactNode;
  readonly backLabel: string;
  readonly onBack: () => void;
  /** Controls at the end of the header's first row. */
  readonly actions?: ReactNode;
  /** Further rows of the header. */
  readonly children?: ReactNode;
}

/**
 * The header of a page that replaces the chat and the sidebar. It leaves space for window controls that overlay the
 * page. Its back button takes focus, because the control that opened the page is hidden.
 */
export function PageHeader({ title, detail, backLabel, onBack, actions, children }: PageHeaderProps) {
  const { windowChrome } = useCapabilities().capabilities;
  const hasOverlay = windowChrome !== "native";
  const header = useRef<HTMLElement>(null);
  useEffect(() => header.current?.querySelector("button")?.focus({ preventScroll: true }), []);
  return (
    <header
      ref={header}
      className={classNames(
        "flex flex-none flex-col gap-2 border-b px-4 py-2.5 phone:px-2",
        hasOverlay && "[&_:is(a,button,input,select)]:[app-region:no-drag]",
        windowChrome === "mac-inset" && "pl-21.5",
      )}
      style={hasOverlay ? DRAGS_WINDOW : undefined}
    >
      <div
        className={classNames(
          "flex min-h-button flex-wrap items-center gap-x-3 gap-y-2",
          windowChrome === "win-caption" && "pr-33",
        )}
      >
        <IconButton icon={<ArrowLeft />} label={backLabel} onClick={onBack} />
        <h1 className="flex items-center gap-2 font-semibold text-xl">{title}</h1>
        {detail}
        {actions}
      </div>
      {children}
    </header>
  );
}
