import { IDBFactory } from "fake-indexeddb";
import { beforeEach, expect, test, vi } from "vitest";
import type { Bot } from "@/lib/records/bot";
import type { RouteContext } from "../router/router";
import { createBotRecord } from "../runtime/bots/bot-record";
import { startFakePlatform } from "../runtime/fake-platform";
import { readBotPrefs, saveBotPrefs } from "../runtime/preferences/bot-preferences";
import { readPersistedImage } from "../runtime/uploads/persisted-images";
import { uploadCache } from "../runtime/uploads/upload-cache";
import { changeBot } from "./bot-settings";

vi.mock("@/lib/session/identity", () => ({
  currentIdentity: () => undefined,
  getToken: async () => "token",
}));
vi.mock("../runtime/bots/load-bots", () => ({
  loadBot: async (id: string) => createBotRecord({ project_id: id, name: id }),
}));

beforeEach(() => {
  vi.spyOn(console, "info").mockReturnValue();
  vi.stubGlobal("indexedDB", new IDBFactory());
});

async function patchBot(id: string, fields: object): Promise<Bot> {
  const response = await changeBot({ params: { id }, body: async () => fields } as unknown as RouteContext<"id">);
  expect(response.status).toBe(200);
  return (await response.json()).bot;
}

test("a derived title is not taken for one that the user has entered", async () => {
  const { title, ownTitle } = await patchBot("t", { pinned: true });
  expect([title, ownTitle]).toEqual(["Orvane agent", undefined]);
  expect(await patchBot("t", { title: "Gardener" })).toMatchObject({ title: "Gardener", ownTitle: "Gardener" });
});

test("a tool that another window has removed from the always-allowed ones does not come back", async () => {
  saveBotPrefs("b", { alwaysAllow: ["bash", "edit", "read"] });
  await Promise.all([patchBot("b", { alwaysAllowRemoval: "bash" }), patchBot("b", { alwaysAllowRemoval: "edit" })]);
  expect(readBotPrefs("b").alwaysAllow).toEqual(["read"]);
});

test.each([
  { rule: "block", action: "require_approval" },
  { rule: "default", action: "always_run" },
])("the platform asks before actions on the user's computer if their rule needs that: $rule", async (example) => {
  const policies = "/connectors/projects/b/connectors/my-computer/policies";
  const platform = startFakePlatform({ [`GET ${policies}`]: {}, [`PUT ${policies}`]: {} });
  saveBotPrefs("b", { computerAutoRun: false });
  await patchBot("b", { approvalRuleChanges: { computer: example.rule } });
  const body = JSON.stringify({ policies: [{ match: "*", action: example.action }] });
  expect(platform.requests.at(-1)).toBe(`PUT ${policies} ${body}`);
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
