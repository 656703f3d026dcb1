// @vitest-environment happy-dom
import { act } from "react";
import { expect, test, vi } from "vitest";
import { createAppStore } from "@/store/app-store";
import { fakeBot, fakeTask } from "@/store/fake-records";
import { AppStoreContext } from "@/store/hooks";
import { button, click, renderPage } from "@/ui/test-page";
import { BotUsageCard, rankSpenders } from "./bot-usage-card";
import { type UsageGrouping, type UsageSummary, usageDateRange } from "./usage-history";
import { UsageHistoryCard } from "./usage-history-card";

test.each([
  { period: "lastMonth", now: "2025-01-15", from: "2024-12-01", to: "2024-12-31" },
  { period: "days30", now: "2025-03-02", from: "2025-02-01", to: "2025-03-02" },
  { period: "month", now: "2025-03-30", from: "2025-03-01", to: "2025-03-30" },
])("$period on $now", ({ period, now, from, to }) => {
  expect(usageDateRange(period, new Date(`${now}T23:30Z`))).toEqual({ from, to });
});

test("bots rank by cost, then by tokens; hidden and unused ones are left out", () => {
  const bot = (id: string, input: number, cost?: { costUsd: number }) =>
    fakeBot(id, { tasks: [fakeTask("t", { usage: { turns: 1, input, output: 0, ...cost } })] });
  const bots = [
    bot("unpriced", 900),
    bot("free", 1, { costUsd: 0 }),
    bot("short", 1, { costUsd: 2 }),
    bot("long", 5, { costUsd: 2 }),
    { ...bot("hidden", 1), hidden: true },
    fakeBot("unused"),
  ];
  expect(rankSpenders(bots).map(({ bot }) => bot.id)).toEqual(["long", "short", "free", "unpriced"]);
});

test("the figures of a bot with a thread that is not fully loaded end in +, as does their total", async () => {
  const usage = { turns: 2, input: 600, output: 300, costUsd: 1 };
  const tasks = [fakeTask("long", { usage: { ...usage, isPartial: true } }), fakeTask("short", { usage })];
  const store = createAppStore();
  const bots = [fakeBot("b", { name: "Ada", tasks })];
  store.dispatch({ type: "hydrate", bots, groups: [], sections: [], computerControl: {} });
  await renderPage(
    <AppStoreContext value={store}>
      <BotUsageCard showsMoney />
    </AppStoreContext>,
  );
  expect([...document.querySelectorAll("tr")].map(({ textContent }) => textContent)).toEqual([
    "BotTurnsTokensCost",
    "Ada4+1.8k+$2.00+",
    "All bots4+1.8k+$2.00+",
  ]);
});

test.each([
  { showsMoney: true, row: "Routine: Digest31k$1.50*—" },
  { showsMoney: false, row: "Routine: Digest31k" },
])("the history shows only the newest request's answer (money: $showsMoney)", async ({ showsMoney, row }) => {
  const responders = new Map<UsageGrouping, () => void>();
  const group = {
    key: "routine:1",
    label: "Digest",
    turns: 3,
    input: 600,
    output: 400,
    cachedInput: 0,
    costUsd: 1.5,
    billableUsd: null,
    unpriced: 1,
  };
  const loadUsage = (range: { from: string; to: string }, groupBy: UsageGrouping) =>
    new Promise<UsageSummary>((resolve) =>
      responders.set(groupBy, () =>
        resolve({ ...range, groupBy, groups: [group], total: group, budget: null, billing: {} }),
      ),
    );
  await renderPage(
    <AppStoreContext value={createAppStore()}>
      <UsageHistoryCard showsMoney={showsMoney} load={loadUsage} />
    </AppStoreContext>,
  );
  await click(button("Model"));
  await click(button("Person"));
  for (const grouping of ["user", "model", "bot"] as const) await act(async () => responders.get(grouping)?.());
  expect(document.querySelector("tbody tr")?.textContent).toBe(row);
  expect(document.body.textContent.includes("1 turn(s) came from engines")).toBe(showsMoney);
});

test("a history that could not be loaded can be loaded again", async () => {
  const summary = { groupBy: "bot", groups: [], total: {}, budget: null, billing: null } as unknown as UsageSummary;
  const load = vi.fn(async () => summary).mockRejectedValueOnce(new Error("Out of reach"));
  await renderPage(
    <AppStoreContext value={createAppStore()}>
      <UsageHistoryCard showsMoney load={load} />
    </AppStoreContext>,
  );
  expect(document.querySelector("[role=alert]")?.textContent).toContain("Out of reach");
  await click(button("Try again"));
  expect(document.querySelector("[role=alert]")).toBeNull();
  expect(document.body.textContent).toContain("Nothing recorded in this period.");
});

test("after a failure, the costs of one month do not stay under the name of another", async () => {
  const group = { key: "b", label: "Ada", turns: 3, input: 0, output: 0, costUsd: 1.5, billableUsd: null, unpriced: 0 };
  const load = vi
    .fn(async (): Promise<UsageSummary> => Promise.reject(new Error("Out of reach")))
    .mockResolvedValueOnce({
      ...usageDateRange("month"),
      ...{ groupBy: "bot", groups: [{ ...group, cachedInput: 0 }], total: group, budget: null, billing: null },
    });
  await renderPage(
    <AppStoreContext value={createAppStore()}>
      <UsageHistoryCard showsMoney load={load} />
    </AppStoreContext>,
  );
  await click(button("Model"));
  expect(document.body.textContent).toContain("$1.50"); // the last figures of the same month
  const period = document.querySelector("select");
  await act(async () => {
    if (period) period.value = "lastMonth";
    period?.dispatchEvent(new Event("change", { bubbles: true }));
  });
  expect(document.querySelector("[role=alert]")?.textContent).toContain("Out of reach");
  expect(document.body.textContent).not.toContain("$1.50");
});

test("a record without token counts has no column for them, and refreshes while it is open", async () => {
  vi.useFakeTimers();
  const group = { key: "b", label: "Ada", turns: 3, input: 0, output: 0, costUsd: 1.5, billableUsd: null, unpriced: 0 };
  const summary = { groupBy: "bot", groups: [group], total: group, budget: null, billing: null };
  const load = vi.fn(async () => summary as unknown as UsageSummary);
  await renderPage(
    <AppStoreContext value={createAppStore()}>
      <UsageHistoryCard showsMoney load={load} />
    </AppStoreContext>,
  );
  expect(document.querySelector("tbody tr")?.textContent).toBe("Ada3$1.50");
  await act(() => vi.advanceTimersByTimeAsync(31_000));
  vi.useRealTimers();
  expect(load).toHaveBeenCalledTimes(2);
});
