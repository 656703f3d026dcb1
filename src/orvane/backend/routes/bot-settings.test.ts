import { IDBFactory } from "fake-indexeddb";
import { beforeEach, expect, test, vi } from "vitest";
import type { RouteContext } from "../router/router";
import { createBotRecord } from "../runtime/bots/bot-record";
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

test("a bot's picture is deleted only when no duplicate of the bot uses it", async () => {
  const name = "face.png";
  uploadCache.set(name, { name, mime: "image/png", bytes: new Uint8Array([1]), at: Date.now(), uploaded: new Set() });
  const setAvatar = async (id: string, avatarUrl: string | null) => {
    const response = await changeBot({
      params: { id },
      body: async () => ({ avatarUrl }),
    } as unknown as RouteContext<"id">);
    expect(response.status).toBe(200);
  };
  await setAvatar("original", `/api/attachments/${name}`);
  await setAvatar("duplicate", `/api/attachments/${name}`);
  await setAvatar("original", null);
  expect(await readPersistedImage(name)).toBeDefined();
  await setAvatar("duplicate", null);
  expect(await readPersistedImage(name)).toBeUndefined();
});
