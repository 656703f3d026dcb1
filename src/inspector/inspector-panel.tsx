import { RotateCw, X } from "lucide-react";
import { useCallback, useDeferredValue, useEffect, useLayoutEffect, useMemo, useRef, useState } from "react";
import { useWindowChrome } from "@/lib/capabilities/use-capabilities";
import { translate } from "@/lib/language/translate";
import { useObservable } from "@/lib/observable/observable";
import { onPageKey } from "@/lib/overlays/page-keys";
import type { Bot } from "@/lib/records/bot";
import { activeBranch } from "@/lib/threads/active-branch";
import { useDispatch } from "@/store";
import { ErrorLine, IconButton, SegmentedControl } from "@/ui";
import { classNames } from "@/ui/class-names";
import { EventLog } from "./event-log";
import { type InspectorEntry, type InspectorLine, type InspectorLog, inspectorRows } from "./inspector-log";
import { InspectorRow } from "./inspector-row";
import { runStepsOf } from "./run-steps";
import { RunTimeline } from "./run-timeline";

type Tab = "run" | "events" | "raw";

const KINDS = { events: "runtime", raw: "native" } as const;
const EMPTY = {
  events: "No runtime events for this thread yet.",
  raw: "No native protocol messages recorded for this thread yet.",
};

/**
 * What happened in a bot's thread, for developers. Use the thread's id as the React key, because the panel follows the
 * events of one thread.
 */
export function InspectorPanel({ bot }: { readonly bot: Bot }) {
  const dispatch = useDispatch();
  const chrome = useWindowChrome();
  const [tab, setTab] = useState<Tab>("run");
  const [openKeys, setOpenKeys] = useState<ReadonlySet<string>>(new Set());
  const [events] = useState(() => new EventLog(bot.threadId));
  useEffect(() => events.keepCurrent(), [events]);
  const close = useCallback(() => dispatch({ type: "toggleInspector", open: false }), [dispatch]);
  useEffect(() => onPageKey(({ key }) => (key === "Escape" ? close : undefined)), [close]);
  // Deferred, because a reply has many events a second.
  const { log, error } = useDeferredValue(useObservable(events));
  const toggle = useCallback((key: string) => setOpenKeys((keys) => withToggledKey(keys, key)), []);
  const tabs = [
    { value: "run", label: translate("inspector.run.title") },
    { value: "events", label: "Events" },
    { value: "raw", label: "Raw" },
  ] as const;
  return (
    <aside
      aria-label={translate("chat.inspector")}
      className="flex w-[min(460px,45vw)] flex-none flex-col border-l bg-panel max-md:fixed max-md:inset-0 max-md:z-30 max-md:w-auto"
    >
      <header
        className={classNames("flex min-h-13.5 flex-none items-center gap-2 border-b px-4 py-2", chrome.padClass)}
        style={chrome.dragStyle}
      >
        <h2 className="min-w-0 flex-1 truncate font-semibold">{translate("chat.inspector")}</h2>
        <IconButton icon={<X />} label="Close the Inspector" style={chrome.noDragStyle} onClick={close} />
      </header>
      <div className="flex-none px-4 pt-3">
        <SegmentedControl<Tab>
          role="tablist"
          variant="dense"
          label={translate("inspector.views")}
          options={tabs}
          value={tab}
          onChange={setTab}
        />
      </div>
      {tab === "run" ? (
        <RunTab bot={bot} />
      ) : (
        <>
          <div className="flex flex-none items-center gap-2 py-1.5 pr-3 pl-4 text-ink-secondary text-sm">
            <span className="min-w-0 flex-1">{(log || !error) && countText(log, KINDS[tab])}</span>
            <IconButton icon={<RotateCw />} label="Reload from disk" onClick={() => void events.reload()} />
          </div>
          <div className="flex-none px-4 pb-2 empty:hidden">
            <ErrorLine text={error && `couldn't load: ${error}`} />
          </div>
          <EntryList key={tab} tab={tab} log={log} openKeys={openKeys} onToggle={toggle} />
        </>
      )}
    </aside>
  );
}

function RunTab({ bot: { messages, activeLeafId } }: { readonly bot: Bot }) {
  const steps = useMemo(() => runStepsOf(activeBranch({ messages, activeLeafId })), [messages, activeLeafId]);
  return <RunTimeline events={steps} />;
}

function withToggledKey(keys: ReadonlySet<string>, key: string): ReadonlySet<string> {
  const changed = new Set(keys);
  if (!changed.delete(key)) changed.add(key);
  return changed;
}

function countText(log: InspectorLog | undefined, kind: InspectorEntry["kind"]): string {
  if (!log) return "loading…";
  const loaded = log.entries.filter((entry) => entry.kind === kind).length;
  return loaded < log.total[kind] ? `last ${loaded} of ${log.total[kind]}` : `${loaded} entries`;
}

interface EntryListProps {
  readonly log?: InspectorLog;
  readonly tab: Exclude<Tab, "run">;
  readonly openKeys: ReadonlySet<string>;
  readonly onToggle: (key: string) => void;
}

/** The list scrolls along with new entries while it is within this distance of its end. */
const FOLLOW_WITHIN_PX = 40;

function EntryList({ tab, log, openKeys, onToggle }: EntryListProps) {
  const list = useRef<HTMLDivElement>(null);
  const isFollowing = useRef(true);
  const lines = useMemo(
    (): readonly InspectorLine[] => inspectorRows(log?.entries.filter(({ kind }) => kind === KINDS[tab]) ?? []),
    [log, tab],
  );
  // biome-ignore lint/correctness/useExhaustiveDependencies: new lines make the list longer
  useLayoutEffect(() => {
    if (isFollowing.current) list.current?.scrollTo({ top: list.current.scrollHeight });
  }, [lines]);
  return (
    <div
      ref={list}
      role="tabpanel"
      aria-label={tab === "events" ? "Events" : "Raw"}
      // biome-ignore lint/a11y/noNoninteractiveTabindex: it must be focusable to scroll by keyboard
      tabIndex={0}
      className="min-h-0 flex-1 overflow-y-auto border-t -outline-offset-2"
      onScroll={({ currentTarget: { scrollHeight, scrollTop, clientHeight } }) => {
        isFollowing.current = scrollHeight - scrollTop - clientHeight < FOLLOW_WITHIN_PX;
      }}
    >
      {log && lines.length === 0 && <p className="p-4 text-ink-secondary">{EMPTY[tab]}</p>}
      {lines.map((line) => (
        <InspectorRow key={line.key} row={line} open={openKeys.has(line.key)} onToggle={onToggle} />
      ))}
    </div>
  );
}
