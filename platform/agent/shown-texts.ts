import type { RuntimeMessage } from "@shared/runtime/messages";

/** The texts of a message without the notes for the agent, which the chat does not show. */
export function shownTexts({ parts }: RuntimeMessage): readonly string[] {
  return parts.flatMap((part) => (part.type === "text" && !part.synthetic && !part.ignored ? part.text : []));
}
