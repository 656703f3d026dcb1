import type { RoomMessage } from "@shared/rooms/cloud-rooms";
import { sessionDisplayName } from "@shared/rooms/session-label";
import { ArrowDown } from "lucide-react";
import { Fragment, type ReactNode, type RefObject, useEffect, useLayoutEffect, useMemo, useRef, useState } from "react";
import { translate } from "@/lib/language/translate";
import { Button } from "@/ui";
import { classNames } from "@/ui/class-names";
import type { RoomParticipants } from "../people/room-participants";
import type { MentionTarget } from "../room-text/link-mentions";
import { groupRoomMessagesByDay, type RoomDay } from "./message-days";
import { RoomMessageRow } from "./message-row";
import { formatRoomDate, roomDayLabel } from "./room-dates";
import { paintRoomSearchHighlights, type RoomSearchState } from "./room-search";

export interface RoomMessageListProps {
  /** The messages in ascending order. Unchanged ones must keep their object identity, because the rows are memoised. */
  readonly messages: readonly RoomMessage[];
  readonly participants: RoomParticipants;
  /** Whether the list is scrolled to its end, and so follows new messages. Set it to true before sending. */
  readonly atBottomRef: RefObject<boolean>;
  /** Content that is rendered above the messages. */
  readonly above: ReactNode;
  readonly isBubbles: boolean;
  readonly hasDays?: boolean;
  /** The number of the first message that was unread on opening. */
  readonly newFromSeq?: number;
  readonly search?: RoomSearchState;
  /** Opens the thread of a message. Must be memoised, because the rows are. */
  readonly onOpenThread?: (seq: number) => void;
}

/** The list counts as scrolled to its end within this distance from it. */
const ROOM_NEAR_BOTTOM_PX = 120;

