import { ArrowDown } from "lucide-react";
import { type ReactNode, useEffect, useEffectEvent, useLayoutEffect, useMemo, useState } from "react";
import { isOwnUserMessage } from "@/lib/conversation/peer-message";
import { translate } from "@/lib/language/translate";
import type { ChatMessage } from "@/lib/records/message";
import { useAppStore, useDispatch } from "@/store";
import { Button } from "@/ui";
import { classNames } from "@/ui/class-names";
import { EarlierMessages } from "./earlier-messages";
import { NearnessContext } from "./nearness";
import { leavesFocusToThread } from "./thread-focus";
import {
  latestWindow,
  sliceTranscriptWindow,
  TRANSCRIPT_WINDOW,
  windowAround,
  withEarlierMessages,
  withLaterMessages,
} from "./transcript-window";
import { useFocusMessage } from "./use-focus-message";
import { useReadingPlace } from "./use-reading-place";

/** A history that arrives late holds only what was written longer ago. */
const JUST_WRITTEN_MS = 3000;

/** The part of a transcript that is drawn, and how it is read. */
export interface TranscriptView {
  readonly visible: readonly ChatMessage[];
  /** The message before them, while it is hidden. */
  readonly before?: ChatMessage;
  readonly isFollowing: boolean;
  /** The message that is about to be shown: the group around it opens. */
  readonly focusedId?: string;
}

export interface TranscriptColumnProps {
  readonly label: string;
  readonly threadId: string;
  readonly messages: readonly ChatMessage[];
  /** There are older messages that have not been loaded. */
  readonly hasMore: boolean;
  /** What stands below all messages, drawn or not. */
  readonly below?: ReactNode;
  readonly children: (view: TranscriptView) => ReactNode;
}

/** The scrolling column of a thread: it draws a part of the messages, more as the reader gets there. One for each thread. */
export function TranscriptColumn({ label, threadId, messages, hasMore, below, children }: TranscriptColumnProps) {
  const dispatch = useDispatch();
  const { column, content, place, nearness, isFollowing, isFar } = useReadingPlace();
  const [window, setWindow] = useState(() => latestWindow(messages));
  if (!window && messages.length > 0) setWindow(latestWindow(messages));
  const { visible, hiddenCount, laterCount } = useMemo(
    () => sliceTranscriptWindow(messages, window),
    [messages, window],
  );
  useLayoutEffect(() => place.current?.setCutShort(laterCount > 0), [place, laterCount]);

  const isLoading = useAppStore(({ loadingOlder }) => loadingOlder[threadId] === true);
  const firstId = messages[0]?.id;
  /** The first message when older ones were last asked for. If it still is, none came. */
  const [askedAt, setAskedAt] = useState<string>();
  function showEarlier() {
    if (hiddenCount > 0 && window) {
      setWindow(withEarlierMessages(messages, window));
    } else if (hasMore && !isLoading) {
      setAskedAt(firstId);
      dispatch({ type: "loadOlderMessages", threadId });
    }
  }
  const hasEarlier = hiddenCount > 0 || hasMore;
  const waitsForWish = hiddenCount === 0 && askedAt === firstId;
  const earlierState = isLoading ? "loading" : waitsForWish ? "failed" : "waiting";

  const focusedId = useFocusMessage({
    threadId,
    messages,
    place,
    draw(index) {
      const isDrawn = index >= hiddenCount && index < messages.length - laterCount;
      if (!isDrawn) setWindow(windowAround(messages, index));
      return isDrawn;
    },
  });

  function follow() {
    if (laterCount > 0 || visible.length > 2 * TRANSCRIPT_WINDOW) setWindow(latestWindow(messages));
    place.current?.follow();
  }
  useOwnMessage(messages, follow);

  return (
    <div className="relative flex min-h-0 flex-1 flex-col">
      <div
        ref={column}
        data-reading-column=""
        role="log"
        aria-label={label}
        // biome-ignore lint/a11y/noNoninteractiveTabindex: without focus, no key scrolls it
        tabIndex={0}
        className="flex min-h-0 flex-1 flex-col overflow-y-auto overscroll-contain rounded-lg -outline-offset-6 [overflow-anchor:none] [scrollbar-gutter:stable_both-edges]"
      >
        <div
          ref={content}
          className={classNames(
            "relative mx-auto flex w-full max-w-184 flex-none flex-col gap-3.5 px-4 py-4",
            messages.length === 0 ? "my-auto" : "mt-auto",
            laterCount > 0 && "pb-14", // clear of the way to the latest
          )}
        >
          {hasEarlier && <EarlierMessages key={visible[0]?.id} state={earlierState} onWanted={showEarlier} />}
          <NearnessContext value={nearness}>
            {children({ visible, before: messages[hiddenCount - 1], isFollowing, focusedId })}
          </NearnessContext>
          {laterCount > 0 && window && (
            <Button
              ref={leavesFocusToThread}
              aria-live="off"
              variant="plain"
              className="self-center"
              onClick={() => setWindow(withLaterMessages(messages, window))}
            >
              {translate("chat.showLater", { count: laterCount })}
            </Button>
          )}
          {below}
        </div>
      </div>
      {!isFollowing && (isFar || laterCount > 0) && (
        <Button
          ref={leavesFocusToThread}
          icon={<ArrowDown className="size-3.5" />}
          aria-label={translate("chat.jumpToLatestAria")}
          className="absolute bottom-1 left-1/2 -translate-x-1/2 shadow-md"
          onClick={follow}
        >
          {translate("chat.jumpToLatest")}
        </Button>
      )}
    </div>
  );
}

/** What the person has just written is to be seen, wherever they have been reading. */
function useOwnMessage(messages: readonly ChatMessage[], onWritten: () => void): void {
  const last = messages.at(-1);
  const ownId = last && isOwnUserMessage(last) ? last.id : undefined;
  const tell = useEffectEvent(() => {
    if (last && Date.now() - last.at < JUST_WRITTEN_MS) onWritten();
  });
  useEffect(() => {
    if (ownId !== undefined) tell();
  }, [ownId]);
}
