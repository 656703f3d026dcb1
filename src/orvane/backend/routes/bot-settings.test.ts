import { IDBFactory } from "fake-indexeddb";
import { beforeEach, expect, test, vi } from "vitest";
import type { RouteContext } from "../router/router";
import { createBotRecord } from "../runtime/bots/bot-record";
import { readBotPrefs, saveBotPrefs } from "../runtime/preferences/bot-preferences";
import { readPersistedImage } from "../runtime/uploads/persisted-images";
import { uploadCache } from "../runtime/uploads/upload-cache";
import { changeBot } from "./bot-settings";

vi.mock("../runtime/bots/load-bots", () => ({
  loadBot: async (id: string) => createBotRecord({ project_id: id, name: id }),
}));

beforeEach(() => {
  vi.spyOn(console, "info").mockReturnValue();
  vi.stubGlobal("indexedDB", new IDBFactory());
});

async function patchBot(id: string, fields: object): Promise<void> {
  const response = await changeBot({ params: { id }, body: async () => fields } as unknown as RouteContext<"id">);
  expect(response.status).toBe(200);
}

test("a tool that another window has removed from the always-allowed ones does not come back", async () => {
  saveBotPrefs("b", { alwaysAllow: ["bash", "edit", "read"] });
  await Promise.all([patchBot("b", { alwaysAllowRemoval: "bash" }), patchBot("b", { alwaysAllowRemoval: "edit" })]);
  expect(readBotPrefs("b").alwaysAllow).toEqual(["read"]);
});

test("a bot's picture is deleted only when no duplicate of the bot uses it", async () => {
  const name = "face.png";
  uploadCache.set(name, { name, mime: "image/png", bytes: new Uint8Array([1]), at: Date.now(), uploaded: new Set() });
  const setAvatar = (id: string, avatarUrl: string | null) => patchBot(id, { avatarUrl });
  await setAvatar("original", `/api/attachments/${name}`);
  await setAvatar("duplicate", `/api/attachments/${name}`);
  await setAvatar("original", null);
  expect(await readPersistedImage(name)).toBeDefined();
  await setAvatar("duplicate", null);
  expect(await readPersistedImage(name)).toBeUndefined();
});
