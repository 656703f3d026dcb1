import { fakeBot } from "@/store/fake-records";
import { fakeMessages, startFakeApp } from "./fake-app";

declare global {
  /**
   * Opens the app on a thread of this length and calls its bot through the player at `player`. Resolves once the call
   * is connected.
   */
  var startCall: (length: number, player: string) => Promise<void>;
  /** The number of changes of the transcript behind the call. */
  var transcriptChanges: number;
}

/** How long to wait after opening a thread, because the app then unmounts distant rows. */
const SETTLE_MS = 2000;

globalThis.startCall = async (length, player) => {
  const messages = fakeMessages(length);
  const bot = fakeBot("b", { messages, activeLeafId: messages.at(-1)?.id ?? null });
  const { container } = await startFakeApp([bot], {
    "GET /api/bots/b/channels": JSON.stringify({ channels: [{ id: "sonvik", installed: true }] }),
    "POST /api/bots/b/voice/player": JSON.stringify({ url: player }),
  });
  container.querySelector<HTMLElement>('[data-testid="face-to-face"]')?.click();
  while (!document.querySelector('[role="dialog"]')?.textContent?.includes("word")) {
    await new Promise((resolve) => setTimeout(resolve, 20));
  }
  await new Promise((resolve) => setTimeout(resolve, SETTLE_MS));
  globalThis.transcriptChanges = 0;
  const log = container.querySelector("[role=log]") ?? container;
  new MutationObserver((changes) => {
    globalThis.transcriptChanges += changes.length;
  }).observe(log, { subtree: true, childList: true, characterData: true });
};
