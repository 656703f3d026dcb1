import type { RuntimeEvent } from "@/lib/records/runtime-event";
import type { ById } from "./app-state";
import { withoutKey } from "./reducer/changes";

/**
 * The text streamed since each thread's last message update, by thread id. It changes many times a second and soon
 * becomes part of a message, so it is kept out of `AppState`.
 */
export type StreamingTexts = ById<StreamingText>;

export interface StreamingText {
  readonly reply: string;
  readonly reasoning: string;
}

export const NO_STREAMING_TEXT: StreamingText = { reply: "", reasoning: "" };

type ContentDelta = Extract<RuntimeEvent, { type: "content.delta" }>;

export function withDelta(texts: StreamingTexts, { threadId, streamKind, delta }: ContentDelta): StreamingTexts {
  const { reply, reasoning } = texts[threadId] ?? NO_STREAMING_TEXT;
  const text =
    streamKind === "assistant_text" ? { reply: reply + delta, reasoning } : { reply, reasoning: reasoning + delta };
  return { ...texts, [threadId]: text };
}

export function withoutStreamingText(texts: StreamingTexts, threadId: string): StreamingTexts {
  return withoutKey(texts, threadId);
}
