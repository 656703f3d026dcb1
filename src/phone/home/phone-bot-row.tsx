import { botUnreadCount } from "@/lib/bots/bot-activity";
import { translate } from "@/lib/language/translate";
import { memo } from "@/lib/language/use-language";
import { haptic } from "@/lib/phone/haptic";
import { phoneNav } from "@/lib/phone/phone-nav";
import { botPresence } from "@/lib/threads/thread-entries";
import { shortTimeLabel } from "@/lib/time/recency";
import { type AppState, useDispatch } from "@/store";
import { useDerived } from "@/store/use-derived";
import { Badge, PulseDots, useLongPress } from "@/ui";
import { avatarBotOf, BotFace, botFaceExpression } from "@/ui/bot-face";
import { classNames } from "@/ui/class-names";
import { PRESSABLE_ROW, RowButton } from "../lists/row-button";
import { botRowPreview } from "./bot-preview";

export interface PhoneBotRowProps {
  readonly botId: string;
  readonly onMenu: (botId: string) => void;
}

/** A bot on the home screen. A tap opens its threads, and a long press its menu. */
export const PhoneBotRow = memo(function PhoneBotRow({ botId, onMenu }: PhoneBotRowProps) {
  const dispatch = useDispatch();
  const row = useDerived((state) => rowData(state, botId));
  const press = useLongPress(() => {
    haptic("medium");
    onMenu(botId);
  });
  if (!row) return null;
  const { bot, presence, unread, preview } = row;
  const isUnread = unread > 0;
  function open() {
    if (press.consumedClick()) return;
    dispatch({ type: "select", id: botId });
    phoneNav.openThreads();
  }
  return (
    <li
      className={classNames("flex min-h-18 items-center gap-3.5 px-5 py-2 [--under:var(--color-app)]", PRESSABLE_ROW)}
    >
      <BotFace bot={bot} presence={presence} state={row.expression} size={50} animated={presence === "working"} calm />
      <div className="min-w-0 flex-1">
        <div className="flex items-baseline gap-2">
          <RowButton
            aria-current={row.isSelected || undefined}
            className={classNames("flex-1 text-lg", isUnread ? "font-semibold" : "font-medium")}
            {...press.handlers}
            onClick={open}
          >
            {bot.name}
          </RowButton>
          {preview.at !== undefined && (
            <time className={classNames("flex-none text-xs", isUnread ? "text-accent-text" : "text-ink-secondary")}>
              {shortTimeLabel(preview.at)}
            </time>
          )}
        </div>
        <div className="flex min-h-5 items-center gap-2 text-ink-secondary text-sm">
          {row.isDeleting || presence === "working" ? (
            <span className="flex min-w-0 flex-1 items-center gap-1.5 text-accent-text">
              <PulseDots />
              <span className="truncate">
                {translate(row.isDeleting ? "sidebar.bot.deletingRow" : "phone.working")}
              </span>
            </span>
          ) : (
            <span className="min-w-0 flex-1 truncate">
              {presence === "waiting"
                ? translate("sidebar.preview.waiting")
                : preview.text || translate("phone.newHere")}
            </span>
          )}
          {isUnread && (
            <Badge label={translate(unread === 1 ? "phone.unreadCountOne" : "phone.unreadCount", { count: unread })}>
              {unread > 99 ? "99+" : unread}
            </Badge>
          )}
        </div>
      </div>
    </li>
  );
});

function rowData({ bots, selectedId, deletingBots }: AppState, botId: string) {
  const bot = bots.find(({ id }) => id === botId);
  if (!bot) return undefined;
  const presence = botPresence(bot, {});
  return {
    bot: avatarBotOf(bot),
    presence,
    expression: botFaceExpression(bot, presence),
    isSelected: selectedId === botId,
    isDeleting: deletingBots[botId] === true,
    unread: botUnreadCount(bot),
    preview: botRowPreview(bot),
  };
}
