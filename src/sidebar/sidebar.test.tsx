// @vitest-environment happy-dom
import { act } from "react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { Bot } from "@/lib/records/bot";
import { createAppStore } from "@/store/app-store";
import { fakeBot, fakeTask, installFakeBackend } from "@/store/fake-backend";
import { AppStoreContext } from "@/store/hooks";
import { button, click, drawPage, press } from "@/ui/drawn-page";
import { Sidebar } from "./sidebar";

/** The bots whose faces were drawn, in the order of the drawing. */
const { drawn } = vi.hoisted(() => ({ drawn: [] as string[] }));
vi.mock("@/mascot", () => ({
  BotAvatar({ bot }: { readonly bot: Bot }) {
    drawn.push(bot.id);
    return null;
  },
}));

let leave: (() => Promise<void>) | undefined;
beforeEach(() => localStorage.clear());
afterEach(async () => {
  await leave?.();
  vi.unstubAllGlobals();
});

async function drawSidebar(bots: readonly Bot[], sections: readonly string[] = []) {
  const backend = installFakeBackend();
  const store = createAppStore();
  store.dispatch({ type: "hydrate", bots, groups: [], sections, computerControl: {} });
  const page = await drawPage(
    <AppStoreContext value={store}>
      <Sidebar />
    </AppStoreContext>,
  );
  leave = page.leave;
  await backend.take("GET /api/billing/credits");
  const tell = (bot: Bot) => act(async () => store.dispatch({ type: "botPatched", bot, isLive: true }));
  return { ...backend, store, tell };
}

const text = () => document.querySelector("[data-sidebar]")?.textContent ?? "";
const rows = () =>
  [...document.querySelectorAll<HTMLElement>("[data-sidebar-bot-row]")].map((row) => row.dataset.sidebarBotRow);

async function type(field: HTMLInputElement, value: string) {
  await act(async () => {
    Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, "value")?.set?.call(field, value);
    field.dispatchEvent(new Event("input", { bubbles: true }));
  });
}

/** Nothing is near the seen part of the list until the answer is called. */
function watchPlaces() {
  const watchers: ((entries: readonly { isIntersecting: boolean }[]) => void)[] = [];
  vi.stubGlobal(
    "IntersectionObserver",
    class {
      constructor(tell: (typeof watchers)[number]) {
        watchers.push(tell);
      }
      observe() {}
      disconnect() {}
    },
  );
  return () =>
    act(async () => {
      for (const tell of watchers) tell([{ isIntersecting: true }]);
    });
}

test("of 200 bots, only the one that changes is drawn again, with what sums it up", async () => {
  const bots = Array.from({ length: 200 }, (_, index) => fakeBot(`b${index}`, { section: `Team ${index % 30}` }));
  const { tell } = await drawSidebar(bots);
  expect(drawn).toHaveLength(200);

  const busy = { busy: true, activity: "working" } as const;
  const changed = fakeBot("b7", { section: "Team 7", tasks: [fakeTask("b7-t1", busy)], ...busy });
  drawn.length = 0;
  await tell(changed);
  expect(new Set(drawn)).toEqual(new Set(["b7"]));
  expect(text()).toContain("1 working");

  await click(button("Team 7"));
  drawn.length = 0;
  await tell(fakeBot("b7", { section: "Team 7" }));
  expect(new Set(drawn)).toEqual(new Set(["b7"]));
});

test("a search unfolds the bots whose threads it finds once they are near, and leaves everything as it was", async () => {
  const folder = { id: "f", name: "Garden" };
  await drawSidebar(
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
  const scrollNear = watchPlaces();
  await type(field, " HINGES ");
  await vi.waitFor(() => expect(rows()).toEqual(["Ada"]));
  expect(document.querySelectorAll("[data-sidebar-thread-row]")).toHaveLength(0);
  await scrollNear();
  expect(text()).toContain("Cabinet hinges");
  expect(document.querySelectorAll("[data-sidebar-thread-row]")).toHaveLength(1);

  await type(field, "garden");
  await vi.waitFor(() => expect(rows()).toEqual(["Ben"]));
  expect(text()).toContain("Gardeners");
  await type(field, "q");
  await vi.waitFor(() => expect(text()).toContain("Nothing matches “q”"));
  await press("Escape");
  await vi.waitFor(() => expect(rows()).toEqual(["Ben", "Cleo"]));
  expect(document.querySelectorAll("[data-sidebar-thread-row]")).toHaveLength(0);
});

test("the list shrinks to avatars while a side panel needs the room, and comes back as it was chosen", async () => {
  localStorage.setItem("opennibbbot.sidebarDensity", "compact");
  const { store } = await drawSidebar([fakeBot("Ben")]);
  await act(async () => store.dispatch({ type: "toggleComputer", open: true }));
  expect([rows(), text().includes("Ben")]).toEqual([["Ben"], false]);
  await act(async () => store.dispatch({ type: "toggleComputer", open: false }));
  await click(button("Choose sidebar density"));
  expect(document.querySelector("[aria-checked=true]")?.textContent).toBe("Compact");
});

const openMenuOf = (name: string) => click(button(`Actions for ${name}`));

test("an archived bot can be brought back at once, and the last one stays", async () => {
  const ben = fakeBot("Ben");
  const { take, store } = await drawSidebar([ben, fakeBot("Cleo")]);
  await openMenuOf("Ben");
  await click(button("Archive"));
  await click(button("Archive"));
  const archived = await take("PATCH /api/bots/Ben");
  expect(archived.body).toEqual({ hidden: true });
  await act(async () => archived.answer({ bot: { ...ben, hidden: true } }));
  await act(() => vi.waitFor(() => expect(document.body.textContent).toContain("Ben archived")));
  expect(rows()).toEqual(["Cleo"]);
  await openMenuOf("Cleo");
  expect(button("Archive").matches(":disabled")).toBe(true);
  await press("Escape");

  await click(button("Undo"));
  (await take("PATCH /api/bots/Ben")).answer({ bot: { ...ben, hidden: false } });
  await act(() => vi.waitFor(() => expect(rows()).toEqual(["Ben", "Cleo"])));
  expect(store.state().selectedId).toBe("Ben");
});

test("archiving a team stops at what is refused, says why, and leaves what is done", async () => {
  const team = ["a", "b", "c"].map((id) => fakeBot(id, { section: "Work" }));
  const { take, requests, store } = await drawSidebar([...team, fakeBot("z")], ["Work"]);
  await click(button("Work options"));
  await click(button("Archive team…"));
  expect(document.body.textContent).toContain("archives its 3 bots");
  await click(button("Archive team"));
  const first = await take("PATCH /api/bots/a");
  expect(requests).toEqual([]);
  await act(async () => first.answer({ bot: { ...team[0], hidden: true } }));
  const second = await take("PATCH /api/bots/b");
  await act(async () => second.answer({ error: "Out of reach" }, 502));
  await act(() => vi.waitFor(() => expect(document.body.textContent).toContain("Out of reach")));
  expect(requests).toEqual([]);
  expect([rows(), store.state().selectedId]).toEqual([["z", "b", "c"], "z"]);
});

test("a thread that begins to work while its deletion is asked about is not deleted", async () => {
  const bot = fakeBot("Ben", { tasks: [fakeTask("t1", { title: "Hinges" })] });
  const { tell, requests } = await drawSidebar([bot]);
  await click(button("Actions for Hinges"));
  await click(button("Delete thread"));
  await tell({ ...bot, tasks: [fakeTask("t1", { title: "Hinges", busy: true })] });
  await click(button("Delete thread"));
  expect(requests).toEqual([]);
  expect(text()).toContain("Hinges");
});
