import type { Bot } from "@/lib/records/bot";
import type { EngineInstance } from "@/lib/records/instance";
import { filterMentionCandidates } from "@/lib/references/mentions";
import { engineOf, type Reader } from "../conversation";
import { mentionQueryAt, type TypedQuery } from "./mention-query";
import { type SlashCommand, slashCommands, slashQueryAt } from "./slash-commands";

/** Something to be written for the person. */
export type Suggestion =
  | { readonly kind: "command"; readonly name: string; readonly command: SlashCommand }
  | { readonly kind: "bot"; readonly name: string; readonly bot: Bot }
  | { readonly kind: "everyone"; readonly name: "everyone"; readonly reached: number };

/** What the person is typing that may be finished for them. */
export interface Typed extends TypedQuery {
  readonly sign: "/" | "@";
}

export function typedAt(text: string, caret: number): Typed | null {
  const command = slashQueryAt(text, caret);
  if (command) return { ...command, sign: "/" };
  const mention = mentionQueryAt(text, caret);
  return mention && { ...mention, sign: "@" };
}

export interface SuggestionSources {
  readonly reader: Reader;
  readonly bots: readonly Bot[];
  readonly engines: readonly EngineInstance[];
  readonly canAuthorSkills: boolean;
}

export function suggestionsFor({ sign, query }: Typed, sources: SuggestionSources): readonly Suggestion[] {
  const { reader, bots, engines, canAuthorSkills } = sources;
  if (sign === "/") {
    const readers = reader.kind === "bot" ? [reader.bot] : reader.members;
    const hasTools = readers.some((bot) => engineOf(bot, engines)?.capabilities.agentsMcp);
    const abilities = { canLearn: canAuthorSkills && hasTools, canSetUp: reader.kind === "bot" && hasTools };
    return slashCommands(query, abilities).map((command) => ({ kind: "command", name: command.id, command }));
  }
  const named = (bot: Bot): Suggestion => ({ kind: "bot", name: bot.name, bot });
  if (reader.kind === "bot") {
    const others = bots.filter(({ id, hidden }) => id !== reader.bot.id && !hidden);
    return filterMentionCandidates(others.map(named), query);
  }
  const { group, members } = reader;
  const everyone: Suggestion[] = group.dm ? [] : [{ kind: "everyone", name: "everyone", reached: members.length }];
  return filterMentionCandidates([...everyone, ...members.map(named)], query);
}

/** What stands in the box in the place of the typed words. */
export function suggestedText(suggestion: Suggestion): string {
  return suggestion.kind === "command" ? suggestion.command.text : `@${suggestion.name} `;
}
