import { ChevronLeft } from "lucide-react";
import type { CSSProperties } from "react";
import { Composer } from "@/composer";
import { translate } from "@/lib/language/translate";
import type { Bot } from "@/lib/records/bot";
import { taskView } from "@/lib/threads/task-view";
import { BotAvatar } from "@/mascot";
import { botExpression } from "@/mascot/bot-expression";
import { mascotGradient } from "@/mascot/colors";
import { useAppStore } from "@/store";
import { IconButton } from "@/ui";
import { StoreBanners } from "./StoreBanners";
import { Transcript } from "./Transcript";
import { VerificationRun } from "./tools/run/VerificationRun";
import { WorkLine } from "./WorkLine";

export interface BotChatViewProps {
  readonly bot: Bot;
  /** The phone's way back to the bots. */
  readonly onBack?: () => void;
}

/** A bot's current thread: what was said and done, and where the person writes. */
export function BotChatView({ bot, onBack }: BotChatViewProps) {
  const view = taskView(bot);
  const motion = useAppStore(({ mascotMotion }) => (mascotMotion?.botId === bot.id ? mascotMotion : undefined));
  const [, colour] = mascotGradient(bot.color);
  const line: CSSProperties & { "--line": string } = { "--line": `color-mix(in oklab, ${colour} 48%, transparent)` };
  const title = bot.tasks.find(({ threadId }) => threadId === bot.threadId)?.title;
  return (
    <section className="flex h-full min-w-0 flex-1 flex-col" style={line}>
      <header className="flex h-13.5 flex-none items-center gap-2.25 border-b-2 border-b-(--line) px-4 phone:px-2">
        {onBack && <IconButton icon={<ChevronLeft />} label={translate("phone.back")} onClick={onBack} />}
        <BotAvatar
          bot={bot}
          size={28}
          label=""
          state={botExpression(view)}
          motion={motion?.kind}
          motionKey={motion?.nonce}
          calm={!view.busy}
        />
        <h1 className="flex-none font-semibold">{bot.name}</h1>
        {title && <span className="min-w-0 truncate text-ink-secondary text-sm">{title}</span>}
      </header>
      <StoreBanners />
      {/* Standing on its head, the column stays at its end while the end grows, and where it was left otherwise. */}
      <div className="flex min-h-0 flex-1 flex-col-reverse overflow-y-auto overscroll-contain">
        <div
          role="log"
          aria-label={translate("chat.conversationWith", { name: bot.name })}
          className="mx-auto mt-auto flex w-full max-w-184 flex-col gap-3.5 px-4 py-4"
        >
          <Transcript key={`${bot.id}:${bot.threadId}`} bot={view} />
          <WorkLine bot={view} />
        </div>
      </div>
      <div className="composer-dock mx-auto grid w-full max-w-184 flex-none gap-2 px-4 pb-[max(env(safe-area-inset-bottom),1rem)]">
        <VerificationRun bot={view} />
        <Composer key={bot.id} bot={bot} />
      </div>
    </section>
  );
}
