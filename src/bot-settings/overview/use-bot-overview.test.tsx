// @vitest-environment happy-dom
import { act } from "react";
import { expect, test } from "vitest";
import type { Bot } from "@/lib/records/bot";
import { createAppStore } from "@/store/app-store";
import { fakeBot, fakeTask, installFakeBackend } from "@/store/fake-backend";
import { AppStoreContext } from "@/store/hooks";
import { renderPage } from "@/ui/test-page";
import { BotOverviewSection } from "./overview-section";
import { useBotOverview } from "./use-bot-overview";

function Section({ bot }: { readonly bot: Bot }) {
  return <BotOverviewSection {...useBotOverview(bot, true)} canOpen={() => false} onOpen={() => {}} />;
}

test("the open overview lists a new bot's first thread, and its title once it has one", async () => {
  const { take } = installFakeBackend();
  const store = createAppStore();
  const withThreads = (tasks: Bot["tasks"]) => (
    <AppStoreContext value={store}>
      <Section bot={fakeBot("b", { tasks })} />
    </AppStoreContext>
  );
  const respondWith = async (...threads: string[]) => {
    const who = { name: "Ada", title: "", blurb: "", soulLead: "" };
    const recent = threads.map((summary) => ({ at: 0, summary }));
    const request = await take("GET /api/bots/b/overview");
    await act(async () => request.respond({ who, does: [], reaches: [], wont: [], recent, setup: [] }));
  };
  const page = await renderPage(withThreads([]));
  await respondWith();
  expect(document.body.textContent).toContain("No threads yet.");

  for (const title of ["", "Tea"]) {
    await page.rerender(withThreads([fakeTask("t", { title })]));
    await respondWith(`Thread “${title}”`);
    expect(document.body.textContent).toContain(`Thread “${title}”`);
  }
  expect(document.body.textContent).not.toContain("No threads yet.");
  await page.unmount();
});
