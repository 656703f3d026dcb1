import { Bot as BotIcon } from "lucide-react";
import { sessionDisplayName } from "@/lib/rooms/session-label";
import { BotAvatar } from "@/mascot";
import type { PicturedBot } from "@/mascot/bot-avatar";
import { InitialsAvatar } from "./initials-avatar";

export interface PersonOrBotAvatarProps {
  readonly kind: "person" | "session";
  /** A person's name, or the label of an agent's session. */
  readonly label: string;
  readonly bot?: PicturedBot | null;
  readonly size?: number;
}

/** Whoever takes part in a conversation. A session whose bot is not known gets a plain mark. */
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
      <PlainMark size={Math.round(size * 0.55)} />
    </span>
  );
}

/** The sign for a bot that is not known. */
export function PlainMark({ size }: { readonly size: number }) {
  return <BotIcon style={{ width: size, height: size }} />;
}
