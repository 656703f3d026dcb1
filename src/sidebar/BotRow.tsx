import type { CSSProperties } from "react";
import { activeBranch } from "@/lib/threads/active-branch";
import { PRESENCE_DOT_CLASSES, presenceLabel, presenceOf } from "@/lib/threads/presence";
import { BotAvatar } from "@/mascot";
import { botExpression } from "@/mascot/bot-expression";
import { mascotGradient } from "@/mascot/colors";
import { type AppState, useAppStore, useDispatch } from "@/store";
import { classNames } from "@/ui/class-names";
import { BotThreads } from "./BotThreads";

export interface BotRowProps {
  readonly botId: string;
  readonly onOpen?: () => void;
}

/** A bot, and below the chosen one its threads, on a line in its colour. */
export function BotRow({ botId, onOpen }: BotRowProps) {
  const dispatch = useDispatch();
  const row = useAppStore((state) => rowOf(state, botId));
  if (!row) return null;
  const { isChosen, presence, unread, title, busy, expression, motion, motionKey, ...bot } = row;
  const [, colour] = mascotGradient(bot.color);
  const style: CSSProperties & Record<"--bot" | "--line", string> = {
    "--bot": colour,
    "--line": `color-mix(in oklab, ${colour} 48%, transparent)`,
  };
  return (
    <li style={style}>
      <button
        type="button"
        aria-current={isChosen || undefined}
        className={classNames(
          "relative flex min-h-12.5 w-full items-center gap-2.75 rounded-md px-2.5 py-1.5 text-start transition-colors hover:bg-raised/60",
          isChosen &&
            "before:absolute before:inset-y-2.25 before:left-0 before:w-0.75 before:rounded-r-xs before:bg-(--bot)",
        )}
        onClick={() => {
          dispatch({ type: "select", id: botId });
          onOpen?.();
        }}
      >
        <span className="relative">
          <BotAvatar
            bot={bot}
            size={32}
            label=""
            state={expression}
            motion={motion}
            motionKey={motionKey}
            animated={busy || unread || motion !== undefined}
            calm={!busy}
          />
          <i
            className={classNames(
              "absolute -right-0.5 -bottom-0.5 size-2.75 rounded-full border-2 border-panel phone:border-app",
              PRESENCE_DOT_CLASSES[presence],
            )}
          />
        </span>
        <span className="min-w-0 flex-1">
          <span className={classNames("block truncate", unread ? "font-semibold" : "font-medium")}>{bot.name}</span>
          <span
            className={classNames(
              "block truncate text-sm",
              presence === "waiting" ? "text-warning" : "text-ink-secondary",
            )}
          >
            {presence === "ready" ? title : presenceLabel(presence)}
          </span>
        </span>
        {unread && <i className="size-1.5 rounded-full bg-accent" />}
      </button>
      {isChosen && <BotThreads botId={botId} onOpen={onOpen} />}
    </li>
  );
}

function rowOf({ bots, selectedId, mascotMotion }: AppState, botId: string) {
  const bot = bots.find(({ id }) => id === botId);
  if (!bot) return undefined;
  const { id, name, color, mascotBody, avatarUrl, avatarCrop, title, unread, busy, activity } = bot;
  const messages = activeBranch(bot);
  const played = mascotMotion?.botId === id ? mascotMotion : undefined;
  return {
    ...{ id, name, color, mascotBody, avatarUrl, avatarCrop, title, unread, busy },
    presence: presenceOf({ waiting: activity === "waiting-on-you", working: busy, messages }),
    expression: botExpression({ ...bot, messages }),
    motion: played?.kind,
    motionKey: played?.nonce,
    isChosen: id === selectedId,
  };
}
