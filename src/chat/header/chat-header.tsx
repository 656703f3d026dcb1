import { useEffect, useState } from "react";
import { translate } from "@/lib/language/translate";
import type { Bot } from "@/lib/records/bot";
import { threadTitle } from "@/lib/threads/thread-title";
import { useDispatch } from "@/store";
import { ConversationHeader, InlineRenameField, StatusTag } from "@/ui";
import { BotProfileButton } from "./bot-profile-button";
import { ConversationNavigation } from "./conversation-navigation";
import { HeaderControls } from "./header-controls";
import { KickButton } from "./kick-button";
import { PhoneChatMenu } from "./phone-chat-menu";
import type { ThreadToolsProps } from "./thread-tools-props";
import { useRenameBot } from "./use-rename-bot";

/** A turn that runs this long may be stuck, so the Kick button appears. */
const KICK_AFTER_MS = 45_000;

export interface ChatHeaderProps extends ThreadToolsProps {
  readonly isPhone: boolean;
}

/**
 * The bot's avatar and name, and the thread's controls. Key it by bot, not by thread: its thread switcher stays open
 * when the user switches threads.
 */
export function ChatHeader({ isPhone, ...tools }: ChatHeaderProps) {
  const { bot, threadKey } = tools;
  const { id: botId, threadId, name } = bot;
  const dispatch = useDispatch();
  const rename = useRenameBot(botId);
  const isKickDue = useIsKickDue(bot);
  const openSettings = () => dispatch({ type: "toggleSettings", open: true });
  return (
    <ConversationHeader controls={isPhone ? <PhoneChatMenu {...tools} /> : <HeaderControls {...tools} />}>
      <ConversationNavigation />
      <BotProfileButton bot={bot} />
      <div className="min-w-0 phone:flex-1">
        <h1 className="flex min-w-0 font-semibold">
          <InlineRenameField value={name} onCommit={rename} showEditButton={!isPhone} onActivate={openSettings} />
        </h1>
        {isPhone && <p className="truncate text-ink-secondary text-sm">{phoneSubtitle(bot)}</p>}
      </div>
      {bot.chiefOfStaff && <StatusTag tone="accent">{translate("chat.chiefOfStaff")}</StatusTag>}
      {!isPhone && isKickDue && <KickButton key={threadKey} botId={botId} threadId={threadId} />}
    </ConversationHeader>
  );
}

function phoneSubtitle({ busy, activity, tasks, threadId, title }: Bot): string {
  if (activity === "waiting-on-you") return translate("sidebar.preview.waiting");
  if (busy) return `${translate("chat.activity.working")}…`;
  const thread = tasks.find((task) => task.threadId === threadId);
  return thread ? threadTitle(thread) : title;
}

/** Whether the running turn has lasted longer than `KICK_AFTER_MS`. */
function useIsKickDue({ busy, turnStartedAt }: Bot): boolean {
  const [isDue, setDue] = useState(false);
  useEffect(() => {
    if (!busy) return undefined;
    const timer = setTimeout(() => setDue(true), (turnStartedAt ?? Date.now()) + KICK_AFTER_MS - Date.now());
    return () => {
      clearTimeout(timer);
      setDue(false);
    };
  }, [busy, turnStartedAt]);
  return isDue;
}
