import type { Bot } from "@/lib/records/bot";
import { PRESENCE_DOT_CLASSES, type Presence, presenceLabel } from "@/lib/threads/presence";
import { shownMessages } from "@/lib/threads/shown-messages";
import { BotAvatar } from "@/mascot";
import { type BotActivity, botActivity } from "@/mascot/bot-activity";
import type { BotAvatarProps } from "@/mascot/bot-avatar";
import { botExpression } from "@/mascot/bot-expression";
import { classNames } from "./class-names";

export interface BotFaceProps
  extends Pick<BotAvatarProps, "bot" | "size" | "state" | "activity" | "motion" | "motionKey" | "animated" | "calm"> {
  readonly presence: Presence;
}

/**
 * A bot's avatar with a presence dot. The parent must set `--under` to its background colour, used for the dot's
 * border.
 */
export function BotFace({ presence, ...avatarProps }: BotFaceProps) {
  const label = presenceLabel(presence);
  return (
    <span className="relative flex-none">
      <BotAvatar {...avatarProps} label="" />
      <i
        role="status"
        aria-label={label}
        title={label}
        className={classNames(
          "absolute -right-0.5 -bottom-0.5 size-2.75 rounded-full border-(--under) border-2",
          PRESENCE_DOT_CLASSES[presence],
        )}
      />
    </span>
  );
}

/** The avatar expression for a bot's overall presence, across all of its threads. */
export function botFaceExpression(bot: Bot, presence: Presence) {
  const activity = presence === "waiting" ? "waiting-on-you" : "idle";
  return botExpression({ ...bot, activity, busy: presence === "working", messages: shownMessages(bot) });
}

/** The activity that a bot's avatar shows, from any of its threads. Messages are loaded only for its current thread. */
export function botFaceActivity(bot: Bot, presence: Presence): BotActivity | null {
  if (presence === "waiting") return "asking";
  if (presence !== "working") return null;
  return bot.busy ? botActivity({ ...bot, messages: shownMessages(bot) }) : "working";
}

/** Picks the bot fields that the avatar component needs. */
export function avatarBotOf({ id, name, color, mascotBody, mascotProp, avatarUrl, avatarCrop }: Bot) {
  return { id, name, color, mascotBody, mascotProp, avatarUrl, avatarCrop };
}