/** The messages of a room or of a thread in it. */
export function RoomMessageList(props: RoomMessageListProps) {
  const { messages, participants, atBottomRef, above, isBubbles, hasDays = true, newFromSeq, search } = props;
  const scroller = useRef<HTMLDivElement>(null);
  const [isAtBottom, setAtBottom] = useState(true);
  const days = useMemo(() => groupRoomMessagesByDay(messages), [messages]);
  const targets = useTargetsWithFormerBots(participants.targets, messages);
  const newMessage = newFromSeq === undefined ? undefined : messages.find(({ seq }) => seq >= newFromSeq);

  function updateAtBottom() {
    const view = scroller.current;
    if (!view) return;
    atBottomRef.current = view.scrollHeight - view.scrollTop - view.clientHeight < ROOM_NEAR_BOTTOM_PX;
    setAtBottom(atBottomRef.current);
  }
  const last = useRef({ top: 0, height: 0 });
  function handleScroll() {
    const { scrollTop: top = 0, clientHeight: height = 0 } = scroller.current ?? {};
    // The list also moves up when the view grows, for example because the answering bar has closed. Ignore that.
    const isScrolledUp = top < last.current.top && height <= last.current.height;
    last.current = { top, height };
    // The event may come after the list has grown but before it has scrolled to its new end. Only the user scrolls up,
    // so after any other scroll, a list that was at its end still counts as being there.
    if (atBottomRef.current && !isScrolledUp) setAtBottom(true);
    else updateAtBottom();
  }
  useScrollPosition(scroller, messages, atBottomRef, updateAtBottom);

  const current = search?.current;
  useEffect(() => {
    const row = current === undefined ? undefined : scroller.current?.querySelector(`[data-seq="${current}"]`);
    const view = scroller.current;
    if (!row || !view) return;
    row.scrollIntoView({ block: row.clientHeight > view.clientHeight ? "start" : "center" });
  }, [current]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the marks belong to the text that these render
  useEffect(
    () => (search && scroller.current ? paintRoomSearchHighlights(scroller.current, search) : undefined),
    [search, messages, participants],
  );

  return (
    <div className="relative flex min-h-0 flex-1 flex-col">
      <div
        ref={scroller}
        className="min-h-0 flex-1 overflow-y-auto overflow-x-hidden overscroll-contain px-4 [overflow-anchor:none] phone:px-3"
        onScroll={handleScroll}
      >
        <div
          className={classNames(
            "mx-auto w-full max-w-176 pb-4",
            messages.length === 0 && "flex min-h-full flex-col justify-center",
          )}
        >
          {above}
          <ol aria-label={translate("rooms.messages")}>
            {days.map((day) => (
              <Fragment key={day.key}>
                {hasDays && <DayLabel day={day} isBubbles={isBubbles} />}
                {day.items.map(({ message, continuation }) => {
                  const { seq, sender_kind, sender_user_id, sender_session_id } = message;
                  const isNew = message === newMessage;
                  return (
                    <Fragment key={seq}>
                      {isNew && <NewMarker />}
                      <RoomMessageRow
                        message={message}
                        continuation={continuation && !isNew}
                        bot={participants.botOf(sender_session_id)}
                        targets={targets}
                        isBubble={isBubbles}
                        isOwn={sender_kind === "member" && sender_user_id === participants.userId}
                        hit={search?.hits.has(seq) ? (seq === current ? "current" : "hit") : undefined}
                        onOpenThread={props.onOpenThread}
                      />
                    </Fragment>
                  );
                })}
              </Fragment>
            ))}
          </ol>
        </div>
      </div>
      {!isAtBottom && (
        <Button
          icon={<ArrowDown className="size-3.5" />}
          className="-translate-x-1/2 absolute bottom-3 left-1/2 select-none bg-card! shadow-md"
          onClick={() => {
            scroller.current?.scrollTo({ top: scroller.current.scrollHeight });
            updateAtBottom();
          }}
        >
          {translate("rooms.jumpToLatest")}
        </Button>
      )}
    </div>
  );
}

/** Adds the bots that have written here but left the room. Messages mention them by id, which would show instead. */
function useTargetsWithFormerBots(targets: readonly MentionTarget[], messages: readonly RoomMessage[]) {
  const known = new Set(targets.flatMap(({ ids }) => ids));
  const former = new Map<string, string>();
  for (const { sender_session_id: id, sender_label } of messages) {
    if (id && !known.has(id)) former.set(id, sessionDisplayName(sender_label).name);
  }
  // The rows are memoised, so the targets keep their identity while the names are the same.
  const names = JSON.stringify([...former]);
  return useMemo(() => {
    const entries: [string, string][] = JSON.parse(names);
    return [...targets, ...entries.map(([id, label]): MentionTarget => ({ ids: [id], names: [], label }))];
  }, [targets, names]);
}

/**
 * Opens the list at the "New" marker, or at its end if there is none. Keeps the list there while it grows, and keeps
 * the reading position when older messages are added above.
 */
function useScrollPosition(
  scroller: RefObject<HTMLDivElement | null>,
  messages: readonly RoomMessage[],
  atBottomRef: RefObject<boolean>,
  onPlaced: () => void,
): void {
  const known = useRef<{ readonly firstSeq: number; readonly height: number }>(null);
  useLayoutEffect(() => {
    const view = scroller.current;
    const firstSeq = messages[0]?.seq;
    if (!view || firstSeq === undefined) return;
    if (!known.current) {
      const marker = view.querySelector("[data-new-marker]");
      const offset = marker ? marker.getBoundingClientRect().top - view.getBoundingClientRect().top : undefined;
      view.scrollTop = offset === undefined ? view.scrollHeight : offset - view.clientHeight / 3;
      if (marker) onPlaced();
    } else if (firstSeq < known.current.firstSeq) view.scrollTop += view.scrollHeight - known.current.height;
    known.current = { firstSeq, height: view.scrollHeight };
  });
  useEffect(() => {
    const view = scroller.current;
    const content = view?.firstElementChild;
    if (!view || !content) return undefined;
    let isObserving = false;
    const follow = new ResizeObserver(() => {
      // The observer's first call only reports the initial sizes, and must not scroll: the list may have opened at the
      // "New" marker, close to its end.
      if (isObserving && atBottomRef.current) view.scrollTop = view.scrollHeight;
      isObserving = true;
    });
    follow.observe(view);
    follow.observe(content);
    return () => follow.disconnect();
  }, [scroller, atBottomRef]);
}

function DayLabel({ day, isBubbles }: { readonly day: RoomDay; readonly isBubbles: boolean }) {
  const label = roomDayLabel(day.start);
  if (isBubbles) {
    const first = day.items[0]?.message.created_at ?? day.start;
    return (
      <li className="pt-5 pb-1 text-center text-ink-secondary text-xs">
        {label} {formatRoomDate(first, "time")}
      </li>
    );
  }
  return (
    <>
      {/* The line stays where the day begins; only its label remains in sight. */}
      <li aria-hidden="true" className="mt-6 border-t" />
      <li className="sticky top-2 z-2 -mt-3 mb-3 flex justify-center">
        {/* All labels stick at the same place, so a short one must cover a longer one behind it. */}
        <span className="min-w-52 rounded-full bg-card px-3 py-1 text-center text-ink-secondary text-xs inset-ring inset-ring-hairline">
          {label}
        </span>
      </li>
    </>
  );
}

function NewMarker() {
  const label = translate("rooms.new");
  return (
    <li data-new-marker="" className="flex items-center gap-2 py-2">
      <hr aria-label={label} className="flex-1 border-accent" />
      <span aria-hidden="true" className="rounded-full bg-accent px-2 font-semibold text-2xs text-accent-ink">
        {label}
      </span>
    </li>
  );
}
