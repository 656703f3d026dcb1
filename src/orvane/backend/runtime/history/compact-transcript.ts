import type { RuntimeMessage, RuntimePart } from "@shared/runtime/messages";
import { z } from "zod";
import { cloudApi } from "../../platform/cloud-api";
import { HttpError } from "../../router/responses";
import { firstValidTime } from "../bots/platform-records";

const text = z.string().catch("");

const messageSchema = z.object({
  role: text,
  created: text,
  text,
  tools: z.array(z.object({ tool: text, status: text })).catch([]),
  error: z.object({ name: text, message: text }).optional().catch(undefined),
});

const transcriptSchema = z.object({
  available: z.unknown().optional(),
  reason: z.unknown().optional(),
  messages: z.array(messageSchema),
});

/**
 * Fetches the platform's compact transcript of a thread and converts it to runtime messages. This is the fallback when
 * the saved runtime history is unavailable, and it produces the same row ids. Undefined if there is no transcript.
 */
export async function readCompactHistory(
  projectId: string,
  threadId: string,
): Promise<readonly RuntimeMessage[] | undefined> {
  const path = `/projects/${projectId}/sessions/${threadId}/transcript?limit=200&chars=5000`;
  const transcript = transcriptSchema.safeParse(await cloudApi.get(path)).data;
  const { available, reason = "-", messages = [] } = transcript ?? {};
  const found = `available=${available} reason=${reason} messages=${messages.length}`;
  console.info(`[orvane bots] transcript ${threadId}: ${found}`);
  if (!transcript) throw new HttpError("Orvane answered without the thread's messages", 502);
  if (available === false && messages.length === 0) return undefined;
  return messages.map((message, index) => runtimeMessageOf(message, `transcript:${index}`, threadId));
}

function runtimeMessageOf(
  { role, created, text: content, tools, error }: z.infer<typeof messageSchema>,
  id: string,
  sessionID: string,
): RuntimeMessage {
  const isUser = role === "user";
  const at = firstValidTime(created) ?? Date.now();
  const place = { messageID: id, sessionID };
  const parts: RuntimePart[] = tools.map(({ tool, status }, index) => ({
    ...place,
    id: `${id}:${index}`,
    type: "tool",
    tool: tool || "tool",
    state: { status: status === "completed" || status === "error" ? status : "pending" },
  }));
  if (content)
    parts.push({ ...place, id: `${id}:text`, type: "text", text: isUser ? content : withoutMarkdown(content) });
  return {
    info: {
      id,
      sessionID,
      role: isUser ? "user" : "assistant",
      time: { created: at, completed: at },
      // Do not show a stopped turn as an error.
      ...(error && error.name !== "MessageAbortedError" && { error: { ...error, data: { message: error.message } } }),
    },
    parts,
  };
}

/** Strips markdown syntax: the transcript may have lost its line breaks, so the syntax would not render. */
export function withoutMarkdown(markdown: string): string {
  return markdown
    .replace(/(^|\s)#{1,6}\s+/g, "$1")
    .replace(/(^|\s)(?:[-*+]|\d+\.)\s+(?=\S)/g, "$1• ")
    .replace(/```\w*\s?/g, " ")
    .replace(/\s{2,}/g, " ")
    .trim();
}
