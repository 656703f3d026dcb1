import { Webhook as WebhookIcon } from "lucide-react";
import type { Bot } from "@/lib/records/bot";
import { BotAvatar } from "@/mascot";
import { classNames } from "@/ui/class-names";
import type { Tone } from "@/ui/tone";

interface WebhookBotProps {
  /** Missing if the bot was deleted or hidden. */
  readonly bot: Bot | undefined;
  readonly isEnabled: boolean;
  readonly size: number;
}

export function WebhookBot({ bot, isEnabled, size }: WebhookBotProps) {
  if (!bot) {
    return (
      <span className="grid flex-none place-items-center text-ink-tertiary" style={{ width: size, height: size }}>
        <WebhookIcon />
      </span>
    );
  }
  return <BotAvatar bot={bot} size={size} state={isEnabled ? "idle" : "sleeping"} animated={false} label={bot.name} />;
}

const DOTS: Readonly<Record<Tone | "secondary", string>> = {
  secondary: "bg-ink-tertiary",
  accent: "bg-accent",
  warning: "bg-warning",
  danger: "bg-danger",
  success: "bg-success",
};

export interface StatusDotProps {
  readonly tone: Tone | "secondary";
  readonly isPulsing?: boolean | undefined;
}

export function StatusDot({ tone, isPulsing }: StatusDotProps) {
  return <span className={classNames("size-1.5 flex-none rounded-full", DOTS[tone], isPulsing && "animate-pulse")} />;
}
