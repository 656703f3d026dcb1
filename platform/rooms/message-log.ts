import { rmSync } from "node:fs";
import { appendLine } from "@shared/files/append-line";
import { writeFileAtomically } from "@shared/files/atomic-write";
import { tryParseJson } from "@shared/values/try-parse-json";
import { z } from "zod";
import { linesOf } from "../records/lines";

const messageSchema = z.object({
  id: z.string(),
  seq: z.number(),
  at: z.string(),
  text: z.string(),
  sender: z.union([
    z.object({ kind: z.literal("member"), userId: z.string(), label: z.string() }),
    z.object({ kind: z.literal("session"), sessionId: z.string(), label: z.string() }),
  ]),
  /** The number of the message whose thread this one belongs to. */
  replyTo: z.number().nullable(),
});

export type LoggedMessage = Readonly<z.infer<typeof messageSchema>>;

export interface PageQuery {
  readonly after?: number | undefined;
  readonly before?: number | undefined;
  readonly limit: number;
  /** Restricts the page to messages that are not replies. */
  readonly top?: boolean | undefined;
  /** Restricts the page to the message with this number and its replies. */
  readonly thread?: number | undefined;
}

/**
 * The messages of one room, in an append-only file with one message per line. Posting and reading a page cost the same
 * in a long room as in a short one.
 */
export class MessageLog {
  readonly #file: string;
  /** Every list is in ascending order of message number. */
  readonly #all: LoggedMessage[] = [];
  readonly #top: LoggedMessage[] = [];
  readonly #replies = new Map<number, LoggedMessage[]>();
  readonly #byUser = new Map<string, LoggedMessage[]>();
  readonly #onPosted: (message: LoggedMessage) => void;

  constructor(file: string, onPosted: (message: LoggedMessage) => void = () => {}) {
    this.#file = file;
    this.#onPosted = onPosted;
    for (const line of linesOf(file)) {
      const message = messageSchema.safeParse(tryParseJson(line)).data;
      if (message) this.#index(message);
    }
  }

  get lastSeq(): number {
    return this.#all.at(-1)?.seq ?? 0;
  }

  find(seq: number): LoggedMessage | undefined {
    const message = this.#all[firstAbove(this.#all, seq - 1)];
    return message?.seq === seq ? message : undefined;
  }

  /** Numbers and stores a message. Once this has returned, it survives a crash. */
  post(message: Pick<LoggedMessage, "text" | "sender" | "replyTo">): LoggedMessage {
    const posted = { id: crypto.randomUUID(), seq: this.lastSeq + 1, at: new Date().toISOString(), ...message };
    appendLine(this.#file, JSON.stringify(posted));
    this.#index(posted);
    this.#onPosted(posted);
    return posted;
  }

  /** The newest messages, the newest ones below `before`, or the oldest ones above `after`. */
  page({ after, before, limit, top, thread }: PageQuery): readonly LoggedMessage[] {
    const root = thread === undefined ? undefined : this.find(thread);
    const listed = thread === undefined ? (top ? this.#top : this.#all) : (this.#replies.get(thread) ?? []);
    const start = after === undefined ? 0 : firstAbove(listed, after);
    const end = before === undefined ? listed.length : firstAbove(listed, before - 1);
    const length = limit - (root ? 1 : 0);
    const page =
      after === undefined
        ? listed.slice(Math.max(start, end - length), end)
        : listed.slice(start, Math.min(end, start + length));
    return root ? [root, ...page] : page;
  }

  repliesTo(seq: number): { readonly count: number; readonly lastAt?: string | undefined } {
    const replies = this.#replies.get(seq) ?? [];
    return { count: replies.length, lastAt: replies.at(-1)?.at };
  }

  /** Counts the messages after `seq` that the user did not write. */
  countUnread(userId: string, seq: number): number {
    const own = this.#byUser.get(userId) ?? [];
    return this.#all.length - firstAbove(this.#all, seq) - (own.length - firstAbove(own, seq));
  }

  /** Replaces the text and the sender's name in all messages of a user, also in the file on disk. */
  redact(userId: string, text: string): void {
    if (!this.#byUser.has(userId)) return;
    const messages = this.#all.map((message): LoggedMessage => {
      const { sender } = message;
      const isTheirs = sender.kind === "member" && sender.userId === userId;
      return isTheirs ? { ...message, text, sender: { kind: "member", userId: "", label: text } } : message;
    });
    // Write first: if the disk is full, the next attempt must still find the messages.
    writeFileAtomically(this.#file, messages.map((message) => `${JSON.stringify(message)}\n`).join(""));
    this.#all.length = 0;
    this.#top.length = 0;
    this.#replies.clear();
    this.#byUser.clear();
    for (const message of messages) this.#index(message);
  }

  delete(): void {
    rmSync(this.#file, { force: true });
  }

  #index(message: LoggedMessage): void {
    const { replyTo, sender } = message;
    this.#all.push(message);
    if (replyTo === null) this.#top.push(message);
    else getOrCreateList(this.#replies, replyTo).push(message);
    if (sender.kind === "member") getOrCreateList(this.#byUser, sender.userId).push(message);
  }
}

function getOrCreateList<Key>(lists: Map<Key, LoggedMessage[]>, key: Key): LoggedMessage[] {
  const list = lists.get(key) ?? [];
  lists.set(key, list);
  return list;
}

/** The position of the first message whose number is above `seq`, by binary search. */
function firstAbove(messages: readonly LoggedMessage[], seq: number): number {
  let low = 0;
  let high = messages.length;
  while (low < high) {
    const middle = (low + high) >> 1;
    if ((messages[middle]?.seq ?? 0) > seq) high = middle;
    else low = middle + 1;
  }
  return low;
}
