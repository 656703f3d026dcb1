import type { ReactNode } from "react";
import { useWindowChrome } from "@/lib/capabilities/use-capabilities";
import { classNames } from "./class-names";

interface ConversationHeaderProps {
  /** The conversation's name, avatar and status. */
  readonly children: ReactNode;
  /** Buttons at the end of the header. They stay clear of window controls that overlay the page. */
  readonly controls?: ReactNode;
}

/** The header of a chat or a room. Set the CSS variable `--line` to the colour of its bottom border. */
export function ConversationHeader({ children, controls }: ConversationHeaderProps) {
  const chrome = useWindowChrome();
  return (
    <header
      className={classNames(
        "@container flex min-h-13.5 flex-none items-center gap-2.25 border-b-2 border-b-(--line)",
        chrome.padClass,
      )}
      style={chrome.dragStyle}
    >
      <div className="flex min-w-0 flex-1 items-center gap-2.25 pl-4 phone:pl-2" style={chrome.noDragStyle}>
        {children}
      </div>
      <div className="flex flex-none items-center gap-1 pr-4 phone:pr-2" style={chrome.controlsShiftStyle}>
        {controls}
      </div>
    </header>
  );
}
