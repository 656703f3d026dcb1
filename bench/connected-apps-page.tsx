import type { ConnectorCatalogCard } from "@/lib/connectors/connector-state";
import { fakeBot } from "@/store/fake-records";
import { startFakeApp, waitForPaint, waitForTasks } from "./fake-app";

declare global {
  /** Opens the connected apps with a catalogue of this length. */
  var openConnectedApps: (count: number) => Promise<void>;
  /** Enters a search that matches every app, and clears it again. */
  var searchApps: () => Promise<void>;
}

const SEARCH = "sample app";

let close = () => {};

globalThis.openConnectedApps = async (count) => {
  close();
  const cards = Array.from({ length: count }, (_, index) => cardAt(index));
  const app = await startFakeApp([fakeBot("b")], {
    "GET /api/connectors/catalog": JSON.stringify({ cards, configured: true, mode: "managed" }),
    "GET /api/connectors/connected": JSON.stringify({ services: {} }),
  });
  close = app.unmount;
  await press("button", "Tools");
  await press('[role="menuitem"]', "Connected apps");
  while (!document.querySelector('[role="dialog"] li')) await waitForTasks();
  document.querySelector<HTMLElement>('[role="dialog"] input')?.focus();
};

globalThis.searchApps = async () => {
  for (const letter of SEARCH) {
    document.execCommand("insertText", false, letter);
    await waitForPaint();
  }
  await waitForHeading("Search results");
  for (const _ of SEARCH) {
    document.execCommand("delete");
    await waitForPaint();
  }
  await waitForHeading("Available apps");
};

/** Waits until the heading is displayed, because the list is updated some time after the search field. */
async function waitForHeading(text: string): Promise<void> {
  while (![...document.querySelectorAll("h3")].some(({ textContent }) => textContent === text)) await waitForPaint();
}

async function press(selector: string, label: string): Promise<void> {
  for (;;) {
    const found = [...document.querySelectorAll<HTMLElement>(selector)].find(
      ({ textContent, ariaLabel }) => textContent?.trim() === label || ariaLabel === label,
    );
    if (found) return found.click();
    await waitForTasks();
  }
}

function cardAt(index: number): ConnectorCatalogCard {
  return { slug: `app-${index}`, label: `Sample app ${index}`, blurb: "Does its work", logo: null, domain: null };
}
