import type { RuntimeToolPart } from "@shared/runtime/messages";
import { isDeepEqual } from "@shared/values/deep-equal";
import type { ToolCall } from "@/lib/records/tool-call";
import { botIdOf } from "../bots/bot-record";
import type { CloudProject } from "../bots/platform-records";
import { readBotPrefs } from "../preferences/bot-preferences";
import type { LiveThread } from "../threads/live-threads";

/** Thread-wide inputs of the projection, other than the messages. */
export interface RowSettings {
  readonly showsPages: boolean;
  /** Whether the thread's runtime is known, which is needed to build preview URLs. */
  readonly isRuntimeKnown: boolean;
  /** Maps a reply's stored id to the stored id of the row it replies to. */
  readonly replies: Readonly<Record<string, string | undefined>> | undefined;
  /** Cache of the tool calls projected with these settings. */
  readonly toolCalls: WeakMap<RuntimeToolPart, ToolCall>;
}

/** Returns the current settings, reusing `known` if nothing changed. */
export function readRowSettings(live: LiveThread, known: RowSettings | undefined): RowSettings {
  const settings = {
    showsPages: livePagesEnabled(live.bot.project),
    isRuntimeKnown: live.opencodeSessionId !== undefined,
    replies: readBotPrefs(botIdOf(live.bot)).threadReplies?.[live.threadId],
  };
  if (known && isDeepEqual({ ...settings, toolCalls: known.toolCalls }, known)) return known;
  return { ...settings, toolCalls: new WeakMap() };
}

/** Whether HTML pages from the bot's show tool are embedded in its threads. */
export function livePagesEnabled({ experimental }: CloudProject): boolean {
  return experimental?.live_mockups === true;
}
