// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from "vitest";
import { createAppStore } from "../app-store";
import { fakeBot } from "../fake-backend";
import { notifyBotReply } from "./notify-bot-reply";

afterEach(() => vi.unstubAllGlobals());

test.each([
  { image: new Response(new Blob(["x"], { type: "image/png" })), icon: expect.stringMatching(/^blob:/) },
  { image: new Response("", { status: 404 }), icon: undefined },
])("a notification shows the bot's picture as a blob, and a click shows the thread: $icon", async (given) => {
  const shown = vi.fn();
  vi.stubGlobal("Notification", Object.assign(shown, { permission: "granted" }));
  vi.stubGlobal("fetch", async () => given.image);
  const avatarUrl = `/api/attachments/${given.image.status}.png`;
  const store = createAppStore();
  const bots = [fakeBot("b1", { avatarUrl })];
  store.dispatch({ type: "hydrate", bots, groups: [], sections: [], computerControl: {} });
  const reply = { kind: "done", botId: "b1", botName: "Ada", threadId: "elsewhere", title: "Ada", body: "" } as const;
  store.dispatch({ type: "toggleAppSettings", open: true });
  await notifyBotReply(reply, store);
  expect(shown).toHaveBeenCalledExactlyOnceWith("Ada", expect.objectContaining({ icon: given.icon }));
  const [notification] = shown.mock.instances as Notification[];
  notification?.onclick?.(new Event("click"));
  expect(store.state()).toMatchObject({ appSettingsOpen: false, selectedId: "b1" });
});
