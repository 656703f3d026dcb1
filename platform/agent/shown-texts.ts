import type { RuntimeMessage } from "@shared/runtime/messages";

/** Returns the visible texts of a message, without notes that only the agent receives. */
export function shownTexts({ parts }: RuntimeMessage): readonly string[] {
  return parts.flatMap((part) => (part.type === "text" && !part.synthetic && !part.ignored ? part.text : []));
}
