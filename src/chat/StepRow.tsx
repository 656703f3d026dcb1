import { useMemo } from "react";
import { computerSurface } from "@/lib/computer/place";
import { translate } from "@/lib/language/translate";
import type { ActivityMessage } from "@/lib/records/message";
import type { ToolCall } from "@/lib/records/tool-call";
import { toolPlace } from "@/lib/tools/tool-place";
import { useStore } from "@/store";
import { Banner } from "@/ui";
import { ToolActivityRow } from "./tools/ToolActivityRow";

const ERROR_PREFIX = "error:";

export interface StepRowProps {
  readonly message: ActivityMessage;
  readonly botId: string;
  readonly threadId: string;
}

/** A step of the bot: a thought or a tool call, or why one was stopped. */
export function StepRow({ message: { tool }, botId, threadId }: StepRowProps) {
  const context = useMemo(() => ({ kind: "bot", botId, threadId }) as const, [botId, threadId]);
  const store = useStore();
  if (tool.name.startsWith(ERROR_PREFIX)) return <Banner>{tool.name.slice(ERROR_PREFIX.length).trim()}</Banner>;
  // Where the thread works now is no news for the steps behind it: a change draws none of them again.
  const bot = store.state().bots.find(({ id }) => id === botId);
  const task = bot?.tasks.find((candidate) => candidate.threadId === threadId);
  const place = bot && toolPlace(tool.name, computerSurface(bot, task));
  const shown = tool.name === "reasoning" ? { ...tool, spoken: thoughtLabel(tool) } : tool;
  return <ToolActivityRow tool={shown} place={place} showContext={context} />;
}

function thoughtLabel({ ok, durationMs }: ToolCall): string {
  if (ok === undefined) return translate("chat.reasoning.thinking");
  if (durationMs === undefined) return translate("chat.reasoning.thought");
  return translate("chat.reasoning.thoughtFor", { seconds: Math.max(1, Math.round(durationMs / 1000)) });
}
