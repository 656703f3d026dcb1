import type { KnownMessage } from "./known-message";

/** The messages of a thread, sorted by creation time. */
export class MessageList {
  readonly #messages: KnownMessage[] = [];
  readonly #indexes = new Map<string, number>();

  get all(): readonly KnownMessage[] {
    return this.#messages;
  }

  find(id: string): KnownMessage | undefined {
    return this.#messages[this.indexOf(id)];
  }

  /** The message's position in the list, or -1 if there is none. */
  indexOf(id: string): number {
    return this.#indexes.get(id) ?? -1;
  }

  /** The last message that was created at or before a time. */
  newestMessageAt(time: number): KnownMessage | undefined {
    return this.#messages.findLast(({ info }) => info.time.created <= time);
  }

  insert(message: KnownMessage): void {
    const { created } = message.info.time;
    const index = this.#messages.findLastIndex(({ info }) => info.time.created <= created) + 1;
    this.#messages.splice(index, 0, message);
    this.#reindex(index);
  }

  /** Adds a message at the end, regardless of its creation time. */
  append(message: KnownMessage): void {
    this.#messages.push(message);
    this.#reindex(this.#messages.length - 1);
  }

  /** Replaces the known version of a message that has the same id. */
  put(message: KnownMessage): void {
    this.#messages[this.indexOf(message.info.id)] = message;
  }

  remove(id: string): void {
    const index = this.indexOf(id);
    this.#messages.splice(index, 1);
    this.#indexes.delete(id);
    this.#reindex(index);
  }

  /** Removes the messages from an index on, and returns them. */
  truncate(index: number): readonly KnownMessage[] {
    const removed = this.#messages.splice(index);
    for (const { info } of removed) this.#indexes.delete(info.id);
    return removed;
  }

  #reindex(from: number): void {
    for (let index = from; index < this.#messages.length; index++) {
      const message = this.#messages[index];
      if (message) this.#indexes.set(message.info.id, index);
    }
  }
}
