import { Bot as BotIcon } from "lucide-react";
import { sessionDisplayName } from "@/lib/rooms/session-label";
import { BotAvatar } from "@/mascot";
import type { AvatarBot } from "@/mascot/bot-avatar";
import { InitialsAvatar } from "./initials-avatar";

export interface PersonOrBotAvatarProps {
  readonly kind: "person" | "session";
  /** A user's name, or the label of an agent session. */
  readonly label: string;
  readonly bot?: AvatarBot | null;
  readonly size?: number;
}

/** The avatar of a conversation participant. A session with an unknown bot gets a generic icon. */
export function PersonOrBotAvatar({ kind, label, bot, size = 28 }: PersonOrBotAvatarProps) {
  if (kind === "person") return <InitialsAvatar label={label} size={size} />;
  if (bot) return <BotAvatar bot={bot} size={size} state="happy" animated={false} />;
  return (
    <span
      aria-hidden="true"
      title={sessionDisplayName(label).name}
      className="grid flex-none place-items-center rounded-full bg-raised-hover text-ink-secondary"
      style={{ width: size, height: size }}
    >
      <UnknownBotIcon size={Math.round(size * 0.55)} />
    </span>
  );
}

export function UnknownBotIcon({ size }: { readonly size: number }) {
  return <BotIcon style={{ width: size, height: size }} />;
}
