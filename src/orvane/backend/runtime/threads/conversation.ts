import type { RuntimePart, RuntimeReasoningPart, RuntimeTextPart } from "@shared/runtime/messages";
import { isDeepEqual } from "@shared/values/deep-equal";
import type { ChatMessage, TextMessage } from "@/lib/records/message";
import { MAX_LISTED_MESSAGES } from "@/orvane/sdk/runtime/runtime-client";
import type { KnownMessage } from "./known-message";
import { MessageList } from "./message-list";
import { numberOfRow, RowNumbers, withRowNumber } from "./row-ids";
import { readMessageInfo, readPart } from "./runtime-records";
import { StreamingTexts } from "./streaming-texts";

/**
 * A local row saved with its position, to be restored after a reload. Without `messageId`, it precedes all messages.
 */
export interface SavedLocalRow {
  readonly row: ChatMessage;
  readonly after?: string | undefined;
  readonly messageId?: string | undefined;
}

/** A user message that is shown optimistically and that the runtime has not echoed yet. */
export interface PendingMessage {
  readonly row: TextMessage;
  /**
   * The numbers of the messages that the thread contained at send time. The echo is not among them, and is not older
   * than `oldestSeen`.
   */
  readonly seen: ReadonlySet<number>;
  readonly oldestSeen: number;
}

/** A text delta appended to a streaming part. */
export interface AddedText {
  readonly type: "text" | "reasoning";
  readonly words: string;
}

/** An unvalidated message from a fetched history. It is parsed when it is merged. */
export interface ListedMessage {
  readonly info: unknown;
  readonly parts: readonly unknown[];
}

/**
 * This page's copy of a thread. Events and fetched histories are fed in unvalidated, and the projection derives the
 * transcript's rows from the result. Stale input never removes known data, and malformed input is ignored.
 *
 * The transcript consists of, in this order:
 * - `firstRows`: local rows from before the first message. A local row is one that only this page knows, such as a card.
 * - `messages`: the runtime's messages, each with the local rows that follow it or one of its parts
 * - `sent`: the user's messages that the runtime has not echoed yet
 *
 * `sideRows` are the versions that edits have replaced.
 *
 * Row ids contain the number of their message, which is the same on every device. A message that was sent from this
 * page also keeps the number under which it was first shown. For example:
 * 1. The user sends a message. It shows at once as the row "thread:m1000:text", in `sent`.
 * 2. The runtime echoes it as a message with the number 1007. The row keeps the id "thread:m1000:text", because React
 *    would remount it under another id. Whatever is stored or sent elsewhere uses "thread:m1007:text".
 *
 * `storedId` and `shownId` convert between the two.
 */
export class Conversation {
  readonly #messages = new MessageList();
  readonly #numbers = new RowNumbers();
  readonly #texts = new StreamingTexts();
  /** Maps page-local message numbers to the stored numbers, where they differ. */
  readonly #shownNumbers = new Map<number, number>();
  /** Ids of messages removed by an edit. The runtime may keep listing them until the next prompt. */
  readonly #rewound = new Set<string>();
  #firstRows: readonly ChatMessage[] = [];
  #sent: readonly PendingMessage[] = [];
  #sideRows: readonly ChatMessage[] = [];

  get messages(): readonly KnownMessage[] {
    return this.#messages.all;
  }

  /** Local rows that precede all messages. */
  get firstRows(): readonly ChatMessage[] {
    return this.#firstRows;
  }

  /** Pending user messages. They are shown at the end of the thread until the runtime echoes them. */
  get sent(): readonly PendingMessage[] {
    return this.#sent;
  }

  /** Rows of versions that were replaced by edits. They form side branches. */
  get sideRows(): readonly ChatMessage[] {
    return this.#sideRows;
  }

  find(messageId: string): KnownMessage | undefined {
    return this.#messages.find(messageId);
  }

  /** The message that a row was projected from. */
  findByRow(rowId: string): KnownMessage | undefined {
    const number = numberOfRow(this.storedId(rowId));
    return this.messages.find((message) => message.number === number);
  }

