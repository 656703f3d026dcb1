import { X } from "lucide-react";
import { type KeyboardEvent, type ReactNode, useId, useRef } from "react";
import { useWindowChrome } from "@/lib/capabilities/use-capabilities";
import { isImeComposing } from "@/lib/keyboard/composition";
import { useLayoutClass } from "@/lib/layout/layout-class";
import { useContentArea } from "@/lib/layout/use-content-area";
import { hasOpenLayer } from "@/lib/overlays/layers";
import { useDispatch } from "@/store";
import { IconButton } from "@/ui";
import { classNames } from "@/ui/class-names";
import { usePanelFocus } from "./use-panel-focus";

interface PanelFrameProps {
  readonly title: string;
  readonly closeLabel: string;
  /** A button before the title. */
  readonly leading?: ReactNode;
  readonly children: ReactNode;
}

/** The side panel of a bot's settings: beside the thread in a wide window, over it in a narrow one. */
export function PanelFrame({ title, closeLabel, leading, children }: PanelFrameProps) {
  const dispatch = useDispatch();
  const chrome = useWindowChrome();
  const layout = useLayoutClass();
  const area = useContentArea();
  const titleId = useId();
  const panel = useRef<HTMLDivElement>(null);
  usePanelFocus(panel);

  const close = () => dispatch({ type: "toggleSettings", open: false });
  function handleKeyDown(event: KeyboardEvent) {
    if (!isUnhandledEscape(event) || hasOpenLayer()) return;
    event.preventDefault();
    close();
  }

  const coversThread = layout !== "zoravar";
  return (
    <div
      ref={panel}
      role="dialog"
      tabIndex={-1}
      aria-labelledby={titleId}
      data-bot-settings
      data-covers-main={coversThread || undefined}
      className={classNames(
        "flex flex-none flex-col bg-panel outline-none",
        coversThread ? "fixed inset-y-0 right-0 z-30" : "w-[min(25rem,42vw)] border-l",
      )}
      style={coversThread ? { left: layout === "phone" ? 0 : area.left } : undefined}
      onKeyDown={handleKeyDown}
    >
      <header className={classNames("flex-none border-b", chrome.padClass)} style={chrome.dragStyle}>
        <div className={classNames("flex h-13.25 items-center gap-2 pr-2.5", leading ? "pl-2.5" : "pl-4")}>
          {leading}
          <h2 id={titleId} className="min-w-0 flex-1 truncate font-semibold">
            {title}
          </h2>
          <IconButton icon={<X />} label={closeLabel} style={chrome.noDragStyle} onClick={close} />
        </div>
      </header>
      {children}
    </div>
  );
}

export function isUnhandledEscape({ key, defaultPrevented, nativeEvent }: KeyboardEvent): boolean {
  return key === "Escape" && !defaultPrevented && !isImeComposing(nativeEvent);
}
