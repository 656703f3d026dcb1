import { AudioLines, Hash, type LucideIcon, Mail, Send, Smartphone, Users } from "lucide-react";

interface ChannelInfo {
  readonly name: string;
  readonly description: string;
  readonly icon: LucideIcon;
}

export const CHANNEL_CATALOG = {
  sonvik: {
    name: "Sonvik",
    description: "Talk to this bot live by voice from any thread; the call's transcript lands in the thread.",
    icon: AudioLines,
  },
  slack: {
    name: "Slack",
    description: "Mention or DM this bot in your workspace; threads become conversations.",
    icon: Hash,
  },
  inkbox: {
    name: "Inkbox",
    description: "Text it on iMessage or SMS, email it, or call it — from any phone.",
    icon: Smartphone,
  },
  teams: {
    name: "Microsoft Teams",
    description: "Add the bot to Teams; chats and channels reach it here.",
    icon: Users,
  },
  email: { name: "Email", description: "An inbox of its own — people email the bot, it replies.", icon: Mail },
  telegram: { name: "Telegram", description: "A Telegram bot that forwards to this agent.", icon: Send },
} satisfies Record<string, ChannelInfo>;

/** A service besides this app through which people can reach a bot. */
export interface BotChannel {
  readonly id: keyof typeof CHANNEL_CATALOG;
  readonly installed: boolean;
  /** Describes the installation, such as its workspace. */
  readonly detail: string | null;
  readonly connectUrl: string | null;
  readonly manageUrl: string;
  readonly unavailableReason: string | null;
}
