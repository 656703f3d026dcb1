import type { RuntimeMessageInfo, RuntimePart, RuntimeReasoningPart, RuntimeTextPart } from "@shared/runtime/messages";
import type { ChatMessage, TextMessage } from "@/lib/records/message";
import { GrowingTexts } from "./growing-texts";
import { numberOfRow, RowNumbers, withRowNumber } from "./row-ids";
import { readMessageInfo, readPart } from "./runtime-records";
import { isSameValue } from "./same-value";

/** A message of the runtime as this page knows it. One that changes becomes another object, and so does a part. */
export interface KnownMessage {
  readonly info: RuntimeMessageInfo;
  /** By id, in the order in which the runtime lists them; what it has not listed yet, in the order of arrival. */
  readonly parts: ReadonlyMap<string, RuntimePart>;
  /** Stands in for a message of which only a part has arrived. */
  readonly isProvisional: boolean;
  /** The number in the ids of its rows, the same on every device. */
  readonly number: number;
  /** The number that its rows have in this page instead: the person's own row was shown before the copy came. */
  readonly shownNumber?: number;
  readonly ownRows: readonly OwnRow[];
}

/** A row that the backend itself added: a card, a hold, a note. */
export interface OwnRow {
  readonly row: ChatMessage;
  /** Where the row stays: behind the part that was the newest, or behind a message that had ended ("end"). */
  readonly after: string | undefined;
}

/** An own row as another page can put it back: behind the message that it followed, or before all messages. */
export interface KeptRow {
  readonly row: ChatMessage;
  readonly after?: string | undefined;
  readonly messageId?: string | undefined;
}

/** A message of the person whose copy has not come back from the runtime. */
export interface SentMessage {
  readonly row: TextMessage;
  /** The numbers of what the thread held when it was sent. Its copy is none of these, nor older than all of them. */
  readonly seen: ReadonlySet<number>;
  readonly oldestSeen: number;
}

/** What has been added to a text that the bot is writing. */
export interface AddedText {
  readonly type: "text" | "reasoning";
  readonly words: string;
}

/** A message as a history lists it. What is inside is read where it is taken over. */
export interface ListedMessage {
  readonly info: unknown;
  readonly parts: readonly unknown[];
}

/**
 * This page's copy of what a thread's agent runtime holds, with the rows that only this page knows. Whoever hears of a
 * change puts it in here as it came, and the projection makes the thread's rows of the whole. It never loses what it
 * was told, and passes over what cannot be read.
 */
export class Conversation {
  /** In the order of their creation. */
  readonly #messages: KnownMessage[] = [];
  readonly #places = new Map<string, number>();
  readonly #numbers = new RowNumbers();
  readonly #texts = new GrowingTexts();
  /** Own numbers by the shown ones, where they differ. */
  readonly #shownNumbers = new Map<number, number>();
  /** Taken out by an edit. The runtime may list them until the next prompt. */
  readonly #rewound = new Set<string>();
  #firstRows: readonly ChatMessage[] = [];
  #sent: readonly SentMessage[] = [];
  #sideRows: readonly ChatMessage[] = [];

  get messages(): readonly KnownMessage[] {
    return this.#messages;
  }

  /** Own rows that stand before every message. */
  get firstRows(): readonly ChatMessage[] {
    return this.#firstRows;
  }

  /** They stand at the end until their copies arrive. */
  get sent(): readonly SentMessage[] {
    return this.#sent;
  }

  /** The rows of earlier versions, beside the branch that the runtime holds. */
  get sideRows(): readonly ChatMessage[] {
    return this.#sideRows;
  }

  find(messageId: string): KnownMessage | undefined {
    return this.#messages[this.#placeOf(messageId)];
  }

  /** The message behind a row. */
  findByRow(rowId: string): KnownMessage | undefined {
    const number = numberOfRow(this.storedId(rowId));
    return this.#messages.find((message) => message.number === number);
  }

