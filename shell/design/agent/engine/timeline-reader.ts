import type { TimelineEntry, TimelineItem } from "@shared/code/daemon-protocol";
import { ignored } from "@shared/errors/ignored";

interface Options {
  /** The sequence number of the last entry to skip. */
  readonly after: number;
  /** Reads all entries of the chat. */
  readonly read: () => Promise<readonly TimelineEntry[]>;
  readonly deliver: (item: TimelineItem) => void;
}

/** Delivers each entry of a chat once and in order. Fetches entries that the event stream missed. */
export class TimelineReader {
  readonly #options: Options;
  readonly #waiting = new Map<number, TimelineItem>();
  #last: number;
  #isReadingBack = false;

  constructor(options: Options) {
    this.#options = options;
    this.#last = options.after;
  }

  receive({ seq, item }: TimelineEntry): void {
    if (seq <= this.#last) return;
    this.#waiting.set(seq, item);
    this.#deliverNext();
    if (this.#waiting.size === 0 || this.#isReadingBack) return;
    this.#isReadingBack = true;
    this.catchUp()
      .catch(ignored("the end of the turn reads the entries again"))
      .finally(() => {
        this.#isReadingBack = false;
      });
  }

  /** Resolves once every current entry of the chat has been delivered. */
  async catchUp(): Promise<void> {
    for (const { seq, item } of await this.#options.read()) {
      if (seq <= this.#last) continue;
      this.#waiting.delete(seq);
      this.#last = seq;
      this.#options.deliver(item);
    }
    this.#deliverNext();
  }

  #deliverNext(): void {
    for (let item = this.#waiting.get(this.#last + 1); item; item = this.#waiting.get(this.#last + 1)) {
      this.#waiting.delete(++this.#last);
      this.#options.deliver(item);
    }
  }
}