  /** Adds or updates a message's info and returns the message. A completed message never becomes incomplete again. */
  upsertRuntimeMessage(envelope: unknown): KnownMessage | undefined {
    const info = readMessageInfo(envelope);
    if (!info || this.#rewound.has(info.id)) return undefined;
    const known = this.find(info.id);
    if (known && !known.isProvisional) {
      const completed = info.time.completed ?? known.info.time.completed;
      const next = { ...info, time: { ...info.time, completed } };
      if (isDeepEqual(next, known.info)) return known;
      const updated = { ...known, info: next };
      this.#messages.put(updated);
      return updated;
    }
    if (known) {
      this.#messages.remove(info.id);
      this.#numbers.release(known.number);
    }
    const number = this.#numbers.claim(info.time.created);
    const message: KnownMessage = { parts: new Map(), localRows: [], ...known, info, number, isProvisional: false };
    this.#messages.insert(message);
    return message;
  }

  /** Resets the streaming state. Call it when a new event stream connects. */
  resetStreamingTexts(): void {
    this.#texts.discardStreamedTexts();
  }

  /** Adds or updates a part from an event, and returns its previous version. */
  upsertPart(listed: unknown): RuntimePart | undefined {
    const part = readPart(listed);
    if (!part) return undefined;
    const known = this.find(part.messageID)?.parts.get(part.id);
    if (known && hasEnded(known) && !hasEnded(part)) return known; // stale event: a history fetch already delivered the finished part
    return this.#putPart(this.#withKnownText(part, "textAfterSnapshot"));
  }

  /**
   * Appends a text delta to a part. Returns the part's type and the text that is actually new; undefined if the part is
   * unknown or has no text.
   */
  appendText(messageId: string, partId: string, words: string): AddedText | undefined {
    const part = this.find(messageId)?.parts.get(partId);
    if (part?.type !== "text" && part?.type !== "reasoning") return undefined;
    if (!this.#isStreaming(part)) return { type: part.type, words: "" }; // a history fetch already delivered the full text
    const text = this.#texts.textAfterDelta(partId, part.text, words);
    this.#putPart({ ...part, text });
    return { type: part.type, words: text.slice(part.text.length) };
  }

  /** Merges a fetched history. Known messages and parts are kept where the history lacks them or is older. */
  mergeRuntimeMessages(history: readonly ListedMessage[]): void {
    for (const { info, parts } of history) {
      const message = this.upsertRuntimeMessage(info);
      if (!message) continue;
      const isFinal = readMessageInfo(info)?.time.completed !== undefined;
      const listed = parts.flatMap((part) => readPart(part) ?? []);
      for (const part of listed) {
        if (!isFinal && isOlderThanKnown(part, message)) continue;
        this.#putPart(this.#withKnownText({ ...part, messageID: message.info.id }, "textAfterFetch"));
      }
      this.#orderParts(message.info.id, listed);
    }
  }

  /**
   * Reserves and returns the number for a new outgoing message, above all numbers used in `rows` and by pending
   * messages. After a reload, `rows` may still lack the latter.
   */
  nextThreadMessageIndex(rows: readonly ChatMessage[]): number {
    const used = [...rows, ...this.#sent.map(({ row }) => row)];
    return this.#numbers.claim(this.#numbers.next(used.map(({ id }) => id)));
  }

  /**
   * Shows an outgoing message at the end of the thread until it is echoed or released. `rows` are the thread's current
   * rows.
   */
  notePendingUserMessage(row: TextMessage, rows: readonly ChatMessage[] = []): void {
    const shown = rows.flatMap(({ id }) => numberOfRow(this.storedId(id)) ?? []);
    this.restorePendingUserMessage(row, [...shown, ...this.messages.map(({ number }) => number)]);
  }

  /**
   * Like `notePendingUserMessage`, for a message of an earlier page load. `seen` contains the numbers of the messages
   * that the thread contained at send time.
   */
  restorePendingUserMessage(row: TextMessage, seen: readonly number[]): void {
    this.#sent = withRowsInOrder(this.#sent, [pendingMessage(row, seen)], (sent) => sent.row.id);
  }

  /**
   * Matches a pending row with its runtime echo. In this page, the message keeps the pending row's id, unless
   * `isEchoShown`: the boot cache has then already shown the echo under its own id.
   */
  matchSentWithEcho(rowId: string, messageId: string, isEchoShown = false): void {
    const message = this.find(messageId);
    const shownNumber = isEchoShown ? message?.number : numberOfRow(rowId);
    this.#sent = this.#sent.filter(({ row }) => row.id !== rowId);
    if (!message || shownNumber === undefined) return;
    // After a reload, another pending message with the same text must not match this echo again.
    this.#sent = this.#sent.map(({ row, seen }) => pendingMessage(row, [...seen, message.number]));
    this.#shownNumbers.set(shownNumber, message.number);
    this.#messages.put({ ...message, shownNumber });
  }

  /**
   * Stops waiting for a pending message's echo. The row stays in place as a local row, followed by the `reason` row, if
   * any.
   */
  releasePendingUser(rowId: string, reason?: ChatMessage): void {
    const released = this.#sent.find(({ row }) => row.id === rowId);
    if (!released) return;
    this.#sent = this.#sent.filter((sent) => sent !== released);
    const { steered: _, ...row } = released.row; // the running turn did not get the message
    this.addLocalRow(row);
    if (reason) this.addLocalRow(reason);
  }

  /** Removes a pending message without sending it, because the user still has its text in an editor. */
  discardPendingUser(rowId: string): void {
    this.#sent = this.#sent.filter(({ row }) => row.id !== rowId);
  }

  /**
   * Moves a message that an earlier page load failed to send to its chronological position, followed by the `reason`
   * row.
   */
  placeUnsentMessage(rowId: string, reason: ChatMessage): void {
    const unsent = this.#sent.find(({ row }) => row.id === rowId);
    if (!unsent) return;
    this.#sent = this.#sent.filter((sent) => sent !== unsent);
    this.#addRowsAfter(this.#messages.newestMessageAt(unsent.row.at), [unsent.row, reason]);
  }

  /**
   * Moves the `firstRows` to their places between the messages, by time. An unsent message goes directly before its
   * error: a retry takes back all replies after the message, but must keep those that the bot wrote before the error.
   */
  placeFirstRows(): void {
    if (this.#firstRows.length === 0) return;
    const rows = this.#firstRows.toSorted((one, other) => one.at - other.at);
    this.#firstRows = [];
    for (const row of rows) {
      const number = numberOfRow(row.id) ?? row.id;
      const { at } = rows.findLast(({ id }) => numberOfRow(id) === number) ?? row;
      this.#addRowsAfter(this.#messages.newestMessageAt(at), [row]);
    }
  }

  /** Adds a local row after a message, by default the last one. */
  addLocalRow(row: ChatMessage, message = this.messages.at(-1)): void {
    this.#addRowsAfter(message, [row]);
  }

  /** Replaces a local row, or removes it if `next` is omitted. */
  replaceLocalRow(rowId: string, next?: ChatMessage): void {
    this.#firstRows = this.#firstRows.flatMap((row) => (row.id === rowId ? (next ?? []) : row));
    const message = this.messages.findLast(({ localRows }) => localRows.some(({ row }) => row.id === rowId));
    if (!message) return;
    const localRows = message.localRows.flatMap((own) => {
      if (own.row.id !== rowId) return own;
      return next ? { ...own, row: next } : [];
    });
    this.#messages.put({ ...message, localRows });
  }

  get localRows(): readonly SavedLocalRow[] {
    const first = this.#firstRows.map((row) => ({ row }));
    const others = this.messages.flatMap(({ info, localRows }) =>
      localRows.map((own) => ({ ...own, messageId: info.id })),
    );
    return [...first, ...others];
  }

  /**
   * Restores local rows saved by an earlier page load. Rows attached to messages outside the loaded history are
   * dropped.
   */
  restoreLocalRows(kept: readonly SavedLocalRow[]): void {
    // Renumber the rows, because another message may have taken a number since. A message and its error row still share
    // one number.
    const old = new Set(kept.flatMap(({ row }) => numberOfRow(row.id) ?? []));
    const numbers = new Map([...old].map((number) => [number, this.#numbers.claim(number)]));
    for (const { messageId, after, row: before } of kept) {
      const row = { ...before, id: withRowNumber(before.id, numbers.get(numberOfRow(before.id) ?? -1) ?? 0) };
      const message = messageId === undefined ? undefined : this.find(messageId);
      if (message) this.#messages.put({ ...message, localRows: [...message.localRows, { row, after }] });
      else if (messageId === undefined) this.#firstRows = [...this.#firstRows, row];
    }
  }

  /** The first runtime message at or after a row. */
  firstMessageFrom(rowId: string): KnownMessage | undefined {
    return this.messages[this.#firstIndexFrom(rowId) ?? -1];
  }

  /**
   * Removes a row and everything after it from the branch, and keeps `rows`, the current projection, as a side branch.
   * Other pending messages stay in the branch, because the user has sent them since the edit began.
   */
  rewind(rowId: string, rows: readonly ChatMessage[]): void {
    const index = this.#firstIndexFrom(rowId);
    if (index === undefined) return;
    for (const { info } of this.#messages.truncate(index)) this.#rewound.add(info.id);
    const holder = this.messages.at(-1);
    if (holder)
      this.#messages.put({ ...holder, localRows: itemsBefore(holder.localRows, ({ row }) => row.id === rowId) });
    this.#firstRows = itemsBefore(this.#firstRows, ({ id }) => id === rowId);
    this.#sent = this.#sent.filter(({ row }) => row.id !== rowId);
    const sent = new Set(this.#sent.map(({ row }) => row.id));
    this.#sideRows = [...this.#sideRows, ...rows.filter(({ id }) => !sent.has(id))];
  }

  /**
   * Turns the messages that `history` lacks between others into a side branch: an edit on another device has replaced
   * them, and this page has missed the events. `rows` are the thread's current rows.
   */
  setReplacedAside(history: readonly ListedMessage[], rows: readonly ChatMessage[]): void {
    const listed = new Map(history.flatMap(({ info }) => readMessageInfo(info) ?? []).map((info) => [info.id, info]));
    const last = [...listed.values()].at(-1);
    const firstListed = this.messages.findIndex(({ info }) => listed.has(info.id));
    if (!last || (firstListed < 0 && history.length >= MAX_LISTED_MESSAGES)) return;
    const missing = this.messages.slice(firstListed + 1).filter(({ info, isProvisional }) => {
      const isBeforeLast = info.sessionID === last.sessionID && info.time.created < last.time.created;
      return isBeforeLast && !isProvisional && !listed.has(info.id);
    });
    if (missing[0]?.info.role !== "user") return; // an edit replaces a user message and everything after it
    const replaced = missing.map(({ info }) => info.id);
    for (const id of replaced) this.#messages.remove(id);
    const sent = new Set(this.#sent.map(({ row }) => row.id));
    let isReplaced = false;
    const aside = rows.filter(({ id, turnId }) => {
      if (turnId) isReplaced = replaced.includes(turnId); // a local row belongs to the message before it
      return isReplaced && !sent.has(id);
    });
    this.#sideRows = [...this.#sideRows, ...aside];
  }

  /** Restores the versions that edits have replaced. */
  restoreSideRows(rows: readonly ChatMessage[]): void {
    this.#sideRows = rows;
  }

  /** Converts a page-local row id to the id that is the same on every device. Persist only ids of that kind. */
  storedId(shownId: string): string {
    const number = this.#shownNumbers.get(numberOfRow(shownId) ?? -1);
    return number === undefined ? shownId : withRowNumber(shownId, number);
  }

  /** The inverse of `storedId`: the row's id in this page. */
  shownId(storedId: string): string {
    const number = numberOfRow(storedId);
    const renumbered = [...this.#shownNumbers].find(([, own]) => own === number);
    return renumbered ? withRowNumber(storedId, renumbered[0]) : storedId;
  }

  /** While a part is streaming, reconciles its text with the text already known. Other parts are returned unchanged. */
  #withKnownText(part: RuntimePart, source: "textAfterSnapshot" | "textAfterFetch"): RuntimePart {
    if (part.type !== "text" && part.type !== "reasoning") return part;
    if (!this.#isStreaming(part)) {
      this.#texts.forget(part.id);
      return part;
    }
    const known = this.find(part.messageID)?.parts.get(part.id);
    return { ...part, text: this.#texts[source](part.id, known?.type === part.type ? known.text : "", part.text) };
  }

  #isStreaming({ messageID, time }: RuntimeTextPart | RuntimeReasoningPart): boolean {
    const info = this.find(messageID)?.info;
    return info?.role !== "user" && info?.time.completed === undefined && time?.end === undefined;
  }

  #putPart(part: RuntimePart): RuntimePart | undefined {
    if (this.#rewound.has(part.messageID)) return undefined;
    const message = this.find(part.messageID) ?? this.#ensureRuntimeMessage(part);
    const previous = message.parts.get(part.id);
    if (isDeepEqual(previous, part)) return previous;
    this.#messages.put({ ...message, parts: new Map(message.parts).set(part.id, part) });
    return previous;
  }

  /** Restores the history's part order: a stream that connects mid-message delivers later parts first. */
  #orderParts(messageId: string, listed: readonly RuntimePart[]): void {
    const message = this.find(messageId);
    if (!message) return;
    const ids = [...message.parts.keys()];
    if (listed.every(({ id }, index) => ids[index] === id)) return;
    const inOrder = listed.map((part) => [part.id, part] as const);
    this.#messages.put({ ...message, parts: new Map([...inOrder, ...message.parts]) });
  }

  #addRowsAfter(message: KnownMessage | undefined, rows: readonly ChatMessage[]): void {
    if (!message) {
      this.#firstRows = withRowsInOrder(this.#firstRows, rows, ({ id }) => id);
      return;
    }
    // The info of a user message can arrive before its text, which must not follow the rows.
    const { role, time } = message.info;
    const isWritten = role === "user" || time.completed !== undefined;
    const after = isWritten ? "end" : [...message.parts.keys()].at(-1);
    const added = rows.map((row) => ({ row, after }));
    this.#messages.put({ ...message, localRows: withRowsInOrder(message.localRows, added, ({ row }) => row.id) });
  }

  #firstIndexFrom(rowId: string): number | undefined {
    const message = this.findByRow(rowId);
    if (message) return this.#messages.indexOf(message.info.id);
    const holder = this.messages.findLastIndex(({ localRows }) => localRows.some(({ row }) => row.id === rowId));
    if (holder >= 0) return holder + 1;
    if (this.#firstRows.some(({ id }) => id === rowId)) return 0;
    return this.#sent.some(({ row }) => row.id === rowId) ? this.messages.length : undefined;
  }

  #ensureRuntimeMessage({ messageID: id, sessionID }: RuntimePart): KnownMessage {
    const created = Date.now();
    const info = { id, sessionID, role: "assistant" as const, time: { created } };
    const number = this.#numbers.claim(created);
    const message = { info, number, parts: new Map(), localRows: [], isProvisional: true };
    this.#messages.append(message);
    return message;
  }
}

function pendingMessage(row: TextMessage, seen: readonly number[]): PendingMessage {
  return { row, seen: new Set(seen), oldestSeen: Math.min(...seen) };
}

/**
 * Appends local rows. Those of an unsent message go before the rows of messages that were sent after it, because a
 * later message can fail first.
 */
function withRowsInOrder<Item>(items: readonly Item[], added: readonly Item[], idOf: (item: Item) => string) {
  const rows = [...items];
  for (const row of added) {
    const number = numberOfRow(idOf(row)) ?? Number.POSITIVE_INFINITY;
    const later = rows.findIndex((other) => (numberOfRow(idOf(other)) ?? -1) > number);
    rows.splice(later < 0 ? rows.length : later, 0, row);
  }
  return rows;
}

function itemsBefore<Item>(items: readonly Item[], isEnd: (item: Item) => boolean): readonly Item[] {
  const end = items.findIndex(isEnd);
  return end < 0 ? items : items.slice(0, end);
}

/** Whether a fetched part is older than the version already known from events. */
function isOlderThanKnown(part: RuntimePart, { info, parts }: KnownMessage): boolean {
  const streamed = parts.get(part.id);
  if (!streamed) return false;
  return info.time.completed !== undefined || (hasEnded(streamed) && !hasEnded(part));
}

function hasEnded(part: RuntimePart): boolean {
  if (part.type === "tool") return part.state.status === "completed" || part.state.status === "error";
  return part.type === "file" || part.time?.end !== undefined;
}
