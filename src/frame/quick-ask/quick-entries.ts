import { isOwnUserMessage, textWithPeerName } from "@/lib/conversation/peer-message";
import { stripMarkdown } from "@/lib/conversation/preview-line";
import { readableText } from "@/lib/conversation/readable-text";
import { translate } from "@/lib/language/translate";
import type { Bot } from "@/lib/records/bot";
import type { Group } from "@/lib/records/group";
import type { ChatMessage } from "@/lib/records/message";
import { foldText } from "@/lib/text/fold-text";
import { activeBranch } from "@/lib/threads/active-branch";
import { type Presence, presenceLabel, presenceOf } from "@/lib/threads/presence";
import { botPresence, groupIsWaiting } from "@/lib/threads/thread-entries";
import { runningCallLabel } from "@/lib/tools/current-activity";
import { toolCallLabel } from "@/lib/tools/tool-label";

/** One conversation in the quick-ask grid. */
export interface QuickEntry {
  readonly id: string;
  readonly name: string;
  /** The latest message, as one line. */
  readonly preview: string;
  readonly presence: Presence;
  /** Undefined for a group chat. */
  readonly bot?: Bot;
}

/** A parsed "@name question" input. */
export interface Mention {
  readonly bot: Bot;
  readonly question: string;
}

/** Must match the panel's `grid-cols-3`. */
const COLUMNS = 3;

const STEPS: Readonly<Record<string, number>> = {
  ArrowRight: 1,
  ArrowLeft: -1,
  ArrowDown: COLUMNS,
  ArrowUp: -COLUMNS,
};

/**
 * The conversations whose name or preview contains the typed text. If nothing matches and the text has several words,
 * all bots are listed, because the text may be a question for any of them.
 */
export function quickEntries(bots: readonly Bot[], groups: readonly Group[], typed: string): readonly QuickEntry[] {
  const mention = findMention(bots, typed);
  if (mention) return [botEntry(mention.bot)];
  const words = foldText(typed.trim()).replace(/^@/, "");
  const botEntries = bots.filter(({ hidden }) => !hidden).map(botEntry);
  const found = [...botEntries, ...groups.map(groupEntry)].filter(({ name, preview }) =>
    [name, preview].some((text) => foldText(text).includes(words)),
  );
  return found.length === 0 && /\s/.test(words) ? botEntries : found;
}

/**
 * Parses "@name question". If no bot has exactly this name, the first one whose name starts with it is meant: "@Max"
 * must not reach Maxine.
 */
export function findMention(bots: readonly Bot[], typed: string): Mention | undefined {
  const [, name = "", question = ""] = /^\s*@(\S+)\s+(\S.*)$/s.exec(typed) ?? [];
  const matching = bots.filter((bot) => !bot.hidden && nameWithoutSpaces(bot).startsWith(foldText(name)));
  const bot = matching.find((candidate) => nameWithoutSpaces(candidate) === foldText(name)) ?? matching[0];
  return question && bot ? { bot, question: question.trim() } : undefined;
}

/** The grid index that an arrow key moves to, clamped to the first and last entry. */
export function entryForKey(key: string, current: number, count: number): number | undefined {
  const step = STEPS[key];
  return step === undefined ? undefined : Math.max(0, Math.min(current + step, count - 1));
}

function botEntry(bot: Bot): QuickEntry {
  const presence = botPresence(bot, {});
  return { id: bot.id, name: bot.name, preview: previewOf(activeBranch(bot), presence), presence, bot };
}

function groupEntry(group: Group): QuickEntry {
  const { id, name, working, busyBotId, messages = [] } = group;
  const presence = presenceOf({ waiting: groupIsWaiting(group), working: working || busyBotId !== null, messages });
  return { id, name, preview: previewOf(messages, presence), presence };
}

function previewOf(messages: readonly ChatMessage[], presence: Presence): string {
  const last = messages.findLast(
    (message) => message.kind === "activity" || (message.kind === "text" && message.text.trim() !== ""),
  );
  if (last?.kind === "activity") {
    if (last.tool.ok !== undefined) return toolCallLabel(last.tool);
    // A call that waits for approval is not running yet.
    return presence === "waiting" ? presenceLabel(presence) : runningCallLabel(last.tool);
  }
  if (last?.kind !== "text") return "";
  const text = stripMarkdown(readableText(textWithPeerName(last)))
    .replace(/\s+/g, " ")
    .trim();
  return isOwnUserMessage(last) ? `${translate("quick.you")}: ${text}` : text;
}

function nameWithoutSpaces({ name }: Bot): string {
  return foldText(name).replace(/\s/g, "");
}
