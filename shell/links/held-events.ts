import type { PageMessages } from "../host/page-messages";

interface Options {
  readonly channel: string;
  /** The channel on which a new subscriber asks for the held payloads. */
  readonly pendingChannel: string;
  /** How many payloads are held; a newer one replaces the oldest. */
  readonly capacity: number;
}

/**
 * Sends events to the page, and holds them until the current document has subscribed, so that none is lost during
 * start-up, sign-in or a reload.
 */
export class HeldEvents {
  readonly #page: PageMessages;
  readonly #options: Options;
  #waiting: string[] = [];
  #isSubscribed = false;

  constructor(page: PageMessages, options: Options) {
    this.#page = page;
    this.#options = options;
    page.handle(options.pendingChannel, () => {
      this.#isSubscribed = true;
      return this.#waiting.splice(0);
    });
  }

  deliver(payload: string): void {
    const { channel, capacity } = this.#options;
    if (this.#isSubscribed) this.#page.send(channel, payload);
    else this.#waiting = [...this.#waiting, payload].slice(-capacity);
  }

  /** Holds payloads again until the next document subscribes. */
  handleDocumentGone(): void {
    this.#isSubscribed = false;
  }
}
