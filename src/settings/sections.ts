import {
  Archive,
  Building2,
  Coins,
  FlaskConical,
  KeyRound,
  type LucideIcon,
  Monitor,
  Palette,
  SlidersHorizontal,
  Smartphone,
  Terminal,
  Users,
} from "lucide-react";
import { desktopBridge, isRemoteClient } from "@/lib/bridge/bridge";
import { SEND_KEYS, sendKeyLabel } from "@/lib/keyboard/send-key";
import { LANGUAGE_OPTIONS, translate, translateOr } from "@/lib/language/translate";
import type { Configuration } from "@/lib/records/config";
import { fleetAvailable } from "@/lib/settings/fleet";
import { SKINS } from "@/lib/skins/skins";
import { foldText } from "@/lib/text/fold-text";
import { USAGE_GROUPING_LABELS, USAGE_PERIODS } from "./usage/usage-history";

export type SettingsSectionId =
  | "general"
  | "zoravarWorkspaces"
  | "organization"
  | "appearance"
  | "experimental"
  | "connections"
  | "engines"
  | "companion"
  | "computer"
  | "usage"
  | "people"
  | "backups"
  | "workspaces";

export interface SettingsSection {
  readonly id: SettingsSectionId;
  readonly labelKey: `settings.section.${SettingsSectionId}`;
  readonly icon: LucideIcon;
  /** Additional search words in lower case. They are English in every language. */
  readonly keywords: readonly string[];
}

/** The message keys of each section's rows, without ".title" and ".subtitle", and of their options. */
const ROWS: Readonly<Partial<Record<SettingsSectionId, readonly string[]>>> = {
  general: [
    ...["language.system", "microphone.systemDefault", "dictationEngine.whisper"],
    ...["dictationEngine.native.mac", "dictationEngine.native.windows"],
    ...["account.deleteTitle", "account.deleteSubtitle"],
    ...["profile", "language", "analytics", "replySound", "dictationEngine", "microphone", "notifications", "welcome"],
    ...["quietHours", "simpleMode", "updates", "diagnostics", "account"],
  ].map((row) => `settings.${row}`),
  appearance: [
    ...["skin", "mascotStyle", "mascotEyes", "sendKey", "threadDisplay", "toolCalls"],
    ...["mascotStyle.classic", "mascotStyle.plush", "mascotEyes.glossy", "mascotEyes.simple"],
    ...SKINS.map(({ id }) => `skin.${id}`),
  ].map((row) => `settings.${row}`),
  experimental: ["settings.experimental", "settings.experimental.skillAuthoring", "settings.experimental.browser"],
  usage: [
    ...["usage", "usage.budget", "usage.history", "usage.history.export", "usage.prices", "usage.wallet"],
    ...Object.values(USAGE_GROUPING_LABELS),
    ...USAGE_PERIODS.map(({ labelKey }) => labelKey),
  ],
  people: ["teamMembers.yourTeam", "teamMembers.members", "teamMembers.invite", "teamMembers.intro"],
};

/** The options' names that are the same in every language. */
function optionNames(id: SettingsSectionId): readonly string[] {
  if (id === "general") return LANGUAGE_OPTIONS.map(({ label }) => label);
  return id === "appearance" ? [...SKINS.map(({ name }) => name), ...SEND_KEYS.map(sendKeyLabel)] : [];
}

const APP_SETTINGS_SECTIONS: readonly SettingsSection[] = [
  defineSection(
    "general",
    SlidersHorizontal,
    "profile, name, email, analytics, updates, threads, parallel, concurrency, sound, reply sound, pop, audio, notifications, tour, microphone, mic, dictation, voice input, speech, whisper, engine",
  ),
  defineSection("zoravarWorkspaces", Building2, "workspace, cloud, hosted, vps, server, connect, pair, switch, local"),
  defineSection("organization", Building2, "company, organization, sign in, enroll, managed, models, disconnect"),
  defineSection(
    "appearance",
    Palette,
    "skin, theme, appearance, dark mode, light mode, tools, tool calls, threads, show threads, hide threads, sidebar, display, send, enter, return, shift+enter, ctrl+enter, cmd+enter, new line, keyboard, ime",
  ),
  defineSection("experimental", FlaskConical, "early, preview, learn, skill, authoring, browser, profiles"),
  defineSection("connections", KeyRound, "keys, api, composio, box, xai, vps"),
  defineSection("engines", Terminal, "models, claude, grok, providers, cli"),
  defineSection(
    "companion",
    Smartphone,
    "companion, device, phone, desktop, client, host, pair, pairing, mobile, https, secure, tailscale, wifi, remote, advanced, domain, dns, self-hosted, server, caddy",
  ),
  defineSection("computer", Monitor, "vm, virtual, desktop"),
  defineSection("usage", Coins, "tokens, cost, billing, payment, add credits, csv"),
  defineSection("people", Users, "people, users, invite, sign in, members, admins, access"),
  defineSection("backups", Archive, "export, import, restore, full backup, password, recovery"),
  defineSection("workspaces", Building2, "clients, tenants, fleet, workspaces"),
];

/** Sections for features that the platform does not offer. */
const HIDDEN: readonly SettingsSectionId[] = [
  "zoravarWorkspaces",
  "organization",
  "engines",
  "companion",
  "computer",
  "backups",
  "workspaces",
  "connections",
];

const REMOTE_CLIENT_SECTIONS: readonly string[] = ["companion", "appearance", "zoravarWorkspaces"];

export function offeredSections(config: Configuration | null): readonly SettingsSection[] {
  const bridge = desktopBridge();
  return APP_SETTINGS_SECTIONS.filter(({ id }) => {
    if (HIDDEN.includes(id)) return false;
    if (isRemoteClient() && !REMOTE_CLIENT_SECTIONS.includes(id)) return false;
    if (id === "zoravarWorkspaces") return !!bridge?.environments;
    if (id === "organization") return !!bridge?.organization;
    return id !== "workspaces" || (config !== null && fleetAvailable(config));
  });
}

/** Returns the section that a stored id refers to. The current window may not offer it. */
export function requestedSection(stored: string): string {
  const isRedirected = stored === "remote" || (isRemoteClient() && !REMOTE_CLIENT_SECTIONS.includes(stored));
  return isRedirected ? "companion" : stored;
}

/**
 * Searches the section's name, the texts of its rows and synonyms in the current language, and also its English
 * keywords.
 */
export function settingsSectionMatches({ id, labelKey, keywords }: SettingsSection, search: string): boolean {
  const query = foldText(search.trim());
  const rows = (ROWS[id] ?? []).flatMap((row) => [row, `${row}.title`, `${row}.subtitle`]);
  const texts = [...rows, `settings.words.${id}`].map((key) => translateOr(key, ""));
  return [translate(labelKey), ...texts, ...optionNames(id), ...keywords].some((text) =>
    foldText(text).includes(query),
  );
}

function defineSection(id: SettingsSectionId, icon: LucideIcon, keywords: string): SettingsSection {
  return { id, labelKey: `settings.section.${id}`, icon, keywords: keywords.split(", ") };
}
