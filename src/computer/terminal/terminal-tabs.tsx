import { useEffect, useState } from "react";
import { useObservable } from "@/lib/observable/observable";
import { onPageKey } from "@/lib/overlays/page-keys";
import type { Bot } from "@/lib/records/bot";
import type { TerminalTab } from "./tab-list";
import { elementId, TabStrip } from "./tab-strip";
import { type TerminalShortcut, terminalShortcut } from "./terminal-keys";
import { TERMINAL_BACKGROUND } from "./terminal-options";
import { TerminalSession } from "./terminal-session";
import { shellsOf } from "./thread-shells";

interface TerminalTabsProps {
  readonly bot: Pick<Bot, "id" | "threadId">;
  readonly visible: boolean;
  readonly isFullScreen: boolean;
}

/** The shells on the computer of the bot's current thread. Key it by thread. */
export function TerminalTabs({ bot, visible, isFullScreen }: TerminalTabsProps) {
  const [shells] = useState(() => shellsOf({ botId: bot.id, threadId: bot.threadId }));
  const { dispatch } = shells;
  const list = useObservable(shells.tabs);
  const { tabs, activeId } = list;
  const active = tabs.find(({ id }) => id === activeId);
  useEffect(() => () => shells.closeEnded(), [shells]);

  // Listens on the whole page, because the browser closes the window on Ctrl+Shift+W if focus has just left the
  // terminal.
  useEffect(() => {
    if (!visible) return undefined;
    function runShortcut(shortcut: TerminalShortcut) {
      if (shortcut === "leave") document.getElementById(elementId({ id: activeId }))?.focus();
      else dispatch(shortcut === "close" ? { type: "close", id: activeId } : { type: shortcut });
    }
    return onPageKey((event) => {
      const shortcut = terminalShortcut(event);
      return shortcut && (() => runShortcut(shortcut));
    });
  }, [visible, activeId, dispatch]);

  return (
    <div hidden={!visible} className="flex min-h-0 flex-1 flex-col">
      <TabStrip list={list} dispatch={dispatch} />
      <div className="relative isolate min-h-0 flex-1" style={{ background: TERMINAL_BACKGROUND }}>
        {tabs.map((tab) => (
          <TerminalSession
            key={tab.id}
            shells={shells}
            tab={tab}
            visible={visible && tab.id === activeId}
            isFullScreen={isFullScreen}
          />
        ))}
      </div>
      <div className="flex h-7 flex-none items-center gap-4 px-3 text-ink-secondary text-xs">
        <span role="status" className="min-w-0 flex-1 truncate font-mono">
          {active && statusText(active)}
        </span>
        <span className="@max-[30rem]:hidden">Ctrl+C copy · Ctrl+V paste · right-click copy/paste</span>
      </div>
    </div>
  );
}

function statusText({ status, detail }: TerminalTab): string {
  if (status === "starting") return "starting…";
  return detail || (status === "connected" ? "connected" : "shell closed");
}
