// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { signOut } from "@/lib/session/identity";
import { pinnedFirst, pinnedThreads, togglePinnedThread } from "./pinned-threads";
import { pushState, pushTarget, registerPush } from "./push";
import { checkStoreUpdate, installStoreUpdate, startStoreUpdateWatch, storeUpdate } from "./store-update";
import { isNewerVersion } from "./store-versions";
import { previewText, recordThreadPreview, threadPreviews } from "./thread-previews";

beforeEach(() => localStorage.clear());
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test("pinned threads come first, and damaged storage pins none", () => {
  localStorage.setItem("orvane-pinned-threads", '["c",3]');
  const threads = ["a", "b", "c"].map((threadId) => ({ threadId }));
  togglePinnedThread("b");
  const orderedThreadIds = () => pinnedFirst(threads, pinnedThreads.read()).map(({ threadId }) => threadId);
  expect(orderedThreadIds()).toEqual(["b", "c", "a"]);
  localStorage.setItem("orvane-pinned-threads", '{"a":1}');
  expect(orderedThreadIds()).toEqual(["a", "b", "c"]);
});

test("previews are one line of text, and only later messages replace them", () => {
  expect(previewText("See ![](a.png)  **and**\n[this](b) ```\ncode\n```")).toBe("See 🖼 Image and this");
  expect(previewText("![Plan](a%20(1).png) of [b](b (2).md)")).toBe("🖼 Plan of b");
  expect(previewText("x".repeat(200))).toBe(`${"x".repeat(139)}…`);
  const before = process.cpuUsage();
  expect(previewText("[".repeat(200_000))).toBe(`${"[".repeat(139)}…`);
  expect(process.cpuUsage(before).user / 1000).toBeLessThan(2000);
  const recordPreview = (threadId: string, text: string, at: number) =>
    recordThreadPreview(threadId, { text, role: "bot", at });
  recordPreview("t", "new", 200);
  recordPreview("t", "old", 100);
  recordPreview("t", "```code```", 300);
  expect(threadPreviews.read().t?.text).toBe("new");
  for (let index = 0; index < 300; index += 1) recordPreview(`t${index}`, "more", 1000 + index);
  expect(Object.keys(threadPreviews.read())).toHaveLength(300);
  expect(threadPreviews.read().t).toBeUndefined();
});

test.each([
  [
    { projectId: "b", sessionId: " t " },
    { botId: "b", threadId: "t" },
  ],
  [
    { kind: "room_message", projectId: "b", roomId: "r", thread: "12" },
    { room: { projectId: "b", roomId: "r", thread: 12 } },
  ],
  [
    { kind: "room_message", projectId: "b", roomId: "r", thread: "0" },
    { room: { projectId: "b", roomId: "r", thread: null } },
  ],
  [{ kind: "room_message", projectId: "b", sessionId: "t" }, undefined],
  [{ projectId: "b" }, undefined],
  ["text", undefined],
])("the notification data %j leads to %j", (data, target) => {
  expect(pushTarget(data)).toEqual(target);
});

test.each([
  ["1.2.10", "1.2.9", true],
  ["1.2", "1.2.0", false],
  ["1.10", "2", false],
  ["", "1", false],
])("version %j is newer than %j: %j", (version, than, isNewer) => {
  expect(isNewerVersion(version, than)).toBe(isNewer);
});

/** Simulates the phone app on a platform. `versions` is what its app store reports. */
function installApp(platform: "android" | "ios", versions: object) {
  const listeners: ((state: { isActive: boolean }) => void)[] = [];
  const AppUpdate = {
    getAppUpdateInfo: vi.fn(async () => versions),
    performImmediateUpdate: vi.fn(async () => ({ code: 1 })),
    openAppStore: vi.fn(async () => {}),
  };
  const App = {
    addListener: async (_: string, listener: (typeof listeners)[0]) => {
      listeners.push(listener);
      return { remove: async () => {} };
    },
  };
  vi.stubGlobal("Capacitor", {
    isNativePlatform: () => true,
    getPlatform: () => platform,
    Plugins: { AppUpdate, App },
  });
  const returnToApp = () => {
    for (const listener of listeners) listener({ isActive: true });
  };
  return { ...AppUpdate, returnToApp };
}

test("a phone registers again after a sign-out or a failure, with one set of listeners", async () => {
  const tokens = [[], ["token"], ["token"]];
  const listeners: Record<string, ((event: { value: string }) => void)[]> = {};
  const PushNotifications = {
    checkPermissions: async () => ({ receive: "granted" }),
    addListener: async (name: string, listener: (event: { value: string }) => void) => {
      listeners[name] = [...(listeners[name] ?? []), listener];
    },
    register: async () => {
      for (const value of tokens.shift() ?? [])
        for (const listener of listeners.registration ?? []) listener({ value });
    },
    unregister: vi.fn(async () => {}),
    removeAllListeners: async () => {},
  };
  vi.stubGlobal("Capacitor", {
    isNativePlatform: () => true,
    getPlatform: () => "ios",
    Plugins: { PushNotifications },
  });
  const saves = [503, 200];
  vi.stubGlobal("fetch", async (path: string) => {
    if (path !== "/api/push/status") return new Response(null, { status: saves.shift() ?? 500 });
    // The tap that has started the app must not wait for the platform.
    expect(listeners.pushNotificationActionPerformed).toHaveLength(1);
    return Response.json({ enabled: true });
  });
  await registerPush();
  await signOut(true); // before the phone has received its token
  await registerPush();
  await vi.waitFor(() => expect(pushState.get().status).toBe("unavailable"));
  await registerPush();
  await vi.waitFor(() => expect(pushState.get().status).toBe("on"));
  expect(saves).toEqual([]);
  expect(listeners.registration).toHaveLength(1);

  await signOut(true);
  expect(PushNotifications.unregister).toHaveBeenCalledOnce();
});

test("Android asks its store once at a time and again after six hours, and a cancelled update opens no store", async () => {
  vi.useFakeTimers();
  const versions = { availableVersionName: "2", updateAvailability: 2, immediateUpdateAllowed: true };
  const app = installApp("android", versions);
  startStoreUpdateWatch();
  await Promise.all([checkStoreUpdate(), checkStoreUpdate()]);
  expect(app.getAppUpdateInfo).toHaveBeenCalledOnce();
  await installStoreUpdate();
  expect(storeUpdate.get()).toMatchObject({ status: "available", available: "2" });
  expect(app.openAppStore).not.toHaveBeenCalled();
  for (const hours of [5.9, 0.2]) {
    await vi.advanceTimersByTimeAsync(hours * 3_600_000);
    app.returnToApp();
  }
  expect(app.getAppUpdateInfo).toHaveBeenCalledTimes(2);
});

test("a test version of the iOS app is not in the store", async () => {
  installApp("ios", { currentVersionName: "1.0", availableVersionName: "" });
  await checkStoreUpdate();
  expect(storeUpdate.get().status).toBe("unavailable");
});
