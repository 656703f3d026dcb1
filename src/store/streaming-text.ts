import type { RuntimeEvent } from "@/lib/records/runtime-event";
import type { ById } from "./app-state";
import { withoutKey } from "./reducer/changes";

/**
 * The words of each thread that have come since its last message was told. They come many times a second and are
 * soon part of a message, so they never enter the state.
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
