import type { IdeChatEntry } from "@shared/code-remote/records";
import { splitAgentReply } from "./split-agent-reply";
import { toolStepFilePath } from "./work-steps";

const MAX_FILES = 40;

/** The files that the agent has worked on or named, the latest first. */
export function filesOfChat(items: readonly IdeChatEntry[]): readonly string[] {
  const files = new Set<string>();
  for (const item of items.toReversed()) {
    for (const path of filesOfItem(item)) if (files.size < MAX_FILES) files.add(path);
  }
  return [...files];
}

function filesOfItem(item: IdeChatEntry): readonly string[] {
  if (item.k === "assistant") return splitAgentReply(item.text).files;
  const path = item.k === "tool" ? toolStepFilePath(item) : undefined;
  return path === undefined ? [] : [path];
}
