import {
  Bell,
  BookOpen,
  Brain,
  CalendarClock,
  Coins,
  Cpu,
  FlaskConical,
  GitCommitHorizontal,
  History,
  KeyRound,
  LayoutDashboard,
  type LucideIcon,
  MessagesSquare,
  Plug,
  ScrollText,
  ShieldCheck,
  UserRound,
} from "lucide-react";

export interface BotSettingsSection {
  readonly id: string;
  readonly label: string;
  readonly icon: LucideIcon;
  /** In lower case. */
  readonly keywords: readonly string[];
}

/** In display order. Other screens open a section by its id. */
export const BOT_SETTINGS_SECTIONS = [
  {
    id: "overview",
    label: "Overview",
    icon: LayoutDashboard,
    keywords: [
      "summary",
      "status",
      "does",
      "can reach",
      "recent changes",
      "what it does",
      "won't",
      "prompt",
      "what the model sees",
    ],
  },
  {
    id: "identity",
    label: "Identity",
    icon: UserRound,
    keywords: [
      "name",
      "title",
      "avatar",
      "blurb",
      "instructions",
      "color",
      "colour",
      "mascot",
      "shape",
      "body",
      "size",
      "expression",
      "prop",
      "face",
      "look",
      "picture",
      "image",
      "photo",
      "description",
      "teams",
    ],
  },
  {
    id: "soul",
    label: "Soul",
    icon: ScrollText,
    keywords: ["standing instructions", "instructions", "persona", "rules", "soul.md"],
  },
  {
    id: "skills",
    label: "Skills",
    icon: BookOpen,
    keywords: ["learned skills", "your skill library", "procedures", "teach"],
  },
  {
    id: "memory",
    label: "Memory",
    icon: Brain,
    keywords: ["memory", "notes", "remember", "topics", "topic files", "daily logs"],
  },
  { id: "routines", label: "Routines", icon: CalendarClock, keywords: ["schedule", "routines", "cron", "tasks"] },
  {
    id: "channels",
    label: "Channels",
    icon: MessagesSquare,
    keywords: ["slack", "channel", "connect", "workspace", "phone", "call", "voice", "language", "talking"],
  },
  {
    id: "secrets",
    label: "Secrets",
    icon: KeyRound,
    keywords: ["secrets", "env", "api key", "token", "credentials", "environment"],
  },
  {
    id: "changes",
    label: "Changes",
    icon: GitCommitHorizontal,
    keywords: ["changes", "commits", "diff", "git", "history", "edits", "files"],
  },
  {
    id: "access",
    label: "Access",
    icon: Plug,
    keywords: [
      "works on",
      "computer",
      "vm",
      "cloud",
      "vps",
      "folder",
      "workspace",
      "browser",
      "connected apps",
      "composio",
      "webhooks",
      "always allowed",
      "what needs your ok",
      "grants",
    ],
  },
  {
    id: "model",
    label: "Model",
    icon: Cpu,
    keywords: ["engine", "default model", "provider", "cli", "effort", "reasoning", "thinking"],
  },
  {
    id: "permissions",
    label: "Permissions",
    icon: ShieldCheck,
    keywords: [
      "approval level",
      "auto mode",
      "full access",
      "approve for me",
      "auto approve",
      "review",
      "routine approvals",
      "peers",
      "contact",
      "coordination",
      "chief of staff",
      "section",
      "keep going until the plan is done",
      "continue",
      "todo",
    ],
  },
  { id: "voice", label: "Alerts", icon: Bell, keywords: ["alerts", "agent notifications", "notify", "sound"] },
  { id: "history", label: "History", icon: History, keywords: ["history", "changes", "undo", "rollback", "log"] },
  {
    id: "usage",
    label: "Usage",
    icon: Coins,
    keywords: ["tokens", "cost", "billing", "turns", "money", "price", "spending"],
  },
  {
    id: "experimental",
    label: "Experimental",
    icon: FlaskConical,
    keywords: [
      "experimental",
      "feature flags",
      "flags",
      "beta",
      "preview",
      "rooms",
      "live mockups",
      "live pages",
      "quick starts",
      "warm",
      "boat",
      "early access",
    ],
  },
] as const satisfies readonly BotSettingsSection[];

export type BotSettingsSectionId = (typeof BOT_SETTINGS_SECTIONS)[number]["id"];

/** `query` must be trimmed and in lower case. */
export function matchesSettingsSearch({ label, keywords }: BotSettingsSection, query: string): boolean {
  return [label.toLowerCase(), ...keywords].some((text) => text.includes(query));
}
