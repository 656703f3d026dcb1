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

  /** Opens the settings. Does nothing while the page is loading. */
  open(): void {
    this.#page.send(CHANNEL);
  }

  /** Opens the Organization section as soon as the page is ready. */
  openOrganization(): void {
    this.#organization.deliver("organization");
  }

  handleDocumentGone(): void {
    this.#organization.handleDocumentGone();
  }
}
