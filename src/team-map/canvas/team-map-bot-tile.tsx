import { Crown, MessageSquare, Monitor } from "lucide-react";
import { translate } from "@/lib/language/translate";
import { memo } from "@/lib/language/use-language";
import { phoneNav } from "@/lib/phone/phone-nav";
import type { Bot } from "@/lib/records/bot";
import { botPresence } from "@/lib/threads/thread-entries";
import { BotAvatar } from "@/mascot";
import { useAppStore, useDispatch } from "@/store";
import { EngineInstanceIcon, EngineKindIcon, IconButton, Tooltip } from "@/ui";
import { classNames } from "@/ui/class-names";
import { BOT_TILE_HEIGHT, BOT_TILE_WIDTH } from "../model/tiles";

export interface TeamMapBotTileProps {
  readonly bot: Bot;
  /** Whether the bot's settings are open. */
  readonly isSelected: boolean;
  readonly isMoving: boolean;
  /** Whether the bot works with the selected bot. */
  readonly isConnected: boolean;
  readonly canArrange: boolean;
}

/** The card of one bot. The canvas handles dragging and arranging; `data-bot-id` marks the handle. */
export const TeamMapBotTile = memo(function TeamMapBotTile({
  bot,
  isSelected,
  isMoving,
  isConnected,
  canArrange,
}: TeamMapBotTileProps) {
  const { id: botId, name, title, chiefOfStaff } = bot;
  const dispatch = useDispatch();
  const openSettings = (section: string) => dispatch({ type: "toggleSettings", botId, section, open: true });
  const chiefLabel = translate("sidebar.bot.chiefOfStaff");
  const editButton = (
    <button
      type="button"
      data-bot-id={botId}
      aria-label={translate("canvas.editBot", { name })}
      aria-description={canArrange ? translate("canvas.reorderHint") : undefined}
      className="absolute inset-0 cursor-grab rounded-lg transition-colors hover:bg-ink/4 active:bg-ink/8"
      onClick={() => openSettings("identity")}
    />
  );
  return (
    <article
      aria-label={name}
      className={classNames(
        "flex flex-col rounded-lg bg-card shadow-sm ring-1 transition-[opacity,box-shadow]",
        tileOutline({ isSelected, isConnected }),
        isMoving && "opacity-35",
      )}
      style={{ width: BOT_TILE_WIDTH, height: BOT_TILE_HEIGHT }}
    >
      <div className="relative flex min-h-0 flex-1 items-center gap-3 px-3">
        {canArrange ? <Tooltip text={translate("canvas.reorderHint")}>{editButton}</Tooltip> : editButton}
        <span className="pointer-events-none flex flex-none">
          <BotAvatar bot={bot} size={38} animated={false} label="" />
        </span>
        <div className="pointer-events-none min-w-0 flex-1">
          <p className="flex items-center gap-1.25 font-semibold">
            <span className="truncate">{name}</span>
            {chiefOfStaff && <Crown role="img" aria-label={chiefLabel} className="size-3 text-ink-tertiary" />}
          </p>
          <p className="truncate text-ink-secondary text-sm">
            {title || (chiefOfStaff ? chiefLabel : translate("canvas.bot"))}
          </p>
        </div>
      </div>
      <div className="flex h-10.75 flex-none items-center gap-1 border-t px-1.75">
        <IconButton
          icon={<MessageSquare />}
          label={translate("canvas.openBotChat", { name })}
          hint={translate("canvas.openChat")}
          onClick={() => {
            dispatch({ type: "select", id: botId });
            phoneNav.openChat();
          }}
        />
        <Status bot={bot} />
        {isSelected && (
          <IconButton
            icon={<Monitor />}
            label={translate("canvas.botComputer", { name })}
            hint={translate("computer.tab.computer")}
            onClick={() => openSettings("access")}
          />
        )}
        <ModelButton bot={bot} onClick={() => openSettings("model")} />
      </div>
    </article>
  );
});

function tileOutline({ isSelected, isConnected }: Pick<TeamMapBotTileProps, "isSelected" | "isConnected">): string {
  if (isSelected) return "ring-2 ring-accent-border";
  return isConnected ? "ring-accent-border/55" : "ring-hairline";
}

function Status({ bot }: { readonly bot: Bot }) {
  const { label, dot } = botStatus(bot);
  if (!dot) return null;
  return (
    <span title={label} className="flex flex-none items-center gap-1.5 text-ink-secondary text-sm">
      <span className={classNames("size-1.5 flex-none rounded-full", dot)} />
      {label}
    </span>
  );
}

/**
 * The label and the colour of a bot's status across all its threads. An idle bot has no colour. "dead" and "no-signal"
 * are reported only by servers that can lose a bot's agent.
 */
function botStatus(bot: Bot): { readonly label: string; readonly dot?: string } {
  const presence = botPresence(bot, {});
  const activity: string = bot.activity;
  if (presence === "waiting") return { label: "Waiting for you", dot: "bg-waiting" };
  if (activity === "dead" || activity === "no-signal") return { label: "No signal", dot: "bg-failed" };
  if (presence === "working") return { label: translate("chat.activity.working"), dot: "bg-working" };
  return { label: translate("presence.ready") };
}

function ModelButton({ bot, onClick }: { readonly bot: Bot; readonly onClick: () => void }) {
  const { instanceId, model } = bot.modelSelection;
  const engine = useAppStore(({ instances }) => instances.find((instance) => instance.instanceId === instanceId));
  const defaultModel = translate("canvas.defaultModel");
  const label = engine?.models.options.find(({ id }) => id === model)?.label || model || defaultModel;
  return (
    <Tooltip text={`${defaultModel}: ${label}`}>
      <button
        type="button"
        data-default-model
        aria-label={translate("canvas.changeModel", { name: bot.name })}
        aria-description={label}
        className="ml-auto flex h-control min-w-0 max-w-32.5 items-center gap-1.25 rounded-sm px-1.5 text-ink-secondary text-sm transition-colors hover:bg-raised hover:text-ink active:bg-raised-hover"
        onClick={onClick}
      >
        {engine ? <EngineInstanceIcon instance={engine} size={14} /> : <EngineKindIcon driverKind="" size={14} />}
        <span className="truncate">{label}</span>
      </button>
    </Tooltip>
  );
}
