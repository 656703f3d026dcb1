import { afterEach, expect, test, vi } from "vitest";
import { watchIdePairingLinks } from "./pairing-links";

const LINK = `orvanebot://ide-pair?v=1&tunnel=t&psk=${"a".repeat(43)}&root=/r&api=https://example.com`;

afterEach(() => vi.unstubAllGlobals());

test("a pairing link opens the remote once if it started the app, and whenever it is opened later", async () => {
  const listeners = new Set<(detail: { url: string }) => void>();
  const App = {
    getLaunchUrl: async () => ({ url: LINK }),
    addListener: async (_event: string, listener: (detail: { url: string }) => void) => {
      listeners.add(listener);
      return { remove: async () => void listeners.delete(listener) };
    },
  };
  vi.stubGlobal("Capacitor", { isNativePlatform: () => true, Plugins: { App } });
  const links: string[] = [];

  const stop = watchIdePairingLinks((link) => links.push(link));
  await vi.waitFor(() => expect(links).toEqual([LINK]));
  for (const listener of listeners) listener({ url: "orvanebot://thread/1" });
  for (const listener of listeners) listener({ url: LINK });
  expect(links).toEqual([LINK, LINK]);
  stop();
  await vi.waitFor(() => expect(listeners.size).toBe(0));

  watchIdePairingLinks((link) => links.push(link));
  await new Promise((resolve) => setImmediate(resolve));
  expect(links).toHaveLength(2);
});
