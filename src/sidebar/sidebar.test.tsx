// @vitest-environment happy-dom
import { act } from "react";
import { afterEach, beforeAll, beforeEach, expect, test, vi } from "vitest";
import { loadLaterMessages } from "@/lib/language/translate";
import type { Bot } from "@/lib/records/bot";
import { createAppStore } from "@/store/app-store";
import { fakeBot, fakeGroup, fakeTask, installFakeBackend } from "@/store/fake-backend";
import { AppStoreContext } from "@/store/hooks";
import { NoticeHost } from "@/ui";
import { button, click, fill, press, renderPage } from "@/ui/test-page";
import { Sidebar } from "./sidebar";

/** The ids of the bots whose avatars rendered, in render order. */
const { rendered } = vi.hoisted(() => ({ rendered: [] as string[] }));
vi.mock("@/mascot", () => ({
  BotAvatar({ bot }: { readonly bot: Bot }) {
    rendered.push(bot.id);
    return null;
  },
}));

let leave: (() => Promise<void>) | undefined;
beforeAll(() => Promise.all([import("./overlays/sidebar-overlays"), loadLaterMessages()])); // they load on demand
beforeEach(() => localStorage.clear());
afterEach(async () => {
  await leave?.();
  vi.unstubAllGlobals();
});

async function renderSidebar(bots: readonly Bot[], sections: readonly string[] = []) {
  const backend = installFakeBackend();
  const store = createAppStore();
  store.dispatch({ type: "hydrate", bots, groups: [], sections, computerControl: {} });
  const page = await renderPage(
    <AppStoreContext value={store}>
      <Sidebar />
      <NoticeHost />
    </AppStoreContext>,
  );
  leave = page.unmount;
  await backend.take("GET /api/billing/credits");
  const receiveBot = (bot: Bot) => act(async () => store.dispatch({ type: "botPatched", bot, isLive: true }));
  return { ...backend, store, receiveBot };
}

const sidebarText = () => document.querySelector("[data-sidebar]")?.textContent ?? "";
const rows = () =>
  [...document.querySelectorAll<HTMLElement>("[data-sidebar-bot-row]")].map((row) => row.dataset.sidebarBotRow);

/** Stubs IntersectionObserver. Nothing is near the viewport until the returned function is called. */
function stubIntersectionObserver() {
  const watchers: ((entries: readonly { isIntersecting: boolean }[]) => void)[] = [];
  vi.stubGlobal(
    "IntersectionObserver",
    class {
      constructor(emit: (typeof watchers)[number]) {
        watchers.push(emit);
      }
      observe() {}
      disconnect() {}
    },
  );
  return () =>
    act(async () => {
      for (const emit of watchers) emit([{ isIntersecting: true }]);
    });
}

test("with 200 bots, a change re-renders only that bot's avatars", async () => {
  const bots = Array.from({ length: 200 }, (_, index) => fakeBot(`b${index}`, { section: `Team ${index % 30}` }));
  const { receiveBot } = await renderSidebar(bots);
  expect(rendered).toHaveLength(200);

  const busy = { busy: true, activity: "working" } as const;
  const changed = fakeBot("b7", { section: "Team 7", tasks: [fakeTask("b7-t1", busy)], ...busy });
  rendered.length = 0;
  await receiveBot(changed);
  expect(new Set(rendered)).toEqual(new Set(["b7"]));
  expect(sidebarText()).toContain("1 working");

  await click(button("Team 7"));
  rendered.length = 0;
  await receiveBot(fakeBot("b7", { section: "Team 7" }));
  expect(new Set(rendered)).toEqual(new Set(["b7"]));
});

