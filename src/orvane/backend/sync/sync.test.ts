// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { fillLocalStorage } from "@/lib/storage/fake-full-storage";
import { addRoom, changeRoom, listRooms, ROOMS_KEY } from "../runtime/group-chats/group-chat-list";
import { activeRoomThread, createRoom, newNote } from "../runtime/group-chats/group-chat-records";
import { readSyncedRooms } from "../runtime/group-chats/synced-group-chats";
import { type BotPrefs, readBotPrefs, saveBotPrefs } from "../runtime/preferences/bot-preferences";
import { storeTeams, teamNames } from "../runtime/teams/teams";
import { botPreferencesStore } from "./bot-preferences-store";
import { type ClientStateSync, createClientStateSync } from "./client-state-sync";
import { groupChatsStore } from "./group-chats-store";

const identity = vi.hoisted(() => ({ userId: "ann" }));
vi.mock("@/lib/session/identity", () => ({
  currentIdentity: () => identity,
  getToken: async () => "token",
  recoverAuth: async () => true,
}));

const SECOND = 1000;
const DAY = 24 * 60 * 60 * SECOND;

/** Fake platform: one document per user, writable only against its latest version. */
const cloud = {
  documents: new Map<string, { value: unknown; version: number }>(),
  writes: 0,
  /** The status with which the fake platform rejects every request; 0 simulates a network error. */
  refusal: undefined as number | undefined,
  beforeWrite: () => {},
};

/** The saved localStorage of each simulated device. */
const devices = new Map<string, Record<string, string>>();

beforeEach(() => {
  vi.useFakeTimers({ now: 1000 * DAY });
  vi.spyOn(console, "warn").mockReturnValue();
  identity.userId = "ann";
  cloud.documents.clear();
  cloud.writes = 0;
  cloud.refusal = undefined;
  cloud.beforeWrite = () => {};
  devices.clear();
  vi.stubGlobal("fetch", async (_url: string, { method, body }: RequestInit) => {
    if (cloud.refusal === 0) throw new TypeError("Failed to fetch");
    if (cloud.refusal) return Response.json({ message: "Refused" }, { status: cloud.refusal });
    const stored = cloud.documents.get(identity.userId);
    if (method === "GET") return Response.json({ items: stored ? { "bot-prefs": stored, rooms: stored } : {} });
    cloud.writes += 1;
    cloud.beforeWrite();
    const { value, base_version: base } = JSON.parse(String(body));
    const version = cloud.documents.get(identity.userId)?.version ?? 0;
    if (base !== version) return Response.json({ message: "Another device wrote since" }, { status: 409 });
    cloud.documents.set(identity.userId, { value, version: version + 1 });
    return Response.json({ version: version + 1 });
  });
});
afterEach(() => vi.useRealTimers());

/** Simulates a device: starts the sync, runs `act` after the first pull, lets saves settle and stops. */
async function runOnDevice(
  device: string,
  act: (sync: ClientStateSync) => unknown = () => {},
  store = botPreferencesStore,
  createSync = createClientStateSync,
): Promise<void> {
  localStorage.clear();
  for (const [key, text] of Object.entries(devices.get(device) ?? {})) localStorage.setItem(key, text);
  const sync = createSync([store]);
  const stop = sync.start();
  await vi.advanceTimersByTimeAsync(2 * SECOND);
  await act(sync);
  await vi.advanceTimersByTimeAsync(2 * SECOND);
  stop();
  devices.set(device, { ...localStorage });
}

const changePreferences = (preferences: BotPrefs) => (sync: ClientStateSync) => {
  saveBotPrefs("b", preferences);
  sync.markSyncedStoreChanged(botPreferencesStore);
};

const expectEverywhere = async (preferences: BotPrefs) => {
  await runOnDevice("desk");
  await runOnDevice("phone");
  for (const device of ["desk", "phone"]) {
    await runOnDevice(device, () => expect(readBotPrefs("b")).toEqual(preferences));
  }
};

test("different changes from two devices are all merged, including per-thread settings", async () => {
  await runOnDevice(
    "desk",
    changePreferences({ color: "red", threadApprovals: { one: { approvalMode: "full" } }, threadPins: { one: "m" } }),
  );
  await runOnDevice("phone", () => expect(readBotPrefs("b").color).toBe("red"));
  const phone = devices.get("phone") ?? {};
  await runOnDevice(
    "desk",
    changePreferences({ color: "blue", threadApprovals: { one: { approvalMode: "ask" } }, threadPins: {} }),
  );

  // The phone has been offline since its last sync.
  cloud.refusal = 0;
  devices.set("phone", phone);
  const both = { one: { approvalMode: "full" }, two: { approvalMode: "auto" } } as const;
  await runOnDevice(
    "phone",
    changePreferences({ pinned: true, threadApprovals: both, threadPins: { one: "m", two: "n" } }),
  );
  cloud.refusal = undefined;
  await expectEverywhere({
    color: "blue",
    pinned: true,
    threadApprovals: { one: { approvalMode: "ask" }, two: { approvalMode: "auto" } },
    threadPins: { two: "n" },
  });
});

