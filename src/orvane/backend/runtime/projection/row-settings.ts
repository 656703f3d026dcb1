import type { RuntimeToolPart } from "@shared/runtime/messages";
import type { ToolCall } from "@/lib/records/tool-call";
import { botIdOf } from "../bots/bot-record";
import type { CloudProject } from "../bots/platform-records";
import { readBotPrefs } from "../preferences/bot-preferences";
import type { LiveThread } from "../threads/live-threads";
import { isSameValue } from "../threads/same-value";

/** What all rows of a thread depend on beside its messages. */
export interface RowSettings {
  readonly showsPages: boolean;
  /** Only then are the addresses of the bot's servers known. */
  readonly isRuntimeKnown: boolean;
  /** The stored ids of the rows that replies answer, by the reply's. */
  readonly replies: Readonly<Record<string, string | undefined>> | undefined;
  /** Calls as they are told under these settings. */
  readonly toolCalls: WeakMap<RuntimeToolPart, ToolCall>;
}

/** The settings in force; the same object while nothing about them changes. */
export function readRowSettings(live: LiveThread, known: RowSettings | undefined): RowSettings {
  const settings = {
    showsPages: livePagesEnabled(live.bot.project),
    isRuntimeKnown: live.opencodeSessionId !== undefined,
    replies: readBotPrefs(botIdOf(live.bot)).threadReplies?.[live.threadId],
  };
  if (known && isSameValue({ ...settings, toolCalls: known.toolCalls }, known)) return known;
  return { ...settings, toolCalls: new WeakMap() };
}

/** Whether pages that the bot shows may come into its threads. */
export function livePagesEnabled({ experimental }: CloudProject): boolean {
  return experimental?.live_mockups === true;
}