  /** Takes over a message's envelope and answers the message. One that was complete stays so. */
  noteMessage(envelope: unknown): KnownMessage | undefined {
    const info = readMessageInfo(envelope);
    if (!info || this.#rewound.has(info.id)) return undefined;
    const known = this.find(info.id);
    if (known && !known.isProvisional) {
      const completed = info.time.completed ?? known.info.time.completed;
      const next = { ...info, time: { ...info.time, completed } };
      return isSameValue(next, known.info) ? known : this.#put({ ...known, info: next });
    }
    if (known) this.#remove(known);
    const number = this.#numbers.claim(info.time.created);
    return this.#insert({ parts: new Map(), ownRows: [], ...known, info, number, isProvisional: false });
  }

  /** Another event stream tells from here on. */
  beginHearing(): void {
    this.#texts.beginHearing();
  }

  /** Takes over a part that an event told, and answers what it was before. */
  notePart(listed: unknown): RuntimePart | undefined {
    const part = readPart(listed);
    if (!part) return undefined;
    const known = this.find(part.messageID)?.parts.get(part.id);
    if (known && hasEnded(known) && !hasEnded(part)) return known; // a reading has overtaken the event
    return this.#putPart(this.#withKnownText(part, "afterWhole"));
  }

  /**
   * Takes over the next words of a part, and answers its kind with those among them that are new; nothing when the part
   * is not known or holds no text.
   */
  appendText(messageId: string, partId: string, words: string): AddedText | undefined {
    const part = this.find(messageId)?.parts.get(partId);
    if (part?.type !== "text" && part?.type !== "reasoning") return undefined;
    if (!this.#isGrowing(part)) return { type: part.type, words: "" }; // a reading has brought them
    const text = this.#texts.afterWords(partId, part.text, words);
    this.#putPart({ ...part, text });
    return { type: part.type, words: text.slice(part.text.length) };
  }

  /** Takes over a history that was read. What it lacks stays, and so does what it lags behind. */
  merge(history: readonly ListedMessage[]): void {
    for (const { info, parts } of history) {
      const message = this.noteMessage(info);
      if (!message) continue;
      const isFinal = readMessageInfo(info)?.time.completed !== undefined;
      const listed = parts.flatMap((part) => readPart(part) ?? []);
      for (const part of listed) {
        if (!isFinal && lagsBehind(part, message)) continue;
        this.#putPart(this.#withKnownText({ ...part, messageID: message.info.id }, "afterReading"));
      }
      this.#orderParts(message.info.id, listed);
    }
  }

  /** Claims the number for a message that is being sent to the thread with these rows. */
  claimNextNumber(rows: readonly ChatMessage[]): number {
    return this.#numbers.claim(this.#numbers.next(rows.map((row) => row.id)));
  }

  /** Shows a message that was sent to the thread with these rows at the end, until its copy arrives or is given up. */
  noteSent(row: TextMessage, rows: readonly ChatMessage[] = []): void {
    const shown = rows.flatMap(({ id }) => numberOfRow(this.storedId(id)) ?? []);
    const seen = new Set([...shown, ...this.#messages.map(({ number }) => number)]);
    this.#sent = [...this.#sent, { row, seen, oldestSeen: Math.min(...seen) }];
  }

  /** The runtime's message is the copy of the sent row, and goes on under the row's id in this page. */
  settleSent(rowId: string, messageId: string): void {
    const message = this.find(messageId);
    const shownNumber = numberOfRow(rowId);
    this.#sent = this.#sent.filter(({ row }) => row.id !== rowId);
    if (!message || shownNumber === undefined) return;
    this.#shownNumbers.set(shownNumber, message.number);
    this.#put({ ...message, shownNumber });
  }

  /** No copy will come: the row stays where it stands. */
  releaseSent(rowId: string): void {
    const released = this.#sent.find(({ row }) => row.id === rowId);
    this.#sent = this.#sent.filter((sent) => sent !== released);
    if (released) this.addOwnRow(released.row);
  }

  /** An earlier page could not send this. It stands where its time belongs, with a row behind it that says so. */
  placeUnsent(rowId: string, reason: ChatMessage): void {
    const unsent = this.#sent.find(({ row }) => row.id === rowId);
    if (!unsent) return;
    this.#sent = this.#sent.filter((sent) => sent !== unsent);
    this.#addBehind(this.#newestAt(unsent.row.at), [unsent.row, reason]);
  }

  /** Moves the own rows that were added while no message was known to where their time belongs. */
  placeFirstRows(): void {
    if (this.#firstRows.length === 0) return;
    const rows = this.#firstRows.toSorted((one, other) => one.at - other.at);
    this.#firstRows = [];
    for (const row of rows) this.#addBehind(this.#newestAt(row.at), [row]);
  }

  /** Adds a row of the backend's own at the end of the thread. */
  addOwnRow(row: ChatMessage): void {
    this.#addBehind(this.#messages.at(-1), [row]);
  }

  /** Puts another row in the place of an own row; without one, it goes. */
  replaceOwnRow(rowId: string, next?: ChatMessage): void {
    this.#firstRows = this.#firstRows.flatMap((row) => (row.id === rowId ? (next ?? []) : row));
    const message = this.#messages.findLast(({ ownRows }) => ownRows.some(({ row }) => row.id === rowId));
    if (!message) return;
    const ownRows = message.ownRows.flatMap((own) => {
      if (own.row.id !== rowId) return own;
      return next ? { ...own, row: next } : [];
    });
    this.#put({ ...message, ownRows });
  }

  get ownRows(): readonly KeptRow[] {
    const first = this.#firstRows.map((row) => ({ row }));
    const others = this.#messages.flatMap(({ info, ownRows }) =>
      ownRows.map((own) => ({ ...own, messageId: info.id })),
    );
    return [...first, ...others];
  }

  /** Puts back the own rows of an earlier page. Those of messages that are not here belong to an older part. */
  restoreOwnRows(kept: readonly KeptRow[]): void {
    // A message and what was said of it share a number, which another message may have taken since.
    const old = new Set(kept.flatMap(({ row }) => numberOfRow(row.id) ?? []));
    const numbers = new Map([...old].map((number) => [number, this.#numbers.claim(number)]));
    for (const { messageId, after, row: before } of kept) {
      const row = { ...before, id: withRowNumber(before.id, numbers.get(numberOfRow(before.id) ?? -1) ?? 0) };
      const message = messageId === undefined ? undefined : this.find(messageId);
      if (message) this.#put({ ...message, ownRows: [...message.ownRows, { row, after }] });
      else if (messageId === undefined) this.#firstRows = [...this.#firstRows, row];
    }
  }

  /** The runtime's first message at a row or after it. */
  firstFrom(rowId: string): KnownMessage | undefined {
    return this.#messages[this.#firstPlaceFrom(rowId) ?? -1];
  }

  /** Takes a row and all that follows it out of the branch. The rows, which are given, stay as an earlier version. */
  rewind(rowId: string, rows: readonly ChatMessage[]): void {
    const place = this.#firstPlaceFrom(rowId);
    if (place === undefined) return;
    for (const { info } of this.#messages.splice(place)) {
      this.#rewound.add(info.id);
      this.#places.delete(info.id);
    }
    const isUnsent = this.#sent.some(({ row }) => row.id === rowId);
    const holder = this.#messages.at(-1);
    if (holder) this.#put({ ...holder, ownRows: before(holder.ownRows, ({ row }) => row.id === rowId) });
    this.#firstRows = before(this.#firstRows, ({ id }) => id === rowId);
    this.#sent = isUnsent ? before(this.#sent, ({ row }) => row.id === rowId) : [];
    this.#sideRows = [...this.#sideRows, ...rows];
  }

  /** The id under which something about a row is kept, since every device knows the row by it. */
  storedId(shownId: string): string {
    const number = this.#shownNumbers.get(numberOfRow(shownId) ?? -1);
    return number === undefined ? shownId : withRowNumber(shownId, number);
  }

  /** The id that a row has in this page. */
  shownId(storedId: string): string {
    const number = numberOfRow(storedId);
    const renumbered = [...this.#shownNumbers].find(([, own]) => own === number);
    return renumbered ? withRowNumber(storedId, renumbered[0]) : storedId;
  }

  /** The part with all that is known of its text, as long as the bot is writing that. */
  #withKnownText(part: RuntimePart, told: "afterWhole" | "afterReading"): RuntimePart {
    if (part.type !== "text" && part.type !== "reasoning") return part;
    if (!this.#isGrowing(part)) {
      this.#texts.forget(part.id);
      return part;
    }
    const known = this.find(part.messageID)?.parts.get(part.id);
    return { ...part, text: this.#texts[told](part.id, known?.type === part.type ? known.text : "", part.text) };
  }

  #isGrowing({ messageID, time }: RuntimeTextPart | RuntimeReasoningPart): boolean {
    const info = this.find(messageID)?.info;
    return info?.role !== "user" && info?.time.completed === undefined && time?.end === undefined;
  }

  #putPart(part: RuntimePart): RuntimePart | undefined {
    if (this.#rewound.has(part.messageID)) return undefined;
    const message = this.find(part.messageID) ?? this.#addStandIn(part);
    const previous = message.parts.get(part.id);
    if (!isSameValue(previous, part)) this.#put({ ...message, parts: new Map(message.parts).set(part.id, part) });
    return previous;
  }

  /** A stream that began in the middle of a message has told its later parts first. */
  #orderParts(messageId: string, listed: readonly RuntimePart[]): void {
    const message = this.find(messageId);
    if (!message) return;
    const ids = [...message.parts.keys()];
    if (listed.every(({ id }, place) => ids[place] === id)) return;
    const inOrder = listed.map((part) => [part.id, part] as const);
    this.#put({ ...message, parts: new Map([...inOrder, ...message.parts]) });
  }

  #addBehind(message: KnownMessage | undefined, rows: readonly ChatMessage[]): void {
    if (!message) {
      this.#firstRows = [...this.#firstRows, ...rows];
      return;
    }
    const after = message.info.time.completed === undefined ? [...message.parts.keys()].at(-1) : "end";
    this.#put({ ...message, ownRows: [...message.ownRows, ...rows.map((row) => ({ row, after }))] });
  }

  #firstPlaceFrom(rowId: string): number | undefined {
    const message = this.findByRow(rowId);
    if (message) return this.#placeOf(message.info.id);
    const holder = this.#messages.findLastIndex(({ ownRows }) => ownRows.some(({ row }) => row.id === rowId));
    if (holder >= 0) return holder + 1;
    if (this.#firstRows.some(({ id }) => id === rowId)) return 0;
    return this.#sent.some(({ row }) => row.id === rowId) ? this.#messages.length : undefined;
  }

  #newestAt(time: number): KnownMessage | undefined {
    return this.#messages.findLast(({ info }) => info.time.created <= time);
  }

  #placeOf(messageId: string): number {
    return this.#places.get(messageId) ?? -1;
  }

  #put(message: KnownMessage): KnownMessage {
    this.#messages[this.#placeOf(message.info.id)] = message;
    return message;
  }

  #insert(message: KnownMessage): KnownMessage {
    const { created } = message.info.time;
    const place = this.#messages.findLastIndex(({ info }) => info.time.created <= created) + 1;
    this.#messages.splice(place, 0, message);
    this.#notePlaces(place);
    return message;
  }

  #remove(message: KnownMessage): void {
    const place = this.#placeOf(message.info.id);
    this.#messages.splice(place, 1);
    this.#places.delete(message.info.id);
    this.#numbers.release(message.number);
    this.#notePlaces(place);
  }

