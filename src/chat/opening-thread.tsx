import { ChevronLeft } from "lucide-react";
import { type ReactNode, useEffect, useState } from "react";
import { isRemoteClient } from "@/lib/bridge/bridge";
import { translate } from "@/lib/language/translate";
import { useIsPhoneLayout } from "@/lib/layout/layout-class";
import { phoneNav } from "@/lib/phone/phone-nav";
import { threadTitle } from "@/lib/threads/thread-title";
import { useAppStore } from "@/store";
import { ThreadHistoryButtons } from "@/threads";
import { ConversationHeader, IconButton, LoadingRows } from "@/ui";
import { classNames } from "@/ui/class-names";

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
            {isPhone && (
              <IconButton icon={<ChevronLeft />} label={translate("phone.back")} onClick={phoneNav.openThreads} />
            )}
            {!isPhone && !isRemoteClient() && <ThreadHistoryButtons />}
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
