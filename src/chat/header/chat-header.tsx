import { ChevronLeft, Search } from "lucide-react";
import { useEffect, useState } from "react";
import { isRemoteClient } from "@/lib/bridge/bridge";
import { useWindowChrome } from "@/lib/capabilities/use-capabilities";
import { translate } from "@/lib/language/translate";
import type { Bot } from "@/lib/records/bot";
import { BotAvatar } from "@/mascot";
import { botExpression } from "@/mascot/bot-expression";
import { useAppStore, useDispatch } from "@/store";
import { ThreadHistoryButtons } from "@/threads";
import { Badge, Button, IconButton, InlineRenameField } from "@/ui";
import { classNames } from "@/ui/class-names";
import { KickButton } from "./kick-button";
import { ThreadLocationLine } from "./thread-location-line";
import { UsageChip } from "./usage-chip";
import { useRenameBot } from "./use-rename-bot";

/** A turn that runs this long may be stuck, so the Kick button appears. */
const KICK_AFTER_MS = 45_000;

export interface ChatHeaderProps {
  /** The bot with its current thread's fields applied (see `taskView`). */
  readonly bot: Bot;
  readonly isPhone: boolean;
  readonly isFindOpen: boolean;
  readonly onFind: () => void;
  readonly onBack?: () => void;
}

/** The bot's avatar and name, and the thread's controls. Key it by thread: it holds per-thread state. */
export function ChatHeader({ bot, isPhone, isFindOpen, onFind, onBack }: ChatHeaderProps) {
  const { id: botId, threadId, name, busy } = bot;
  const dispatch = useDispatch();
  const motion = useAppStore(({ mascotMotion }) => (mascotMotion?.botId === botId ? mascotMotion : undefined));
  const rename = useRenameBot(botId);
  const chrome = useWindowChrome();
  const isKickDue = useIsKickDue(bot);
  const find = translate("chat.find");
  return (
    <header
      className={classNames(
        "@container flex min-h-13.5 flex-none items-center gap-2.25 border-b-2 border-b-(--line) px-4 phone:px-2",
        chrome.padClass,
      )}
      style={chrome.dragStyle}
    >
      <div className="flex min-w-0 flex-1 items-center gap-2.25" style={chrome.noDragStyle}>
        {onBack && <IconButton icon={<ChevronLeft />} label={translate("phone.back")} onClick={onBack} />}
        {!isPhone && !isRemoteClient() && <ThreadHistoryButtons />}
        <BotAvatar
          bot={bot}
          size={28}
          label=""
          state={botExpression(bot)}
          motion={motion?.kind}
          motionKey={motion?.nonce}
          calm={!busy}
        />
        <div className="min-w-0">
          <h1 className="flex min-w-0 font-semibold">
            <InlineRenameField value={name} onCommit={rename} showEditButton={!isPhone} />
          </h1>
          {isPhone && <p className="truncate text-ink-secondary text-sm">{phoneSubtitle(bot)}</p>}
        </div>
        <ThreadLocationLine execution={bot.tasks.find((task) => task.threadId === threadId)?.execution} />
        {bot.chiefOfStaff && <Badge>{translate("chat.chiefOfStaff")}</Badge>}
      </div>
      <div className="flex flex-none items-center gap-1" style={chrome.controlsShiftStyle}>
        {isPhone && busy && (
          <Button
            variant="plain"
            aria-label={translate("chat.stopTurn")}
            onClick={() => dispatch({ type: "interrupt", botId, threadId })}
          >
            {translate("chat.stop")}
          </Button>
        )}
        {!isPhone && isKickDue && <KickButton botId={botId} threadId={threadId} />}
        <IconButton
          icon={<Search />}
          label={find}
          hint={translate("chat.findShortcut")}
          pressed={isFindOpen}
          onClick={onFind}
        />
        {!isPhone && <UsageChip bot={bot} />}
      </div>
    </header>
  );
}

function phoneSubtitle({ busy, tasks, threadId, title }: Bot): string {
  if (busy) return `${translate("chat.activity.working")}…`;
  return tasks.find((task) => task.threadId === threadId)?.title || title;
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
