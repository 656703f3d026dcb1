// @vitest-environment happy-dom
import { beforeEach, expect, test } from "vitest";
import { ACTION_KINDS, defaultActionPolicy } from "@/lib/approvals/action-policy";
import { effectiveApprovalMode } from "@/lib/approvals/approval-mode";
import type { ApprovalMode } from "@/lib/records/approval";
import { fillLocalStorage } from "@/lib/storage/fake-full-storage";
import { taskView } from "@/lib/threads/task-view";
import { type BotRecord, createBotRecord } from "../bots/bot-record";
import { markRoomSeatSessions } from "../bots/registry";
import { serializeBot } from "../serialize/serialize-bot";
import { liveRecordFor } from "../threads/live-threads";
import { onPreferencesSaved, readBotPrefs, saveBotPrefs } from "./bot-preferences";
import { applySyncedBotPrefs, readSyncedPreferences } from "./synced-preferences";
import {
  clearThreadModel,
  forgetThreadPreferences,
  saveThreadPreference,
  threadApprovalMode,
  threadModel,
} from "./thread-preferences";

const KEY = "orvanebot.bots.v1";

let bot: BotRecord;
beforeEach(() => {
  localStorage.clear();
  window.dispatchEvent(new StorageEvent("storage", { key: null }));
  bot = createBotRecord({ project_id: "b", name: "Ada" });
});

test("invalid and unknown fields are ignored on read but preserved on write", () => {
  const approvalRules = { send: "block", run: "newer" };
  localStorage.setItem(
    KEY,
    JSON.stringify({ b: { color: 7, title: "Cook", newer: [1], threadPins: { t: "m", u: 3 }, approvalRules } }),
  );
  window.dispatchEvent(new StorageEvent("storage", { key: KEY }));
  expect(readBotPrefs("b")).toMatchObject({ title: "Cook", threadPins: { t: "m" } });
  expect(readBotPrefs("b").approvalRules).toEqual({ send: "block", run: "ask" });
  saveBotPrefs("b", { title: undefined, pinned: true });
  expect(JSON.parse(localStorage.getItem(KEY) ?? "")).toMatchObject({ b: { color: 7, newer: [1], pinned: true } });
  expect(readBotPrefs("b").title).toBeUndefined();
});

test("a change of one thread preserves what a newer app version has set for others", () => {
  const newer = { target: "phone", setAt: 1 };
  const models = { other: { model: "x", speed: "fast" }, gone: { model: "y" } };
  localStorage.setItem(KEY, JSON.stringify({ b: { threadExecution: { other: newer }, threadModels: models } }));
  window.dispatchEvent(new StorageEvent("storage", { key: KEY }));
  saveThreadPreference(bot, "threadExecution", "t", { target: "cloud" });
  forgetThreadPreferences(bot, "gone");
  expect(JSON.parse(localStorage.getItem(KEY) ?? "").b).toEqual({
    threadExecution: { other: newer, t: { target: "cloud" } },
    threadModels: { other: models.other },
  });
});

test("another tab's changes are preserved, and a full storage falls back to memory", () => {
  saveBotPrefs("b", { title: "Cook" });
  localStorage.setItem(KEY, JSON.stringify({ b: { title: "Cook", voice: "low" } }));
  saveBotPrefs("b", { color: "red" });
  expect(readBotPrefs("b")).toMatchObject({ title: "Cook", voice: "low", color: "red" });

  const endFull = fillLocalStorage();
  saveBotPrefs("b", { color: "blue" });
  saveBotPrefs("b", { pinned: true });
  endFull();
  expect(readBotPrefs("b")).toMatchObject({ color: "blue", pinned: true, voice: "low" });
  saveBotPrefs("b", {}); // writes what was only in memory
  expect(localStorage.getItem(KEY)).toContain("blue");
});

test("a deleted thread leaves no preferences behind", () => {
  saveThreadPreference(bot, "threadPins", "gone", "m");
  saveThreadPreference(bot, "threadPins", "kept", "m");
  saveThreadPreference(bot, "threadExecution", "gone", { target: "cloud" });
  forgetThreadPreferences(bot, "gone");
  expect(readBotPrefs("b")).toEqual({ threadPins: { kept: "m" }, threadExecution: {} });
});

test("synced fields are shared between devices, and device-local fields are not", () => {
  const changed: string[] = [];
  const end = onPreferencesSaved((fields) => changed.push(...fields));
  saveBotPrefs("b", { title: "Cook", avatarUrl: "/a.png" });
  end();
  expect(changed).toEqual(["title", "avatarUrl"]);
  expect(readSyncedPreferences()).toEqual({ "b/title": "Cook" });
  applySyncedBotPrefs({ "b/color": "red", "c/d/pinned": true, "b/avatarUrl": "x", "/title": "x", title: "x" });
  expect(readBotPrefs("b")).toEqual({ color: "red", avatarUrl: "/a.png" });
  expect(readBotPrefs("c/d").pinned).toBe(true);
});

test.each<{ own?: object | undefined; bots: object; level: ApprovalMode }>([
  { own: { autoApprove: false }, bots: { approvalMode: "full" }, level: "ask" },
  { own: undefined, bots: { approvalMode: "edits" }, level: "auto" },
  { own: { approvalMode: "custom" }, bots: {}, level: "full" },
  { own: undefined, bots: { approvalMode: "never", autoApprove: true }, level: "ask" },
  { own: undefined, bots: { autoApprove: true }, level: "auto" },
  { own: undefined, bots: {}, level: "ask" },
])("thread settings $own with bot settings $bots give and show the level $level", ({ own, bots, level }) => {
  localStorage.setItem(KEY, JSON.stringify({ b: { ...bots, threadApprovals: own && { t: own } } }));
  window.dispatchEvent(new StorageEvent("storage", { key: KEY }));
  expect(threadApprovalMode(bot, "t")).toBe(level);
  bot.sessions = [{ session_id: "t" }];
  const shown = effectiveApprovalMode(taskView(serializeBot(bot), "t"));
  const policiesOf = (mode: ApprovalMode) => ACTION_KINDS.map((kind) => defaultActionPolicy(mode, kind));
  expect(policiesOf(shown)).toEqual(policiesOf(level));
});

test("clearing a thread's model falls back to the bot's model", () => {
  bot.agent = { name: "a", description: "", prompt: "", model: "zendrel/harbor" };
  saveThreadPreference(bot, "threadModels", "t", { model: "x" });
  expect(threadModel(bot, "t")).toBe("x");
  expect([clearThreadModel(bot, "t"), clearThreadModel(bot, "t")]).toEqual(["x", null]);
  expect(threadModel(bot, "t")).toBe("zendrel/harbor");
});

test("a thread keeps the model that it last used, but a group chat's seat follows the bot's default", () => {
  bot.agent = { name: "a", description: "", prompt: "", model: "zendrel/harbor" };
  const reply = { id: "m", role: "assistant", providerID: "zendrel", modelID: "birch", time: { created: 1 } } as const;
  for (const id of ["used", "seat"]) {
    liveRecordFor(bot, id).conversation.mergeRuntimeMessages([{ info: { ...reply, sessionID: id }, parts: [] }]);
  }
  markRoomSeatSessions(["seat"]);
  expect([threadModel(bot, "used"), threadModel(bot, "seat")]).toEqual(["zendrel/birch", "zendrel/harbor"]);
});
