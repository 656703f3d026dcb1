import { isRecord } from "@shared/values/is-record";
import { oneLine } from "@shared/values/one-line";
import { z } from "zod";
import { stripMarkdown } from "@/lib/conversation/preview-line";
import { readableText } from "@/lib/conversation/readable-text";
import { createStoredValue } from "@/lib/storage/stored-value";

const THREAD_PREVIEW_MAX_ENTRIES = 300;
const THREAD_PREVIEW_MAX_CHARS = 140;
/** Only the start of a message is read: on a long hostile one, the patterns below would take minutes. */
const READ_CHARS = 10_000;

const previewSchema = z.object({
  text: z.string(),
  role: z.enum(["user", "bot"]),
  /** When this was last known to be the thread's newest message, in milliseconds since the epoch. */
  at: z.number().catch(0),
});

export type ThreadPreview = Readonly<z.infer<typeof previewSchema>>;

type Previews = Readonly<Record<string, ThreadPreview>>;

/** The last message that this device has seen in each thread, by thread id. */
export const threadPreviews = createStoredValue<Previews>("orvane-thread-previews", parsePreviews, {});

/** Stores a thread's last message, unless a later one is stored. */
export function recordThreadPreview(threadId: string, message: ThreadPreview): void {
  const text = previewText(message.text);
  const previews = threadPreviews.read();
  const known = previews[threadId];
  if (threadId === "" || text === "" || (known && known.at > message.at)) return;
  if (known?.text === text && known.at === message.at) return;
  const entries = Object.entries({ ...previews, [threadId]: { ...message, text } });
  const newest = entries.toSorted(([, one], [, other]) => other.at - one.at).slice(0, THREAD_PREVIEW_MAX_ENTRIES);
  threadPreviews.set(Object.fromEntries(newest));
}

export function forgetThreadPreview(threadId: string): void {
  const { [threadId]: known, ...others } = threadPreviews.read();
  if (known) threadPreviews.set(others);
}

/** Converts a Markdown message to one line of plain text. */
export function previewText(markdown: string): string {
  const text = readableText(markdown)
    .slice(0, READ_CHARS)
    .replace(/```.*?```/gs, " ")
    .replace(/!(?=\[([^\]]*)\]\()/g, (_, alt: string) => (alt ? "🖼 " : "🖼 Image"));
  const line = oneLine(stripMarkdown(text));
  return line.length > THREAD_PREVIEW_MAX_CHARS ? `${line.slice(0, THREAD_PREVIEW_MAX_CHARS - 1).trimEnd()}…` : line;
}

function parsePreviews(value: unknown): Previews | undefined {
  if (!isRecord(value)) return undefined;
  const entries = Object.entries(value).flatMap(([threadId, stored]) => {
    const preview = previewSchema.safeParse(stored).data;
    return preview ? [[threadId, preview] as const] : [];
  });
  return Object.fromEntries(entries);
}
