import { type ReactNode, useEffect, useState } from "react";
import { useIsPhoneLayout } from "@/lib/layout/layout-class";
import { threadTitle } from "@/lib/threads/thread-title";
import { useAppStore } from "@/store";
import { ConversationHeader, LoadingRows } from "@/ui";
import { classNames } from "@/ui/class-names";
import { ConversationNavigation } from "./header/conversation-navigation";

/** On a desktop, the cover appears only after this time. A thread that is stored on this device opens before. */
const COVER_DELAY_MS = 1200;

export interface OpeningThreadProps {
  readonly botId: string;
  /** The chat, which shows the bot's previous thread until the chosen one has loaded. */
  readonly children: ReactNode;
}

/**
 * Disables the chat while a thread loads, and covers it if that takes long. The user has just chosen that thread, and
 * would otherwise write to the previous one.
 */
export function OpeningThread({ botId, children }: OpeningThreadProps) {
  const title = useAppStore(({ bots }) => {
    const bot = bots.find(({ id }) => id === botId);
    const thread = bot?.tasks.find(({ threadId }) => threadId === bot.openingThreadId);
    return thread && threadTitle(thread);
  });
  const isOpening = title !== undefined;
  const isPhone = useIsPhoneLayout();
  const isSlow = useIsSlow(isOpening);
  const isCovered = isOpening && (isPhone || isSlow);
  return (
    <>
      <div inert={isOpening} className={classNames("contents", isCovered && "invisible")}>
        {children}
      </div>
      {isCovered && (
        <section aria-label={title} className="absolute inset-0 bg-app">
          <ConversationHeader>
            <ConversationNavigation />
            <h1 dir="auto" className="min-w-0 flex-1 truncate text-left font-semibold">
              {title}
            </h1>
          </ConversationHeader>
          <div className="mx-auto max-w-184 p-4">
            <LoadingRows label={title} />
          </div>
        </section>
      )}
    </>
  );
}

function useIsSlow(isOpening: boolean): boolean {
  const [isSlow, setSlow] = useState(false);
  useEffect(() => {
    if (!isOpening) return undefined;
    const timer = setTimeout(() => setSlow(true), COVER_DELAY_MS);
    return () => {
      clearTimeout(timer);
      setSlow(false);
    };
  }, [isOpening]);
  return isSlow;
}
