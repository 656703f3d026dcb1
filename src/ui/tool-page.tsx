import { ArrowLeft } from "lucide-react";
import { type CSSProperties, type MouseEvent, type ReactNode, useEffect, useRef } from "react";
import { useCapabilities } from "@/lib/capabilities/use-capabilities";
import { isFocusLost } from "@/lib/overlays/focus";
import { IconButton } from "./button";
import { classNames } from "./class-names";

const DRAGS_WINDOW = { appRegion: "drag" } as CSSProperties;

export interface ToolPageProps {
  readonly title: ReactNode;
  /** Secondary text beside the title, such as a count. */
  readonly detail?: ReactNode;
  /** One line below the title, where there is room for it. */
  readonly description?: string;
  readonly backLabel: string;
  readonly onBack: (click: MouseEvent) => void;
  readonly isBackDisabled?: boolean;
  /** Controls at the end of the header. */
  readonly actions?: ReactNode;
  /** Tabs, search and filters: a row of its own below the header. */
  readonly toolbar?: ReactNode;
  /** The children fill the page and scroll by themselves. */
  readonly isFullWidth?: boolean;
  /** Shown below the content, and does not scroll with it. */
  readonly footer?: ReactNode;
  /** The page is the content of a `ModalLayer`, so it is not the main landmark. */
  readonly isInLayer?: boolean;
  readonly children: ReactNode;
}

const CONTENT_WIDTH = "mx-auto max-w-270";

/**
 * A page that replaces the chat and the sidebar. Its header leaves space for window controls that overlay the page. Its
 * back button takes focus, because the control that opened the page is hidden.
 */
export function ToolPage(props: ToolPageProps) {
  const { title, detail, description, backLabel, onBack, isBackDisabled, actions, toolbar, footer, children } = props;
  const { isFullWidth = false, isInLayer = false } = props;
  const Page = isInLayer ? "div" : "main";
  const { windowChrome } = useCapabilities().capabilities;
  const hasOverlay = windowChrome !== "native";
  const header = useRef<HTMLElement>(null);
  useEffect(() => {
    // A layer takes the focus when it opens. Do not move the focus again, unless it was lost.
    if (!isInLayer || isFocusLost()) header.current?.querySelector("button")?.focus({ preventScroll: true });
  }, [isInLayer]);
  return (
    <Page className="flex min-h-0 min-w-0 flex-1 flex-col bg-app">
      <header
        ref={header}
        className={classNames(
          "flex h-13.5 flex-none items-center gap-3 border-b px-4 phone:gap-2.5 phone:px-2",
          hasOverlay && "[&_:is(a,button,input,select)]:[app-region:no-drag]",
          windowChrome === "mac-inset" && "pl-21.5",
          windowChrome === "win-caption" && "pr-37",
        )}
        style={hasOverlay ? DRAGS_WINDOW : undefined}
      >
        <IconButton icon={<ArrowLeft />} label={backLabel} disabled={isBackDisabled} onClick={onBack} />
        <div className="min-w-0 flex-1">
          <div className="flex items-baseline gap-2.5">
            <h1 className="truncate font-semibold text-xl">{title}</h1>
            {detail && (
              <div className="flex min-w-0 items-center gap-2.5 whitespace-nowrap text-ink-secondary text-sm">
                {detail}
              </div>
            )}
          </div>
          {description && (
            <p title={description} className="truncate text-ink-secondary text-sm phone:hidden">
              {description}
            </p>
          )}
        </div>
        {actions}
      </header>
      {toolbar && (
        <div className="flex flex-none flex-wrap items-center gap-2 border-b px-4 py-2 phone:px-3">{toolbar}</div>
      )}
      {isFullWidth ? (
        children
      ) : (
        <div className="scrollbar-gutter-stable min-h-0 flex-1 overflow-y-auto p-5 phone:p-3">
          <div className={classNames(CONTENT_WIDTH, "flex flex-col gap-4")}>{children}</div>
        </div>
      )}
      {footer && (
        <footer className="flex-none border-t px-5 py-3 phone:px-3">
          <div className={CONTENT_WIDTH}>{footer}</div>
        </footer>
      )}
    </Page>
  );
}
