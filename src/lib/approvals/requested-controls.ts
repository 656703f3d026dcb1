import type { ApprovalCard } from "@/lib/records/card";
import type { ChatMessage } from "@/lib/records/message";
import { connectorCallOf } from "@/lib/tools/connector-call";

/**
 * The controls that a pending request would use on a web page, such as `[el_8] button "Pay"`. The request itself has only
 * their references, so they are read from the tool result that listed them.
 */
export function requestedControls({ subtitle }: ApprovalCard, messages: readonly ChatMessage[]): readonly string[] {
  const observation = /\bobservationId\W+(\w+)/.exec(subtitle)?.[1];
  if (!observation) return [];
  // Use the latest result with this id, because the ids are reused after a restart of the app.
  const result = messages
    .flatMap((message) =>
      message.kind === "activity" && message.tool.output?.includes(`"${observation}"`) ? [message.tool] : [],
    )
    .map((tool) => connectorCallOf(tool)?.result)
    .findLast((listed) => listed?.observationId === observation);
  const targets = Array.isArray(result?.targets) ? result.targets.map(String) : [];
  const references = Array.from(subtitle.matchAll(/\bref\W+(\w+)/g), ([, reference]) => `[${reference}] `);
  return targets.filter((line) => references.some((reference) => line.replace(/^\*/, "").startsWith(reference)));
}