test("a search expands matching bots once they near the viewport, and clearing it restores the list", async () => {
  const folder = { id: "f", name: "Garden" };
  await renderSidebar(
    [
      fakeBot("Ada", { section: "Work", tasks: [fakeTask("t", { title: "Cabinet hinges" }), fakeTask("u")] }),
      fakeBot("Ben", { projects: [folder] }),
      fakeBot("Cleo"),
    ],
    ["Work", "Gardeners"],
  );
  await click(button("Work"));
  expect(rows()).toEqual(["Ben", "Cleo"]);
  const field = document.querySelector<HTMLInputElement>("input[type=search]")!;
  field.focus();
  const scrollNear = stubIntersectionObserver();
  const list = document.querySelector("[data-sidebar] .overflow-y-auto")!;
  list.scrollTop = 300;
  await fill(" HINGES ", field);
  await vi.waitFor(() => expect(rows()).toEqual(["Ada"]));
  expect(list.scrollTop).toBe(0);
  expect(document.querySelectorAll("[data-sidebar-thread-row]")).toHaveLength(0);
  await scrollNear();
  expect(sidebarText()).toContain("Cabinet hinges");
  expect(document.querySelectorAll("[data-sidebar-thread-row]")).toHaveLength(1);

  await fill("garden", field);
  await vi.waitFor(() => expect(rows()).toEqual(["Ben"]));
  expect(sidebarText()).toContain("Gardeners");
  await fill("q", field);
  await vi.waitFor(() => expect(sidebarText()).toContain("Nothing matches “q”"));
  await press("Escape");
  await vi.waitFor(() => expect(rows()).toEqual(["Ben", "Cleo"]));
  expect(document.querySelectorAll("[data-sidebar-thread-row]")).toHaveLength(0);
});

test("the sidebar switches to icons while a side panel is open, then restores the chosen density", async () => {
  localStorage.setItem("opennibbbot.sidebarDensity", "compact");
  const { store } = await renderSidebar([fakeBot("Ben")]);
  await act(async () => store.dispatch({ type: "toggleComputer", open: true }));
  expect([rows(), sidebarText().includes("Ben")]).toEqual([["Ben"], false]);
  await act(async () => store.dispatch({ type: "toggleComputer", open: false }));
  await click(button("Choose sidebar density"));
  expect(document.querySelector("[aria-checked=true]")?.textContent).toBe("Compact");
});

test("the scope picker marks the scope of an unread thread that the current scope hides", async () => {
  const run = fakeTask("run", { ownership: "automated", unread: true });
  await renderSidebar([fakeBot("Ben", { unread: true, tasks: [fakeTask("Ben-t1"), run] })]);
  expect(document.querySelector("[data-sidebar-thread-row=run]")).toBeNull();
  const marks = [...document.querySelectorAll("[role=radio] [role=img]")];
  expect(marks.map((mark) => mark.closest("button")?.textContent)).toEqual(["Automated"]);
  await click(button("Automated"));
  expect(document.querySelector("[data-sidebar-thread-row=run]")).not.toBeNull();
});

test("without thread lists, the newest unread run of a bot's automations has a row, which opens it", async () => {
  const runs = ["new", "old"].map((id) => fakeTask(id, { ownership: "automated", unread: true }));
  const ben = fakeBot("Ben", { unread: true, tasks: [fakeTask("Ben-t1"), ...runs] });
  const { store, take } = await renderSidebar([ben]);
  await act(async () => store.dispatch({ type: "toggleComputer", open: true })); // switches to icons
  expect(document.querySelectorAll("[data-sidebar-activity-row]")).toHaveLength(1);
  await click(button("Ben: new · Unread"));
  await take("POST /api/bots/Ben/tasks/new");
});

test("a thread of a group chat opens at the first click, and so does a new one, even if another chat is open", async () => {
  const { store, take } = await renderSidebar([fakeBot("Ben")]);
  const tasks = ["Plan", "Hinges"].map((title) => ({ threadId: title, title, createdAt: 1 }));
  const group = fakeGroup("Crew", { threadId: "Plan", tasks });
  await act(async () => store.dispatch({ type: "groupPatched", group }));
  await click(button("Expand Crew threads"));
  const newThread = document.querySelector<HTMLElement>('[aria-label="Crew threads"] button')!;
  const openings = [
    { opener: button("Hinges"), request: "POST /api/groups/Crew/tasks/Hinges" },
    { opener: newThread, request: "POST /api/groups/Crew/tasks" },
  ];
  for (const { opener, request } of openings) {
    await act(async () => store.dispatch({ type: "select", id: "Ben" }));
    await click(opener);
    await take(request);
    expect(store.state().selectedId).toBe("Crew");
  }
});