test("the latest change wins, regardless of when each device syncs", async () => {
  await runOnDevice("desk", changePreferences({ color: "red", title: "Cook" }));
  await runOnDevice("phone");
  cloud.refusal = 0;
  await runOnDevice("desk", changePreferences({ color: "green", title: undefined }));
  cloud.refusal = undefined;
  await vi.advanceTimersByTimeAsync(DAY / 2);
  await runOnDevice("phone", changePreferences({ color: "blue" }));
  await vi.advanceTimersByTimeAsync(DAY / 2);
  await expectEverywhere({ color: "blue" });
});

test("a team that another device has renamed is gone, and an empty team stays", async () => {
  await runOnDevice("desk", (sync) => {
    storeTeams(["Shop", "Empty"]);
    changePreferences({ section: "Shop" })(sync);
  });
  await runOnDevice("phone", changePreferences({ section: "Office" }));
  await runOnDevice("desk", () => expect(teamNames()).toEqual(["Empty"]));
});

test("the sync state stays readable for other app versions", async () => {
  await runOnDevice("desk", changePreferences({ color: "red" }));
  cloud.refusal = 0;
  await runOnDevice("desk", changePreferences({ color: "blue" }));
  const stored = JSON.parse(devices.get("desk")?.["orvanebot.sync.v1"] ?? "");
  expect(stored["bot-prefs"].stamps["b/color"]).toEqual({
    hash: '"blue"',
    base: '"red"',
    updatedAt: expect.any(Number),
  });
});

test.each([
  { capacity: 5_000_000, length: 3_000_000 },
  { capacity: 1_000_000, length: 600_000 }, // as if other data took up the rest
])(
  "with more data than localStorage can hold twice, a device still learns what another one has changed ($length)",
  async ({ capacity, length }) => {
    const lengthWithout = (name: string) =>
      Object.entries(localStorage).reduce((sum, [key, text]) => sum + (key === name ? 0 : text.length), 0);
    onTestFinished(fillLocalStorage((name, text) => lengthWithout(name) + text.length > capacity));
    await runOnDevice("desk", changePreferences({ color: "red", title: "Cook ".repeat(length / 5) }));
    await runOnDevice("phone", changePreferences({ color: "blue", title: "Cook" }));
    const desk = devices.get("desk") ?? {};
    // Change the stored text, so that it is parsed again as after a reload. An equal text would be read from the cache.
    devices.set("desk", { ...desk, "orvanebot.sync.v1": `${desk["orvanebot.sync.v1"] ?? "{}"} ` });
    await expectEverywhere({ color: "blue", title: "Cook" });
  },
);

test.each([
  { name: "orvanebot.bots.v1", collection: "bots", entries: { "b/color": "red", "b/title": "Cook" } },
  {
    name: ROOMS_KEY,
    collection: "rooms",
    entries: Object.fromEntries(["Lab", "Shop"].map((id) => [id, { ...createRoom({ name: id, memberIds: [] }), id }])),
  },
])("data that a device had no room to store is not deleted on the others ($collection)", async (stored) => {
  const shareFirst = (count: number) => {
    const entries = Object.entries(stored.entries).map(([id, value]) => [id, { value, updatedAt: 5 }] as const);
    const value = { [stored.collection]: Object.fromEntries(entries.slice(0, count)), deleted: {} };
    cloud.documents.set("ann", { value, version: count });
    return value;
  };
  const runInNewPage = async () => {
    vi.resetModules();
    const page = {
      ...(await import("./client-state-sync")),
      ...(await import("./bot-preferences-store")),
      ...(await import("./group-chats-store")),
    };
    const store = stored.collection === "bots" ? page.botPreferencesStore : page.groupChatsStore;
    await runOnDevice("phone", undefined, store, page.createClientStateSync);
  };
  shareFirst(1);
  await runInNewPage();
  const shared = shareFirst(2);
  const empty = fillLocalStorage((name, text) => name === stored.name && text !== devices.get("phone")?.[name]);
  onTestFinished(empty);
  await runInNewPage();
  empty();
  await runInNewPage();
  expect(cloud.documents.get("ann")?.value).toEqual(JSON.parse(JSON.stringify(shared)));
});