  #notePlaces(from: number): void {
    for (let place = from; place < this.#messages.length; place++) {
      const message = this.#messages[place];
      if (message) this.#places.set(message.info.id, place);
    }
  }

  #addStandIn({ messageID: id, sessionID }: RuntimePart): KnownMessage {
    const created = Date.now();
    const info = { id, sessionID, role: "assistant" as const, time: { created } };
    const number = this.#numbers.claim(created);
    const message = { info, number, parts: new Map(), ownRows: [], isProvisional: true };
    this.#messages.push(message);
    this.#notePlaces(this.#messages.length - 1);
    return message;
  }
}

function before<Item>(items: readonly Item[], isEnd: (item: Item) => boolean): readonly Item[] {
  const end = items.findIndex(isEnd);
  return end < 0 ? items : items.slice(0, end);
}

/** Whether a part that was read is older than what has been heard of it since. */
function lagsBehind(part: RuntimePart, { info, parts }: KnownMessage): boolean {
  const heard = parts.get(part.id);
  if (!heard) return false;
  return info.time.completed !== undefined || (hasEnded(heard) && !hasEnded(part));
}

function hasEnded(part: RuntimePart): boolean {
  if (part.type === "tool") return part.state.status === "completed" || part.state.status === "error";
  return part.type === "file" || part.time?.end !== undefined;
}
