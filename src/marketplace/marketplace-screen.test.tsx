// @vitest-environment happy-dom
import { act } from "react";
import { afterEach, expect, test, vi } from "vitest";
import { createAppStore } from "@/store/app-store";
import { installFakeBackend } from "@/store/fake-backend";
import { AppStoreContext } from "@/store/hooks";
import { button, click, renderPage } from "@/ui/test-page";
import { MarketplaceScreen } from "./marketplace-screen";

afterEach(() => vi.useRealTimers());

const ITEMS = "GET /api/marketplace/items?";

test("polls until the registries have loaded, also after a failure, and keeps the open pages", async () => {
  vi.useFakeTimers();
  const { take } = installFakeBackend();
  const itemsFrom = (first: number) =>
    Array.from({ length: 60 }, (_, index) => ({ id: `${first + index}`, name: `item-${first + index}`, type: "t" }));
  const respondTo = async (route: string, json: object, status?: number) => {
    const request = await take(route);
    await act(async () => request.respond(json, status));
  };
  const respondToNextPoll = async (json: object, status?: number) => {
    await act(() => vi.advanceTimersByTimeAsync(2500));
    await respondTo("GET /api/marketplace/marketplaces", { marketplaces: [] });
    await respondTo(`${ITEMS}limit=60&offset=0`, json, status);
  };
  const waitForText = (text: string) => act(() => vi.waitFor(() => expect(document.body.textContent).toContain(text)));

  await renderPage(
    <AppStoreContext value={createAppStore()}>
      <MarketplaceScreen onBack={() => {}} />
    </AppStoreContext>,
  );
  await respondTo("GET /api/marketplace/marketplaces", { marketplaces: [] });
  const firstPage = { items: itemsFrom(0), total: 120, hasMore: true, pending: 1 };
  await respondTo(`${ITEMS}limit=60&offset=0`, firstPage);
  await respondTo("GET /api/marketplace/marketplaces/featured", {});
  await waitForText("Show more · 60 of 120");
  await click(button("Show more · 60 of 120"));
  // The platform repeats an item that has moved to the second page.
  await respondTo(`${ITEMS}limit=60&offset=60`, { items: itemsFrom(59), total: 120, pending: 1 });
  await waitForText("item-118");

  await respondToNextPoll({ error: "No disk" }, 500);
  await waitForText("Could not refresh: No disk");
  await waitForText("item-118");
  await respondToNextPoll(firstPage);
  await respondTo(`${ITEMS}limit=60&offset=60`, { items: itemsFrom(60), total: 120, pending: 0 });
  await waitForText("item-119");
  expect(document.body.textContent).not.toContain("Still loading registries");
});
