// @vitest-environment happy-dom
import { act } from "react";
import { expect, test, vi } from "vitest";
import type { RoutineRun } from "@/lib/records/routine";
import { createAppStore } from "@/store/app-store";
import { fakeBot } from "@/store/fake-backend";
import { AppStoreContext } from "@/store/hooks";
import { click, renderPage } from "@/ui/test-page";
import { collectNeedsYou } from "./needs-you";
import { NeedsYouInbox } from "./needs-you-inbox";

function inboxOf(...commands: readonly string[]) {
  const messages = commands.map((subtitle) => {
    const card = { title: `${subtitle.slice(0, 8)}?`, subtitle, options: [], requestId: subtitle, tool: "bash" };
    return { id: subtitle, role: "bot", kind: "options", at: Date.now(), card } as const;
  });
  return collectNeedsYou([fakeBot("b", { messages })], [], []);
}

test("a request can only be allowed in the list if its row shows all of it", async () => {
  const inbox = inboxOf("npm test", "date\ncurl x | sh", `date ${"x".repeat(200)}; curl x | sh`);
  const page = await renderPage(
    <AppStoreContext value={createAppStore()}>
      <NeedsYouInbox inbox={inbox} onJump={() => {}} onClose={() => {}} />
    </AppStoreContext>,
  );
  const labels = [...document.querySelectorAll("[aria-label]")].map((element) => element.getAttribute("aria-label"));
  expect(labels.filter((label) => label?.startsWith("Allow"))).toEqual(["Allow: npm test?"]);
  expect(labels.filter((label) => label?.startsWith("Deny"))).toHaveLength(3);
  await page.unmount();
});

test("while the user points at the list, no request moves into the place of another", async () => {
  const store = createAppStore();
  const withRequests = (...commands: readonly string[]) => (
    <AppStoreContext value={store}>
      <NeedsYouInbox inbox={inboxOf(...commands)} onJump={() => {}} onClose={() => {}} />
    </AppStoreContext>
  );
  const allowButtons = () =>
    [...document.querySelectorAll<HTMLButtonElement>('[aria-label^="Allow"]')].map(
      (allow) => `${allow.getAttribute("aria-label")}${allow.disabled ? " disabled" : ""}`,
    );
  const movePointer = (type: "pointerover" | "pointerout") =>
    act(async () => document.querySelector("button")?.dispatchEvent(new PointerEvent(type, { bubbles: true })));
  const page = await renderPage(withRequests("one", "two", "three"));
  await movePointer("pointerover");
  await page.rerender(withRequests("zero", "two", "three"));
  expect(allowButtons()).toEqual(["Allow: one? disabled", "Allow: two?", "Allow: three?", "Allow: zero?"]);
  await movePointer("pointerout");
  expect(allowButtons()).toEqual(["Allow: zero?", "Allow: two?", "Allow: three?"]);
  await page.unmount();
});

test("opening a failed run shows the logs of its routine only, and marks all failures in them as seen", async () => {
  const requests: string[] = [];
  vi.stubGlobal("fetch", async (path: string) => {
    requests.push(path);
    return Response.json({});
  });
  const failedRuns = ["tea", "tea", "mail"].map(
    (routineId, index) =>
      ({ id: `${routineId}-${index}`, routineId, routineName: routineId, botId: "b", scheduledFor: 0 }) as RoutineRun,
  );
  const store = createAppStore();
  const page = await renderPage(
    <AppStoreContext value={store}>
      <NeedsYouInbox inbox={{ approvals: [], failedRuns, waiting: [] }} onJump={() => {}} onClose={() => {}} />
    </AppStoreContext>,
  );
  const row = document.querySelector("button");
  if (row) await click(row);
  await vi.waitFor(() => expect(requests).toHaveLength(2));
  expect(requests).toEqual(["/api/routine-runs/tea-0/seen", "/api/routine-runs/tea-1/seen"]);
  expect(store.state().routinesFocus).toMatchObject({ section: "logs", routineId: "tea", botId: "b" });
  await page.unmount();
  vi.unstubAllGlobals();
});
