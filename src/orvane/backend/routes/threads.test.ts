import { afterEach, expect, test, vi } from "vitest";
import { botDraftId } from "@/lib/drafts/draft";
import { editDraft, readDraft } from "@/lib/drafts/drafts";
import { dispatchLocalRoute } from "../router/router";
import { createBotRecord } from "../runtime/bots/bot-record";
import { setBots } from "../runtime/bots/registry";
import { startFakePlatform } from "../runtime/fake-platform";
import { registerThreadRoutes } from "./threads";

const bot = createBotRecord({ project_id: "b", name: "Ada" });
const saveBootCache = vi.hoisted(() => vi.fn(async () => {}));
vi.mock("@/lib/session/identity", () => ({ getToken: async () => "token", currentIdentity: () => undefined }));
vi.mock("../runtime/bots/load-bots", () => ({ loadBot: async () => bot }));
vi.mock("../runtime/bots/boot-cache", () => ({ saveBootCache, scheduleBootCacheSave: () => {} }));

registerThreadRoutes();
afterEach(() => {
  saveBootCache.mockReset();
  vi.unstubAllGlobals();
});

test.each([
  { request: "tasks", requested: "new", other: "old" },
  { request: "tasks/old", requested: "old", other: "new" },
])("POST $request returns the thread $requested, even if the user opens another one meanwhile", async (each) => {
  for (const level of ["info", "warn"] as const) vi.spyOn(console, level).mockReturnValue();
  bot.sessions = [{ session_id: "old" }];
  setBots([bot]);
  const openOther = () => {
    bot.activeThreadId = each.other;
  };
  saveBootCache.mockImplementation(async () => openOther());
  startFakePlatform({
    "GET /projects/b/detail": {},
    "POST /projects/b/sessions": { session_id: "new" },
    "GET /projects/b/sessions/old/transcript?limit=200&chars=5000": () => {
      openOther();
      return { messages: [] };
    },
  });
  const response = await dispatchLocalRoute(
    new Request(`http://localhost/api/bots/b/${each.request}`, { method: "POST", body: "{}" }),
  );
  expect(await response?.json()).toMatchObject({ bot: { threadId: each.requested } });
  expect(bot.activeThreadId).toBe(each.other);
});

test("without credits, the error of a new thread says how to get some", async () => {
  vi.spyOn(console, "info").mockReturnValue();
  setBots([bot]);
  startFakePlatform({ "GET /projects/b/detail": {}, "POST /projects/b/sessions": 402 });
  const response = await dispatchLocalRoute(
    new Request("http://localhost/api/bots/b/tasks", { method: "POST", body: "{}" }),
  );
  expect(response?.status).toBe(402);
  expect(await response?.json()).toMatchObject({ error: expect.stringMatching(/ — add credits in Settings → Usage/) });
});

test("a thread with cached rows opens although its history loads slowly", async () => {
  vi.spyOn(console, "info").mockReturnValue();
  bot.sessions = [{ session_id: "old", updated_at: "later" }];
  setBots([bot]);
  bot.messages.set("old", [{ id: "old:m1:text", role: "user", kind: "text", text: "Three photos", at: 1 }]);
  startFakePlatform({
    "GET /projects/b/sessions/old/transcript?shape=sync&history=true&limit=200": () => new Promise(() => {}),
  });
  const response = await dispatchLocalRoute(
    new Request("http://localhost/api/bots/b/tasks/old?messages=200", { method: "POST", body: "{}" }),
  );
  expect(await response?.json()).toMatchObject({ bot: { threadId: "old", messages: [{ text: "Three photos" }] } });
});

test("what the user types in a thread while it is being deleted goes to the next thread", async () => {
  for (const level of ["info", "warn"] as const) vi.spyOn(console, level).mockReturnValue();
  bot.sessions = [{ session_id: "old" }, { session_id: "next" }];
  bot.activeThreadId = "old";
  setBots([bot]);
  const [old, next] = [botDraftId("b", "old"), botDraftId("b", "next")];
  startFakePlatform({
    "DELETE /projects/b/sessions/old": () => {
      editDraft(old, { text: "half a thought" });
      return {};
    },
  });
  await dispatchLocalRoute(new Request("http://localhost/api/bots/b/tasks/old", { method: "DELETE" }));
  expect([readDraft(old).text, readDraft(next).text]).toEqual(["", "half a thought"]);
});
