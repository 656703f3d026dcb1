import type { Bot } from "@/lib/records/bot";
import type { EngineInstance } from "@/lib/records/engine-instance";
import { filterMentionCandidates, isCompleteMention } from "@/lib/references/mentions";
import { engineOf, type Recipient } from "../conversation";
import { mentionQueryAt, type TypedQuery } from "./mention-query";
import { type SlashCommand, slashCommands, slashQueryAt } from "./slash-commands";
import { matchingFiles, type ThreadFile } from "./thread-files";

/** One entry of the autocomplete list. */
export type Suggestion =
  | { readonly kind: "command"; readonly name: string; readonly command: SlashCommand }
  | { readonly kind: "bot"; readonly name: string; readonly bot: Bot }
  | { readonly kind: "everyone"; readonly name: "everyone"; readonly reached: number }
  | { readonly kind: "file"; readonly name: string; readonly path: string };

/** The text before the caret that opens the autocomplete list, and the character that starts it. */
export interface Trigger extends TypedQuery {
  readonly sign: "/" | "@";
}

export function triggerAt(text: string, caret: number): Trigger | null {
  const command = slashQueryAt(text, caret);
  if (command) return { ...command, sign: "/" };
  const mention = mentionQueryAt(text, caret);
  return mention && { ...mention, sign: "@" };
}

export interface SuggestionSources {
  readonly recipient: Recipient;
  readonly bots: readonly Bot[];
  readonly engines: readonly EngineInstance[];
  readonly canAuthorSkills: boolean;
  /** The files of the thread's folders on this computer. */
  readonly files: readonly ThreadFile[];
}

export function suggestionsFor({ sign, query }: Trigger, sources: SuggestionSources): readonly Suggestion[] {
  const { recipient, bots, engines, canAuthorSkills, files } = sources;
  if (sign === "/") {
    const recipientBots = recipient.kind === "bot" ? [recipient.bot] : recipient.members;
    const hasTools = recipientBots.some((bot) => engineOf(bot, engines)?.capabilities.agentsMcp);
    const abilities = { canLearn: canAuthorSkills && hasTools, canSetUp: recipient.kind === "bot" && hasTools };
    return slashCommands(query, abilities).map((command) => ({ kind: "command", name: command.id, command }));
  }
  const botSuggestion = (bot: Bot): Suggestion => ({ kind: "bot", name: bot.name, bot });
  if (recipient.kind === "bot") {
    const others = bots.filter(({ id, hidden }) => id !== recipient.bot.id && !hidden);
    // Otherwise, Enter would not send the message, but replace the mention by a file whose path contains the name.
    if (isCompleteMention(others, query)) return [];
    const found = matchingFiles(files, query).map(({ path, rel }): Suggestion => ({ kind: "file", name: rel, path }));
    return [...filterMentionCandidates(others.map(botSuggestion), query), ...found];
  }
  const { group, members } = recipient;
  const everyone: Suggestion[] = group.dm ? [] : [{ kind: "everyone", name: "everyone", reached: members.length }];
  return filterMentionCandidates([...everyone, ...members.map(botSuggestion)], query);
}

/** The text that replaces the typed query when a suggestion is picked. */
export function suggestedText(suggestion: Suggestion): string {
  if (suggestion.kind === "command") return suggestion.command.text;
  return suggestion.kind === "file" ? `${suggestion.path} ` : `@${suggestion.name} `;
}
