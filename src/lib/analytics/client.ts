import { ignored } from "@shared/errors/ignored";
import { newClientId } from "@/lib/session/session-client";
import { readStoredText, writeStoredText } from "@/lib/storage/stored";

const USER_ID_KEY = "orvane.analytics.person";

/** Sends named events only: no clicks, page views or recordings. Requests are fire-and-forget. */
export class AnalyticsClient {
  readonly #address: string;
  readonly #key: string;
  readonly #userId = storedUserId() ?? newClientId();

  constructor(address: string, key: string) {
    this.#address = address;
    this.#key = key;
    writeStoredText(USER_ID_KEY, this.#userId);
  }

  capture(event: string, properties: Readonly<Record<string, unknown>>): void {
    const body = { key: this.#key, person: this.#userId, event, properties, at: new Date().toISOString() };
    const request = { method: "POST", keepalive: true, body: JSON.stringify(body) };
    fetch(this.#address, { ...request, headers: { "content-type": "application/json" } }).catch(
      ignored("analytics never disturb the user"),
    );
  }
}

/**
 * Returns the stored random id. Ignores an email address, which earlier versions stored here without the user's
 * consent.
 */
function storedUserId(): string | undefined {
  const id = readStoredText(USER_ID_KEY);
  return id?.includes("@") ? undefined : id;
}
