import type { PageMessages } from "../host/page-messages";
import { HeldEvents } from "../links/held-events";

const CHANNEL = "app:open-settings";

/** Asks the page to open its settings. */
export class SettingsRequests {
  readonly #page: PageMessages;
  readonly #organization: HeldEvents;

  constructor(page: PageMessages) {
    this.#page = page;
    this.#organization = new HeldEvents(page, {
      channel: CHANNEL,
      pendingChannel: "app:pending-settings",
      capacity: 1,
    });
  }

  /** Does nothing while the page loads. */
  open(): void {
    this.#page.send(CHANNEL);
  }

  /** Opens the Organization section, once the page can. */
  openOrganization(): void {
    this.#organization.deliver("organization");
  }

  documentGone(): void {
    this.#organization.documentGone();
  }
}
