// @vitest-environment happy-dom
import { act } from "react";
import { expect, test, vi } from "vitest";
import type { Routine } from "@/lib/records/routine";
import { checkInTitle } from "@/lib/routines/check-ins";
import { createAppStore } from "@/store/app-store";
import { fakeBot, installFakeBackend } from "@/store/fake-backend";
import { AppStoreContext } from "@/store/hooks";
import { button, click, fill, renderPage } from "@/ui/test-page";
import { GoalsCard } from "./goals-card";

test("a goal that is typed while another one is added stays in the field", async () => {
  const { take } = installFakeBackend();
  const bot = fakeBot("b", { soul: "Be kind." });
  await renderPage(
    <AppStoreContext value={createAppStore()}>
      <GoalsCard bot={bot} routines={[]} />
    </AppStoreContext>,
  );
  const typed = () => document.querySelector("input")?.value;
  await click(button("No check-in"));
  await fill("First");
  await click(button("Add"));
  await fill("Second");
  await act(async () => (await take("GET /api/bots/b")).respond({ bot, soul: bot.soul }));
  await act(async () => (await take("PATCH /api/bots/b")).respond({ bot }));
  await act(() => vi.waitFor(() => expect(button("Add").hasAttribute("disabled")).toBe(false)));
  expect(typed()).toBe("Second");
});

test("a goal's check-in is deleted only after a confirmation", async () => {
  const { requests } = installFakeBackend();
  const goal = "Water the plants";
  const bot = fakeBot("b", { soul: `<!-- goals -->\n- ${goal}\n<!-- /goals -->` });
  const schedule = { type: "interval", everyMinutes: 60 };
  const checkIn = { id: "r", botId: "b", name: checkInTitle(goal), prompt: "My own steps", schedule } as Routine;
  await renderPage(
    <AppStoreContext value={createAppStore()}>
      <GoalsCard bot={bot} routines={[checkIn]} />
    </AppStoreContext>,
  );
  await click(button(`Remove goal: ${goal}`));
  expect(requests).toEqual([]);
  await click(button("Cancel"));
  expect(requests).toEqual([]);
  await click(button(`Remove goal: ${goal}`));
  await click(button("Delete"));
  expect(requests.map(({ route }) => route)).toEqual(["DELETE /api/routines/r"]);
});