test("an approval level that was changed and changed back still counts as a change", async () => {
  const approvalSettings = (approvalMode: "ask" | "auto") => ({ threadApprovals: { one: { approvalMode } } });
  await runOnDevice("desk", changePreferences(approvalSettings("ask")));
  await runOnDevice("phone", changePreferences(approvalSettings("auto")));
  cloud.refusal = 0;
  await runOnDevice("desk", changePreferences(approvalSettings("auto")));
  await runOnDevice("desk", changePreferences(approvalSettings("ask")));
  cloud.refusal = undefined;
  await expectEverywhere(approvalSettings("ask"));
});

test("a change wins over the value it replaces, even if the device's clock is behind", async () => {
  await runOnDevice("desk", changePreferences({ color: "red", title: "Cook" }));
  vi.setSystemTime(Date.now() - DAY);
  await runOnDevice("phone", changePreferences({ color: "blue", title: undefined }));
  vi.setSystemTime(Date.now() + DAY);
  await expectEverywhere({ color: "blue" });
});

test("a new device adopts the synced values and contributes the ones only it has", async () => {
  await runOnDevice("desk", changePreferences({ color: "red" }));
  localStorage.clear();
  saveBotPrefs("b", { color: "blue", voice: "low", avatarUrl: "/a.png" });
  devices.set("phone", { ...localStorage });
  await runOnDevice("phone", () =>
    expect(readBotPrefs("b")).toEqual({ color: "red", voice: "low", avatarUrl: "/a.png" }),
  );
  await runOnDevice("desk", () => expect(readBotPrefs("b")).toEqual({ color: "red", voice: "low" }));
});

test("rapid changes are debounced into one save, which merges a concurrent write", async () => {
  await runOnDevice("desk", changePreferences({ color: "red" }));
  await runOnDevice("phone");
  cloud.writes = 0;
  await runOnDevice("desk", async (sync) => {
    for (const title of ["C", "Co", "Coo", "Cook"]) {
      changePreferences({ title })(sync);
      await vi.advanceTimersByTimeAsync(SECOND);
    }
    cloud.beforeWrite = () => {
      cloud.beforeWrite = () => {};
      const entry = { value: true, updatedAt: Date.now() };
      const { value, version } = cloud.documents.get("ann") ?? { value: {}, version: 0 };
      const document = value as { readonly bots: object };
      cloud.documents.set("ann", {
        value: { ...document, bots: { ...document.bots, "b/pinned": entry } },
        version: version + 1,
      });
    };
  });
  expect(cloud.writes).toBe(2);
  await expectEverywhere({ color: "red", title: "Cook", pinned: true });
});

test("changes from a long time offline are saved as soon as the device is online again", async () => {
  await runOnDevice("desk", async (sync) => {
    cloud.refusal = 0;
    changePreferences({ color: "red" })(sync);
    await vi.advanceTimersByTimeAsync(DAY / 24);
    cloud.refusal = undefined;
    window.dispatchEvent(new Event("online"));
  });
  await runOnDevice("phone", () => expect(readBotPrefs("b").color).toBe("red"));
});

test("users sharing a device neither see nor lose each other's settings", async () => {
  cloud.refusal = 0;
  await runOnDevice("desk", changePreferences({ approvalMode: "full", approvalRules: { send: "allow" } }));
  identity.userId = "ben";
  await runOnDevice("desk", () => expect(readBotPrefs("b")).toEqual({}));
  cloud.refusal = undefined;
  await runOnDevice("desk", changePreferences({ approvalMode: "ask" }));
  identity.userId = "ann";
  await runOnDevice("desk", () =>
    expect(readBotPrefs("b")).toEqual({ approvalMode: "full", approvalRules: { send: "allow" } }),
  );
  await runOnDevice("phone", () =>
    expect(readBotPrefs("b")).toEqual({ approvalMode: "full", approvalRules: { send: "allow" } }),
  );
});

test("devices combine their approval rules, the stricter one where they first differ", async () => {
  cloud.refusal = 0;
  await runOnDevice(
    "desk",
    changePreferences({ approvalRules: { send: "block", run: "allow" }, computerAutoRun: false }),
  );
  await runOnDevice(
    "phone",
    changePreferences({ approvalRules: { send: "allow", web: "ask" }, computerAutoRun: true }),
  );
  cloud.refusal = undefined;
  await expectEverywhere({ approvalRules: { send: "block", run: "allow", web: "ask" }, computerAutoRun: false });
  await runOnDevice(
    "phone",
    changePreferences({ approvalRules: { send: "allow", run: "allow" }, computerAutoRun: true }),
  );
  await expectEverywhere({ approvalRules: { send: "allow", run: "allow" }, computerAutoRun: true });
});

