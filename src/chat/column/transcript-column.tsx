import { ArrowDown } from "lucide-react";
import { type ReactNode, useEffect, useEffectEvent, useLayoutEffect, useMemo, useState } from "react";
import { translate } from "@/lib/language/translate";
import type { ChatMessage } from "@/lib/records/message";
import { useAppStore, useDispatch } from "@/store";
import { Button } from "@/ui";
import { classNames } from "@/ui/class-names";
import { EarlierMessages } from "./earlier-messages";
import { ProximityContext } from "./proximity";
import { returnFocusOnUnmount } from "./thread-focus";
import {
  latestWindow,
  sliceTranscriptWindow,
  TRANSCRIPT_WINDOW,
  windowAround,
  withEarlierMessages,
  withLaterMessages,
} from "./transcript-window";
import { useColumnScroll } from "./use-column-scroll";
import { useFocusMessage } from "./use-focus-message";

/** An own message older than this was not just sent: it belongs to history that loaded late. */
const JUST_WRITTEN_MS = 3000;

/** The rendered slice of a transcript, and its scroll state. */
export interface TranscriptView {
  readonly visible: readonly ChatMessage[];
  /** The hidden message just before `visible`, if there is one. */
  readonly before?: ChatMessage;
  readonly isFollowing: boolean;
  /** The message about to be scrolled to. A collapsed group that contains it must open. */
  readonly focusedId?: string;
}

export interface TranscriptColumnProps {
  readonly label: string;
  readonly threadId: string;
  readonly messages: readonly ChatMessage[];
  /** Whether there are older messages that are not loaded yet. */
  readonly hasMore: boolean;
  /** Content at the very bottom of the column, such as the turn's status. */
  readonly below?: ReactNode;
  readonly children: (view: TranscriptView) => ReactNode;
}

/** A thread's scroll container. It renders a window of the messages and extends it on scrolling. Key it by thread. */
export function TranscriptColumn({ label, threadId, messages, hasMore, below, children }: TranscriptColumnProps) {
  const dispatch = useDispatch();
  const { column, content, anchor, proximity, isFollowing, isFar } = useColumnScroll();
  const [window, setWindow] = useState(() => latestWindow(messages));
  if (!window && messages.length > 0) setWindow(latestWindow(messages));
  const { visible, hiddenCount, laterCount } = useMemo(
    () => sliceTranscriptWindow(messages, window),
    [messages, window],
  );
  useLayoutEffect(() => anchor.current?.setCutShort(laterCount > 0), [anchor, laterCount]);

  const isLoading = useAppStore(({ loadingOlder }) => loadingOlder[threadId] === true);
  const firstId = messages[0]?.id;
  /** The first message's id when older messages were last requested. If it is still the first, the request failed. */
  const [askedAt, setAskedAt] = useState<string>();
  function showEarlier() {
    if (hiddenCount > 0 && window) setWindow(withEarlierMessages(messages, window));
    else loadOlder();
  }
  function loadOlder() {
    if (!hasMore || isLoading || firstId === undefined) return;
    setAskedAt(firstId);
    dispatch({ type: "loadOlderMessages", threadId });
  }
  // After a turn of hundreds of steps, the loaded messages lack the user's prompt, without which Retry is not offered.
  const firstOfPartialTurn = hasMore && !messages.some(({ role }) => role === "user") ? firstId : undefined;
  const loadTurnStart = useEffectEvent(loadOlder);
  useEffect(() => {
    if (firstOfPartialTurn !== undefined) loadTurnStart();
  }, [firstOfPartialTurn]);
  const hasEarlier = hiddenCount > 0 || hasMore;
  const hasLoadFailed = hiddenCount === 0 && askedAt === firstId;
  const earlierState = isLoading ? "loading" : hasLoadFailed ? "failed" : "waiting";

  const focusedId = useFocusMessage({
    threadId,
    messages,
    anchor,
    loadOlder,
    ensureRendered(index) {
      const isRendered = index >= hiddenCount && index < messages.length - laterCount;
      if (!isRendered) setWindow(windowAround(messages, index));
      return isRendered;
    },
  });

  function showLatest() {
    if (laterCount > 0 || visible.length > 2 * TRANSCRIPT_WINDOW) setWindow(latestWindow(messages));
    anchor.current?.followBottom();
  }
  useOnMessageSent(messages, showLatest);

  return (
    <div className="relative flex min-h-0 flex-1 flex-col">
      <div
        ref={column}
        data-reading-column=""
        role="log"
        aria-label={label}
        // biome-ignore lint/a11y/noNoninteractiveTabindex: it must be focusable to scroll by keyboard
        tabIndex={0}
        className="flex min-h-0 flex-1 flex-col overflow-y-auto overscroll-contain rounded-lg -outline-offset-6 [overflow-anchor:none] [scrollbar-gutter:stable_both-edges]"
      >
        <div
          ref={content}
          data-partial={hasEarlier || laterCount > 0 || undefined}
          className={classNames(
            "relative mx-auto flex w-full max-w-184 flex-none flex-col gap-3.5 px-4 py-4",
            messages.length === 0 ? "my-auto" : "mt-auto",
            laterCount > 0 && "pb-14", // room for the jump-to-latest button
          )}
        >
          {hasEarlier && <EarlierMessages key={visible[0]?.id} state={earlierState} onLoad={showEarlier} />}
          <ProximityContext value={proximity}>
            {children({ visible, before: messages[hiddenCount - 1], isFollowing, focusedId })}
          </ProximityContext>
          {laterCount > 0 && window && (
            <Button
              ref={returnFocusOnUnmount}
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
          ref={returnFocusOnUnmount}
          icon={<ArrowDown className="size-3.5" />}
          aria-label={translate("chat.jumpToLatestAria")}
          // `select-none` keeps a selection that is dragged over this button from jumping to the end of the thread.
          className="absolute bottom-1 left-1/2 w-max -translate-x-1/2 select-none shadow-md"
          onMouseDown={(event) => event.preventDefault()} // keeps the focus in the message box, where the user may be typing
          onClick={showLatest}
        >
          {translate("chat.jumpToLatest")}
        </Button>
      )}
    </div>
  );
}

/** Calls back when the user has just sent a message, so that the column can scroll to it. */
function useOnMessageSent(messages: readonly ChatMessage[], onWritten: () => void): void {
  const last = messages.at(-1);
  // The prompts of routines also appear as user messages, but have no `sendId`.
  const sentId = last?.kind === "text" && last.sendId !== undefined ? last.id : undefined;
  const reportSentMessage = useEffectEvent(() => {
    if (last && Date.now() - last.at < JUST_WRITTEN_MS) onWritten();
  });
  useEffect(() => {
    if (sentId !== undefined) reportSentMessage();
  }, [sentId]);
}
