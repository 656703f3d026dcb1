import { ChevronLeft } from "lucide-react";
import type { ReactNode } from "react";
import { translate } from "@/lib/language/translate";
import { phoneNav } from "@/lib/phone/phone-nav";
import { threadTitle } from "@/lib/threads/thread-title";
import { useAppStore } from "@/store";
import { IconButton, LoadingRows } from "@/ui";
import { classNames } from "@/ui/class-names";

export interface OpeningThreadProps {
  readonly botId: string | undefined;
  /** The chat, which shows the bot's previous thread until the chosen one has loaded. */
  readonly children: ReactNode;
}

/**
 * Covers the chat while a thread loads. The user has just chosen that thread from the list, and would otherwise write
 * to the previous one.
 */
export function OpeningThread({ botId, children }: OpeningThreadProps) {
  const title = useAppStore(({ bots }) => {
    const bot = bots.find(({ id }) => id === botId);
    const thread = bot?.tasks.find(({ threadId }) => threadId === bot.openingThreadId);
    return thread && threadTitle(thread);
  });
  const isOpening = title !== undefined;
  return (
    <>
      <div inert={isOpening} className={classNames("contents", isOpening && "invisible")}>
        {children}
      </div>
      {isOpening && (
        <section aria-label={title} className="absolute inset-0 bg-app">
          <header className="flex min-h-13.5 items-center gap-1 border-b-2 px-2">
            <IconButton icon={<ChevronLeft />} label={translate("phone.back")} onClick={phoneNav.openThreads} />
            <h1 dir="auto" className="min-w-0 flex-1 truncate text-left font-semibold">
              {title}
            </h1>
          </header>
          <div className="p-4">
            <LoadingRows label={title} />
          </div>
        </section>
      )}
    </>
  );
}