test("devices combine their changes to the allowed tools and the folders", async () => {
  const foldersNamed = (...names: string[]) => names.map((name) => ({ id: name, name }));
  await runOnDevice(
    "desk",
    changePreferences({ alwaysAllow: ["read", "bash"], folders: foldersNamed("Work", "Home") }),
  );
  await runOnDevice("phone");
  cloud.refusal = 0;
  await runOnDevice("desk", changePreferences({ alwaysAllow: ["read"], folders: foldersNamed("Work") }));
  cloud.refusal = undefined;
  await runOnDevice(
    "phone",
    changePreferences({ alwaysAllow: ["read", "bash", "write"], folders: foldersNamed("Trips", "Work", "Home") }),
  );
  await expectEverywhere({ alwaysAllow: ["read", "write"], folders: foldersNamed("Trips", "Work") });
});

test.each([undefined, '{"b":7}', "[]"])("a record that was damaged to %s is restored, not deleted", async (damaged) => {
  await runOnDevice("desk", changePreferences({ color: "red", approvalRules: { send: "block" } }));
  const { "orvanebot.bots.v1": _, ...others } = devices.get("desk") ?? {};
  devices.set("desk", { ...others, ...(damaged && { "orvanebot.bots.v1": damaged }) });
  await runOnDevice("desk", changePreferences({ pinned: true }));
  await expectEverywhere({ color: "red", approvalRules: { send: "block" }, pinned: true });
});

test("group chats of a newer app version, and their new fields, survive a change on this device", async () => {
  const room = createRoom({ name: "Lab", memberIds: [] });
  const newer = { id: "newer", conversations: [1] };
  const stored = Object.entries({ [room.id]: { ...room, mood: "calm" }, newer });
  const rooms = Object.fromEntries(stored.map(([id, value]) => [id, { value, updatedAt: 5 }]));
  cloud.documents.set("ann", { value: { rooms, deleted: {} }, version: 1 });
  const renameGroupChat = (sync: ClientStateSync) => {
    expect(listRooms()).toHaveLength(1);
    changeRoom(room.id, { name: "Studio" });
    sync.markSyncedStoreChanged(groupChatsStore);
  };
  await runOnDevice("desk", renameGroupChat, groupChatsStore);
  const changed = { value: { name: "Studio", mood: "calm" } };
  const expected = { value: { rooms: { [room.id]: changed, newer: { value: newer } }, deleted: {} } };
  expect(cloud.documents.get("ann")).toMatchObject(expected);
});

test("a reload does not change a group chat, because a changed one comes back after another device has deleted it", () => {
  const room = createRoom({ name: "Lab", memberIds: [] });
  const thread = activeRoomThread(room);
  addRoom({ ...room, threads: [{ ...thread, userMessages: [newNote(thread, { text: "Ada could not answer" })] }] });
  const [stored] = JSON.parse(localStorage.getItem(ROOMS_KEY) ?? "");
  expect(readSyncedRooms()?.[room.id]).toEqual(stored);
});

test("entries from a newer app version are preserved", async () => {
  const mood = { value: "calm", updatedAt: 5 };
  cloud.documents.set("ann", { value: { bots: { "b/mood": mood }, deleted: {} }, version: 1 });
  await runOnDevice("desk", changePreferences({ color: "red" }));
  await runOnDevice("phone", changePreferences({ color: "blue" }));
  expect(cloud.documents.get("ann")?.value).toMatchObject({ bots: { "b/mood": mood, "b/color": { value: "blue" } } });
});

test.each([
  { status: 403, laterMs: DAY, saved: false },
  { status: 401, laterMs: 4 * 60 * SECOND, saved: true },
  { status: 503, laterMs: 20 * SECOND, saved: false },
  { status: 503, laterMs: 40 * SECOND, saved: true },
])("after a $status, a change is saved within $laterMs ms: $saved", async ({ status, laterMs, saved }) => {
  await runOnDevice("desk", async (sync) => {
    cloud.refusal = status;
    changePreferences({ color: "red" })(sync);
    await vi.advanceTimersByTimeAsync(2 * SECOND);
    cloud.refusal = undefined;
    await vi.advanceTimersByTimeAsync(laterMs);
    expect(JSON.stringify(cloud.documents.get("ann")).includes("red")).toBe(saved);
  });
});
