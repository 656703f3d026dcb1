import { Check, X } from "lucide-react";
import { type ReactNode, useEffect, useEffectEvent, useRef } from "react";
import { translate } from "@/lib/language/translate";
import { onPageKey } from "@/lib/overlays/page-keys";
import { PRESENCE_DOT_CLASSES, presenceLabel, presenceOf } from "@/lib/threads/presence";
import { shownMessages } from "@/lib/threads/shown-messages";
import { formatClockTime } from "@/lib/time/clock-time";
import { useDerived } from "@/store/use-derived";
import { IconButton, Spinner } from "@/ui";
import { classNames } from "@/ui/class-names";
import { type ActivityEntry, activityEntries } from "./activity-entries";
import { useDraggedPosition } from "./use-dragged-position";

interface ActivityPanelProps {
  readonly botId: string;
  readonly onClose: () => void;
}

/** A small, draggable, non-modal panel with a live log of a bot's steps. */
export function ActivityPanel({ botId, onClose }: ActivityPanelProps) {
  const { position, startDrag } = useDraggedPosition();
  const bot = useDerived(({ bots }) => {
    const found = bots.find(({ id }) => id === botId);
    if (!found) return undefined;
    const { name, busy, activity } = found;
    const messages = shownMessages(found);
    const presence = presenceOf({ waiting: activity === "waiting-on-you", working: busy, messages });
    return { name, presence, entries: activityEntries(messages) };
  });
  const close = useEffectEvent(onClose);
  useEffect(() => onPageKey(({ key }) => (key === "Escape" ? () => close() : undefined)), []);
  if (!bot) return null;

  const { name, presence, entries } = bot;
  const title = translate("activity.title", { name });
  return (
    <div
      role="dialog"
      aria-label={title}
      style={position}
      className="fixed z-40 flex h-105 max-h-[calc(100dvh-5.5rem)] w-95 max-w-[calc(100vw-2rem)] flex-col rounded-lg bg-card shadow-md"
    >
      <header
        className="flex flex-none cursor-grab touch-none select-none items-center gap-2 border-b py-1 pr-1 pl-3 active:cursor-grabbing"
        onPointerDown={startDrag}
      >
        {presence === "working" ? (
          <Spinner className="size-3.5" />
        ) : (
          <i className={classNames("size-1.5 flex-none rounded-full", PRESENCE_DOT_CLASSES[presence])} />
        )}
        <h2 className="min-w-0 truncate font-medium">{title}</h2>
        <span className="flex-1 truncate text-ink-secondary text-sm">{presenceLabel(presence)}</span>
        <IconButton icon={<X />} label={translate("activity.close")} onClick={onClose} />
      </header>
      <EntryLog entries={entries} />
    </div>
  );
}

/** The log auto-scrolls while it is within this many pixels of the bottom. */
const NEAR_END = 24;

function EntryLog({ entries }: { readonly entries: readonly ActivityEntry[] }) {
  const log = useRef<HTMLOListElement>(null);
  const isFollowing = useRef(true);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the effect must run whenever the entries change
  useEffect(() => {
    if (isFollowing.current) log.current?.scrollTo({ top: log.current.scrollHeight });
  }, [entries]);
  return (
    <ol
      ref={log}
      // biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard can scroll it
      tabIndex={0}
      className="grid min-h-0 flex-1 auto-rows-min grid-cols-[auto_auto_1fr] gap-x-2 overflow-y-auto px-3 py-2 font-mono text-xs -outline-offset-2"
      onScroll={({ currentTarget: { scrollHeight, scrollTop, clientHeight } }) => {
        isFollowing.current = scrollHeight - scrollTop - clientHeight < NEAR_END;
      }}
    >
      {entries.length === 0 && (
        <li className="col-span-3 font-sans text-ink-secondary text-sm">{translate("activity.empty")}</li>
      )}
      {entries.map((entry) => (
        <li key={entry.id} className="col-span-3 grid grid-cols-subgrid py-0.5">
          <time className="text-ink-secondary">{formatClockTime(entry.at)}</time>
          <span className="grid h-4 w-3 place-items-center">{entryIcon(entry)}</span>
          <span
            className={classNames(
              "wrap-break-word min-w-0",
              entry.kind === "error" && "text-danger",
              entry.kind === "asked" && "text-ink-secondary",
            )}
          >
            {truncateText(entry.text)}
            {entry.detail && <span className="block truncate text-ink-secondary">{entry.detail}</span>}
          </span>
        </li>
      ))}
    </ol>
  );
}

function entryIcon({ kind, ok }: ActivityEntry): ReactNode {
  if (kind === "said") return "›";
  if (kind === "asked") return "‹";
  if (kind === "error" || ok === false) return <X className="size-3 text-danger" />;
  return ok ? <Check className="size-3 text-success" /> : <Spinner className="size-3" />;
}

const MAX_TEXT_LENGTH = 220;

function truncateText(text: string): string {
  return text.length > MAX_TEXT_LENGTH ? `${text.slice(0, MAX_TEXT_LENGTH)}…` : text;
}
