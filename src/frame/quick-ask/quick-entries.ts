import { stripConfettiMarker } from "@/lib/conversation/confetti";
import { withoutMarks } from "@/lib/conversation/preview-line";
import { translate } from "@/lib/language/translate";
import type { Bot } from "@/lib/records/bot";
import type { Group } from "@/lib/records/group";
import type { ChatMessage } from "@/lib/records/message";
import { activeBranch } from "@/lib/threads/active-branch";
import { type Presence, presenceOf } from "@/lib/threads/presence";

/** A conversation that can be opened from anywhere. */
export interface QuickEntry {
  readonly id: string;
  readonly name: string;
  /** What was said last. */
  readonly preview: string;
  readonly presence: Presence;
  /** Missing for a group. */
  readonly bot?: Bot;
}

/** A question that names who is to answer it. */
export interface Mention {
  readonly bot: Bot;
  readonly question: string;
}

/** How many entries stand side by side. */
const COLUMNS = 3;

const STEPS: Readonly<Record<string, number>> = {
  ArrowRight: 1,
  ArrowLeft: -1,
  ArrowDown: COLUMNS,
  ArrowUp: -COLUMNS,
};

/**
 * The conversations whose name or last words hold what was typed. A question that is found nowhere leaves all bots to
 * choose from: it can be sent to any of them.
 */
export function quickEntries(bots: readonly Bot[], groups: readonly Group[], typed: string): readonly QuickEntry[] {
  const mention = findMention(bots, typed);
  if (mention) return [botEntry(mention.bot)];
  const words = typed.trim().toLowerCase().replace(/^@/, "");
  const botEntries = bots.filter(({ hidden }) => !hidden).map(botEntry);
  const found = [...botEntries, ...groups.map(groupEntry)].filter(({ name, preview }) =>
    [name, preview].some((text) => text.toLowerCase().includes(words)),
  );
  return found.length === 0 && /\s/.test(words) ? botEntries : found;
}

/** Reads "@name question". Of several bots that the name fits, the first one is meant. */
export function findMention(bots: readonly Bot[], typed: string): Mention | undefined {
  const [, name = "", question = ""] = /^\s*@(\S+)\s+(\S.*)$/s.exec(typed) ?? [];
  const bot = bots.find((candidate) => !candidate.hidden && nameInOneWord(candidate).startsWith(name.toLowerCase()));
  return question && bot ? { bot, question: question.trim() } : undefined;
}

/** Where an arrow key leads in the grid; it ends at its first and last entry. */
export function entryForKey(key: string, current: number, count: number): number | undefined {
  const step = STEPS[key];
  return step === undefined ? undefined : Math.max(0, Math.min(current + step, count - 1));
}

function botEntry(bot: Bot): QuickEntry {
  const messages = activeBranch(bot);
  const presence = presenceOf({ working: bot.busy, waiting: bot.activity === "waiting-on-you", messages });
  return { id: bot.id, name: bot.name, preview: lastWords(messages), presence, bot };
}

function groupEntry({ id, name, working, busyBotId, messages = [] }: Group): QuickEntry {
  const presence = presenceOf({ working: working || busyBotId !== null, messages });
  return { id, name, preview: lastWords(messages), presence };
}

function lastWords(messages: readonly ChatMessage[]): string {
  const last = messages.findLast(
    (message) => message.kind === "activity" || (message.kind === "text" && message.text.trim() !== ""),
  );
  if (last?.kind === "activity") return last.tool.spoken || last.tool.name;
  if (last?.kind !== "text") return "";
  const text = withoutMarks(stripConfettiMarker(last.text)).replace(/\s+/g, " ").trim();
  return last.role === "user" ? `${translate("quick.you")}: ${text}` : text;
}

function nameInOneWord({ name }: Bot): string {
  return name.toLowerCase().replace(/\s/g, "");
}
