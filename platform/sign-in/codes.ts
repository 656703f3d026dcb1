import { randomInt } from "node:crypto";
import type { Outbox } from "../outbox/outbox";

const CODE_LIFETIME_MS = 60 * 60 * 1000;
const MAX_ATTEMPTS = 5;

interface Code {
  readonly text: string;
  readonly until: number;
  triesLeft: number;
}

/** Emailed sign-in codes. Only the newest code per address is valid; it works once and expires after an hour. */
export class OneTimeCodes {
  readonly #codes = new Map<string, Code>();
  readonly #outbox: Outbox;

  constructor(outbox: Outbox) {
    this.#outbox = outbox;
  }

  mailCode(address: string): void {
    const email = address.trim().toLowerCase();
    // Keep the codes in the order of their expiry, and remove expired ones: anybody can request codes for any address.
    this.#codes.delete(email);
    for (const [other, { until }] of this.#codes) {
      if (until > Date.now()) break;
      this.#codes.delete(other);
    }
    const code = String(randomInt(1_000_000)).padStart(6, "0");
    this.#codes.set(email, { text: code, until: Date.now() + CODE_LIFETIME_MS, triesLeft: MAX_ATTEMPTS });
    const text = `Your sign-in code is ${code}. It works once and expires in an hour.`;
    this.#outbox.send({ to: email, subject: "Your Orvane sign-in code", text, code });
  }

  /** Checks a code and invalidates it on success, or after five wrong attempts. */
  redeem(address: string, text: string): boolean {
    const email = address.trim().toLowerCase();
    const code = this.#codes.get(email);
    if (!code || code.until <= Date.now()) return false;
    const isRight = code.text === text;
    code.triesLeft -= 1;
    if (isRight || code.triesLeft === 0) this.#codes.delete(email);
    return isRight;
  }
}