const openMenuOf = (name: string) => click(button(`Actions for ${name}`));

test("archiving a bot can be undone, and the last bot cannot be archived", async () => {
  const ben = fakeBot("Ben");
  const { take, store } = await renderSidebar([ben, fakeBot("Cleo")]);
  await openMenuOf("Ben");
  await click(button("Archive"));
  await click(button("Archive"));
  const archived = await take("PATCH /api/bots/Ben");
  expect(archived.body).toEqual({ hidden: true });
  await act(async () => archived.respond({ bot: { ...ben, hidden: true } }));
  await act(() => vi.waitFor(() => expect(document.body.textContent).toContain("Ben archived")));
  expect(rows()).toEqual(["Cleo"]);
  await openMenuOf("Cleo");
  expect(button("Archive").matches(":disabled")).toBe(true);
  await press("Escape");

  await click(button("Undo"));
  (await take("PATCH /api/bots/Ben")).respond({ bot: { ...ben, hidden: false } });
  await act(() => vi.waitFor(() => expect(rows()).toEqual(["Ben", "Cleo"])));
  expect(store.state().selectedId).toBe("Ben");
});

test("archiving a team stops at the first error, shows it, and keeps the completed steps", async () => {
  const team = ["a", "b", "c"].map((id) => fakeBot(id, { section: "Work" }));
  const { take, requests, store } = await renderSidebar([...team, fakeBot("z")], ["Work"]);
  await click(button("Work options"));
  await click(button("Archive team…"));
  expect(document.body.textContent).toContain("archives its 3 bots");
  await click(button("Archive team"));
  const first = await take("PATCH /api/bots/a");
  expect(requests).toEqual([]);
  await act(async () => first.respond({ bot: { ...team[0], hidden: true } }));
  const second = await take("PATCH /api/bots/b");
  await act(async () => second.respond({ error: "Out of reach" }, 502));
  await act(() => vi.waitFor(() => expect(document.body.textContent).toContain("Out of reach")));
  expect(requests).toEqual([]);
  expect([rows(), store.state().selectedId]).toEqual([["z", "b", "c"], "z"]);
});

test("renaming a team to the name of another one merges them, after a confirmation", async () => {
  const { take, requests } = await renderSidebar([fakeBot("Ben", { section: "Work" })], ["Work", "Home"]);
  await click(button("Work options"));
  await click(button("Rename"));
  await fill("Home", document.querySelector<HTMLInputElement>('[role="dialog"] input')!);
  await click(button("Save name"));
  expect([document.querySelector('[role="alertdialog"] h2')?.textContent, requests]).toEqual(["Move bots to Home", []]);
  await click(button("Move bots"));
  const renamed = await take("PATCH /api/sidebar-sections?section=Work");
  expect(renamed.body).toEqual({ name: "Home" });
  await act(async () => renamed.respond({ sections: ["Home"], bots: [fakeBot("Ben", { section: "Home" })] }));
  await act(() => vi.waitFor(() => expect(document.querySelector('[role="dialog"]')).toBeNull()));
});

test("a thread that starts working during the delete confirmation is not deleted", async () => {
  const bot = fakeBot("Ben", { tasks: [fakeTask("t1", { title: "Hinges" })] });
  const { receiveBot, requests } = await renderSidebar([bot]);
  await click(button("Actions for Hinges"));
  await click(button("Delete thread"));
  await receiveBot({ ...bot, tasks: [fakeTask("t1", { title: "Hinges", busy: true })] });
  await click(button("Delete thread"));
  expect(requests).toEqual([]);
  expect(sidebarText()).toContain("Hinges");
});
