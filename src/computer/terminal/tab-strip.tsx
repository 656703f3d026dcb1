import { Plus, X } from "lucide-react";
import { useEffect, useRef } from "react";
import { IconButton } from "@/ui";
import { classNames } from "@/ui/class-names";
import type { TabAction, TabList, TerminalStatus, TerminalTab } from "./tab-list";

const DOTS: Readonly<Record<TerminalStatus, string>> = {
  starting: "animate-breathe bg-accent",
  connected: "bg-success",
  closed: "bg-control",
  error: "bg-control",
};

const MIDDLE_BUTTON = 1;

type Dispatch = (action: TabAction) => void;

export function TabStrip({ list, dispatch }: { readonly list: TabList; readonly dispatch: Dispatch }) {
  return (
    <div className="flex flex-none items-center px-1.5 py-0.5">
      {/* A tab list may contain only tabs, so it owns them by id and leaves their close buttons outside. */}
      <div role="tablist" aria-label="Terminals" aria-owns={list.tabs.map(elementId).join(" ")} />
      <div className="flex min-w-0 gap-0.5 overflow-x-auto p-1 [scrollbar-width:none]">
        {list.tabs.map((tab) => (
          <Tab key={tab.id} tab={tab} isActive={tab.id === list.activeId} dispatch={dispatch} />
        ))}
      </div>
      <IconButton
        icon={<Plus />}
        label="New terminal"
        hint="New terminal (Ctrl+Shift+T)"
        onClick={() => dispatch({ type: "new" })}
      />
    </div>
  );
}

function Tab({ tab, isActive, dispatch }: { tab: TerminalTab; isActive: boolean; dispatch: Dispatch }) {
  const { id, title, status, detail } = tab;
  const element = useRef<HTMLDivElement>(null);
  useEffect(() => {
    if (isActive) element.current?.scrollIntoView({ block: "nearest", inline: "nearest" });
  }, [isActive]);
  const close = () => dispatch({ type: "close", id });
  return (
    <div
      ref={element}
      className={classNames(
        "group flex max-w-44 flex-none items-center rounded-md transition-colors",
        isActive ? "bg-raised" : "text-ink-secondary hover:bg-raised",
      )}
    >
      <button
        type="button"
        role="tab"
        id={elementId(tab)}
        aria-selected={isActive}
        title={detail ? `${title} — ${detail}` : title}
        className="flex h-control min-w-0 items-center gap-2 rounded-md pl-2.5"
        onClick={() => dispatch({ type: "activate", id })}
        onAuxClick={({ button }) => button === MIDDLE_BUTTON && close()}
      >
        <span className={classNames("size-1.5 flex-none rounded-full", DOTS[status])} />
        <span className="truncate font-mono text-sm">{title}</span>
      </button>
      <IconButton
        icon={<X className="size-3" />}
        label={`Close ${title}`}
        hint="Close (Ctrl+Shift+W)"
        className={classNames(!isActive && "not-pointer-coarse:opacity-0 focus:opacity-100 group-hover:opacity-100")}
        onClick={close}
      />
    </div>
  );
}

export function elementId({ id }: Pick<TerminalTab, "id">): string {
  return `terminal-tab-${id}`;
}
