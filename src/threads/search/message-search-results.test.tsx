// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from "vitest";
import { createAppStore } from "@/store/app-store";
import { AppStoreContext } from "@/store/hooks";
import { renderPage } from "@/ui/test-page";
import { MessageSearchResults } from "./message-search-results";

afterEach(() => vi.unstubAllGlobals());

test.each([
  { status: 200, body: { hits: [] }, text: "No messages match “tea” in the threads opened" }, // others are not searched
  { status: 502, body: { error: "Out of reach" }, text: "couldn't search: Out of reach" },
])("a search without results says what it has searched ($status)", async ({ status, body, text }) => {
  vi.stubGlobal("fetch", async () => Response.json(body, { status }));
  await renderPage(
    <AppStoreContext value={createAppStore()}>
      <MessageSearchResults query="tea " onLanded={() => {}} />
    </AppStoreContext>,
  );
  await vi.waitFor(() => expect(document.body.textContent).toContain(text), 2000);
});
