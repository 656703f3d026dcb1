import { newClientId } from "@/lib/session/session-client";
import { readStoredText, writeStoredText } from "@/lib/storage/stored";

const PERSON_KEY = "orvane.analytics.person";

/** Sends named events and nothing else: no clicks, no pages, no recordings. Nothing waits for it, and it never fails. */
export class AnalyticsClient {
  readonly #address: string;
  readonly #key: string;
  #person = readStoredText(PERSON_KEY) ?? newClientId();

  constructor(address: string, key: string) {
    this.#address = address;
    this.#key = key;
    writeStoredText(PERSON_KEY, this.#person);
  }

  identify(email: string): void {
    const before = this.#person;
    this.#person = email;
    writeStoredText(PERSON_KEY, email);
    this.capture("$identify", { email, before });
  }

  capture(event: string, properties: Readonly<Record<string, unknown>>): void {
    const body = { key: this.#key, person: this.#person, event, properties, at: new Date().toISOString() };
    const request = { method: "POST", keepalive: true, body: JSON.stringify(body) };
    fetch(this.#address, { ...request, headers: { "content-type": "application/json" } }).catch(() => {});
  }
}
