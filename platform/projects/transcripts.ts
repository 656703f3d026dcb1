import type { RuntimeMessage } from "@shared/runtime/messages";
import { shownTexts } from "../agent/shown-texts";

/** Returns the last `limit` messages before the message `before`, oldest first, in the runtime's own format. */
export function savedTranscript(history: readonly RuntimeMessage[], limit: number, before?: string): object {
  const end = before ? history.findIndex(({ info }) => info.id === before) : -1;
  const messages = (end === -1 ? history : history.slice(0, end)).slice(-limit);
  return { available: true, source: "mirror", messages };
}

/** Returns the last `limit` messages as plain text, each truncated to `characters` characters. */
export function compactTranscript(history: readonly RuntimeMessage[], limit: number, characters: number): object {
  return {
    available: true,
    reason: null,
    messages: history.slice(-limit).map((message) => compactMessage(message, characters)),
  };
}

function compactMessage(message: RuntimeMessage, characters: number): object {
  const { info, parts } = message;
  const { created, completed } = info.time;
  const turnHasEnded = completed !== undefined && info.finish !== "tool-calls";
  return {
    role: info.role,
    created: new Date(created).toISOString(),
    completed: turnHasEnded ? new Date(completed).toISOString() : null,
    text: shownTexts(message).join("\n").slice(0, characters),
    tools: parts.flatMap((part) => (part.type === "tool" ? [{ tool: part.tool, status: part.state.status }] : [])),
    ...(info.error && { error: { name: info.error.name, message: info.error.data?.message ?? info.error.name } }),
  };
}
