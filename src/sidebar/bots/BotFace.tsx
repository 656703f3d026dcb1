import { PRESENCE_DOT_CLASSES, type Presence, presenceLabel } from "@/lib/threads/presence";
import { BotAvatar } from "@/mascot";
import type { BotAvatarProps } from "@/mascot/bot-avatar";
import { classNames } from "@/ui/class-names";

export interface BotFaceProps
  extends Pick<BotAvatarProps, "bot" | "size" | "motion" | "motionKey" | "animated" | "calm"> {
  readonly presence: Presence;
}

/** How a bot looks at it. */
export const PRESENCE_FACES: Readonly<Record<Presence, string>> = {
  waiting: "listening",
  working: "working",
  queued: "happy",
  failed: "alerting",
  ready: "happy",
};

/** A bot with the dot that tells what it is up to. The row around it sets `--under`, the ground that the dot lies on. */
export function BotFace({ presence, ...avatarProps }: BotFaceProps) {
  const label = presenceLabel(presence);
  return (
    <span className="relative flex-none">
      <BotAvatar {...avatarProps} label="" state={PRESENCE_FACES[presence]} />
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

/** The parts of a bot that its picture is made from. */
export function pictureOf({ id, name, color, mascotBody, mascotProp, avatarUrl, avatarCrop }: BotFaceProps["bot"]) {
  return { id, name, color, mascotBody, mascotProp, avatarUrl, avatarCrop };
}
