// @vitest-environment happy-dom
import { act } from "react";
import { afterEach, expect, test, vi } from "vitest";
import { button, click, renderPage } from "@/ui/test-page";
import { WorkspaceSwitcher } from "./workspace-switcher";

const LINK = `orvanebot://ide-pair?v=1&tunnel=t&psk=${"a".repeat(43)}&root=/r&name=Laptop&api=https://example.com`;

// Large modules that only the chats need.
vi.mock("@/agent-requests", () => ({}));
vi.mock("@/computer", () => ({}));
vi.mock("@/markdown", () => ({}));
afterEach(() => vi.unstubAllGlobals());

test("a phone that was unpaired pairs again with the same code", async () => {
  let isPaired = false;
  vi.stubGlobal("fetch", async (path: string, { method = "GET" }: RequestInit = {}) => {
    if (path !== "/api/ide/pairing") return Response.json({ ok: true, state: { at: "", host: "Laptop", agents: [] } });
    if (method !== "GET") isPaired = method === "POST";
    return Response.json({ paired: isPaired, name: "Laptop" });
  });
  let openLink = (_detail: { readonly url: string }) => {};
  const App = {
    getLaunchUrl: async () => undefined,
    addListener: async (_event: string, listener: typeof openLink) => {
      openLink = listener;
      return { remove: async () => {} };
    },
  };
  vi.stubGlobal("Capacitor", { isNativePlatform: () => true, Plugins: { App } });
  const waitForText = (text: string) =>
    vi.waitFor(async () => {
      await act(async () => {});
      expect(document.body.textContent).toContain(text);
    });

  const page = await renderPage(<WorkspaceSwitcher isCompact />);
  for (const _scan of ["first", "second"]) {
    await act(async () => openLink({ url: LINK }));
    await act(() => vi.dynamicImportSettled());
    await waitForText("Pair with Laptop?");
    await click(button("Pair"));
    await waitForText("No chats shared yet.");
    await click(button("Unpair"));
    await click(button("Unpair"));
    await waitForText("turn it on");
  }
  await page.unmount();
});
