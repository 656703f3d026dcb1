// @vitest-environment happy-dom
import { act } from "react";
import { afterEach, beforeAll, expect, onTestFinished, test, vi } from "vitest";
import { setAppMode } from "@/lib/app-mode/app-mode";
import { botDraftId } from "@/lib/drafts/draft";
import { readDraft } from "@/lib/drafts/drafts";
import { loadLaterMessages } from "@/lib/language/translate";
import { shownNotices } from "@/lib/notices/notices";
import { showThreadNotification } from "@/lib/notifications/thread-notifications";
import { createAppStore } from "@/store/app-store";
import { fakeBot, fakeTask, installFakeBackend, shownError } from "@/store/fake-backend";
import { AppStoreContext } from "@/store/hooks";
import { button, click, fill, focused, press, renderPage } from "@/ui/test-page";
import { ComputerAskGate } from "./computer-ask/computer-ask-gate";
import { QuickAskPanel } from "./quick-ask/quick-ask-panel";
import { ScreenErrorBoundary } from "./screen-error-boundary";
import { SignInScreen } from "./sign-in/sign-in-screen";
import { useCoveredChat } from "./use-covered-chat";
import { actionForKey } from "./use-frame-keys";
import { useSeenNotifications } from "./use-seen-notifications";

beforeAll(() => Promise.all([import("./computer-ask/computer-ask-dialog"), loadLaterMessages()])); // they load on demand

const ASK = { botId: "", botName: "Ada", capability: "shell", wasWindowActive: true };

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test("a computer request does not take the keyboard from Code, which would cover it", async () => {
  const code = { hide: vi.fn(async () => {}) };
  vi.stubGlobal("vyr", { code });
  setAppMode("code");
  onTestFinished(() => setAppMode("orvane"));
  const store = createAppStore();
  const ask = { ...ASK, id: "one", targets: [], commands: ["ls"] };
  store.dispatch({ type: "computerAsk", ask });
  await renderPage(
    <AppStoreContext value={store}>
      <ComputerAskGate />
    </AppStoreContext>,
  );
  expect(document.querySelector("[role=alertdialog]")).toBeNull();
  const [notice] = shownNotices.get().notices;
  expect(notice?.text).toBe("Ada is waiting on you.");
  await act(async () => notice?.action?.run());
  expect(focused()).toBe("Allow");
  expect(shownNotices.get().notices).toEqual([]);
  await act(async () => store.dispatch({ type: "computerAskDone", id: "one" }));
});

function WideFrame() {
  useCoveredChat(undefined);
  return null;
}

test("a thread stays unread while the user switches from Design to Code, which both cover it", async () => {
  vi.stubGlobal("vyr", { code: { hide: vi.fn(async () => {}) }, design: {} });
  onTestFinished(() => setAppMode("orvane"));
  installFakeBackend();
  const store = createAppStore();
  const unread = fakeBot("ada", { unread: true, tasks: [fakeTask("ada-t1", { unread: true })] });
  store.dispatch({ type: "hydrate", bots: [unread], groups: [], sections: [], computerControl: {} });
  setAppMode("design");
  await renderPage(
    <AppStoreContext value={store}>
      <WideFrame />
    </AppStoreContext>,
  );
  const isUnread = () => store.state().bots[0]?.unread;
  await act(async () => setAppMode("code"));
  expect(isUnread()).toBe(true);
  await act(async () => setAppMode("orvane"));
  await vi.waitFor(() => expect(isUnread()).toBe(false));
});

test("after a sign-out, the app icon no longer shows the number of unread conversations", async () => {
  const setUnreadCount = vi.fn();
  vi.stubGlobal("vyr", { setUnreadCount });
  vi.stubGlobal("fetch", async () => Response.json({}, { status: 401 }));
  await renderPage(<SignInScreen />);
  expect(setUnreadCount).toHaveBeenLastCalledWith(0);
});

test("shows computer requests one at a time and in full, and ignores clicks and typing right after opening", async () => {
  vi.useFakeTimers();
  const passTime = (milliseconds: number) => act(() => vi.advanceTimersByTimeAsync(milliseconds));
  const { take, requests } = installFakeBackend();
  const store = createAppStore();
  const command = `rm -rf ${"build/".repeat(100)}`;
  const disguised = `sh -c ": ${"\u2800".repeat(999)}; \u202emr"`;
  const ask = { ...ASK, commands: [disguised] };
  store.dispatch({ type: "computerAsk", ask: { ...ask, id: "one", targets: [command] } });
  store.dispatch({ type: "computerAsk", ask: { ...ask, id: "two", targets: [] } });
  await renderPage(
    <AppStoreContext value={store}>
      <ComputerAskGate />
    </AppStoreContext>,
  );
  expect(document.body.textContent).toContain(command);
  expect(document.body.textContent).toContain('run "sh -c ": ⋮ ; \\u202emr""');
  expect(focused()).toBe("Allow");
  const backdrop = document.querySelector("[role=alertdialog]")?.parentElement;
  await act(async () => backdrop?.dispatchEvent(new MouseEvent("mousedown", { cancelable: true })));
  expect(requests).toEqual([]);
  // Simulate a user who continues typing when the dialog opens, and ends with a space.
  for (let letter = 0; letter < 6; letter++) {
    await press("a");
    await passTime(100);
  }
  await act(async () => button("Allow").click());
  expect(requests).toEqual([]);

  await press("Escape");
  const first = await take("POST /api/local-computer/asks/one");
  expect(first.body).toEqual({ decision: "deny" });
  await act(async () => first.respond({ error: "That request is no longer waiting" }, 409));
  await act(() => vi.waitFor(() => expect(store.state().computerAsks).toHaveLength(1)));
  expect(shownError()).toBe("That request is no longer waiting");
  await click(button("Allow")); // as in a double-click that was meant for the first request
  expect(requests).toEqual([]);
  await passTime(500);
  await click(button("Allow"));
  const second = await take("POST /api/local-computer/asks/two");
  expect(second.body).toEqual({ decision: "allow" });
  await act(async () => second.respond({ ok: true }));
  await act(() => vi.waitFor(() => expect(store.state().computerAsks).toEqual([])));

  // The backend repeats a request whose decision did not reach the bot.
  await act(async () => store.dispatch({ type: "computerAsk", ask: { ...ask, id: "two", targets: [] } }));
  await passTime(500);
  await click(button("Allow"));
  await take("POST /api/local-computer/asks/two");
});

test("a computer request that arrives while the user is typing does not cut off the sentence", async () => {
  vi.useFakeTimers();
  const passTime = (milliseconds: number) => act(() => vi.advanceTimersByTimeAsync(milliseconds));
  const store = createAppStore();
  await renderPage(
    <AppStoreContext value={store}>
      <textarea defaultValue="Then tell " />
      <ComputerAskGate />
    </AppStoreContext>,
  );
  const field = document.querySelector("textarea");
  field?.focus();
  const ask = { ...ASK, id: "one", targets: [], commands: ["ls"] };
  await act(async () => store.dispatch({ type: "computerAsk", ask }));
  for (const letter of "Milo") {
    expect(document.activeElement).toBe(field);
    await press(letter);
    await passTime(600);
  }
  await passTime(1500);
  expect(focused()).toBe("Allow");

  // If the user is typing in another program, the dialog opens at once: the composer would get the next keys.
  await act(async () => store.dispatch({ type: "computerAskDone", id: "one" }));
  expect(document.activeElement).toBe(field);
  await act(async () => store.dispatch({ type: "computerAsk", ask: { ...ask, id: "two", wasWindowActive: false } }));
  expect(focused()).toBe("Allow");
});

test("a quick question closes the settings over its chat, and is listed there if it can't be sent", async () => {
  const { take } = installFakeBackend();
  const store = createAppStore();
  store.dispatch({ type: "toggleAppSettings", open: true });
  store.dispatch({ type: "hydrate", bots: [fakeBot("ada")], groups: [], sections: [], computerControl: {} });
  await renderPage(
    <AppStoreContext value={store}>
      <QuickAskPanel shortcut="" onClose={() => {}} />
    </AppStoreContext>,
  );
  await fill("@ada How are you?");
  await press("Enter");
  expect(store.state()).toMatchObject({ appSettingsOpen: false, selectedId: "ada" });
  (await take("POST /api/bots/ada/messages")).respond({ error: "Offline" }, 502);
  const unsent = { text: "How are you?", awaitedBy: undefined };
  await act(() => vi.waitFor(() => expect(readDraft(botDraftId("ada", "ada-t1")).outbox).toMatchObject([unsent])));
});

function SeenNotifications() {
  useSeenNotifications();
  return null;
}

test("opening a cloud room closes the notifications about its messages", async () => {
  const close = vi.fn();
  class FakeNotification {
    static permission = "granted";
    close = close;
  }
  vi.stubGlobal("Notification", FakeNotification);
  vi.spyOn(document, "hasFocus").mockReturnValue(true);
  const store = createAppStore();
  await renderPage(
    <AppStoreContext value={store}>
      <SeenNotifications />
    </AppStoreContext>,
  );
  showThreadNotification({ tag: "lab:1", threadId: "lab", title: "#lab", body: "", onClick: () => {} });
  expect(close).not.toHaveBeenCalled();
  const target = { projectId: "ada", roomId: "lab", thread: null };
  await act(async () => store.dispatch({ type: "openCloudRoom", target }));
  expect(close).toHaveBeenCalledOnce();
});

function Broken(): never {
  throw new TypeError("no such bot");
}

test("a render error shows its message and lets the user copy the details", async () => {
  const copied = vi.fn(async (_text: string) => {});
  vi.stubGlobal("navigator", { ...navigator, clipboard: { writeText: copied } });
  vi.spyOn(console, "error").mockReturnValue();
  await renderPage(
    <ScreenErrorBoundary>
      <Broken />
    </ScreenErrorBoundary>,
  );
  expect(document.body.textContent).toContain("TypeError: no such bot");
  await click(button("Copy details"));
  expect(copied.mock.calls[0]?.[0]).toMatch(
    /^Orvane Zoravar \d\S+\nTypeError: no such bot\n[\s\S]+\nComponent stack:\n/,
  );
});

test.each([
  [{ code: "KeyN", key: "т" }, true], // Russian layout
  [{ code: "KeyL", key: "n" }, true], // Dvorak layout
  [{ code: "KeyN", key: "b" }, false],
])("Ctrl with %o opens the new-bot dialog: %s", (key, isAsked) => {
  const action = actionForKey(new KeyboardEvent("keydown", { ...key, ctrlKey: true }), createAppStore().state());
  expect(action?.type === "toggleNewBot").toBe(isAsked);
});

test.each([
  [{ code: "Digit2", key: "é", ctrlKey: true }, "c"],
  [{ code: "Digit4", key: "4", ctrlKey: true }, undefined],
  [{ code: "BracketRight", key: "}", metaKey: true, shiftKey: true }, "a"],
  [{ code: "BracketLeft", key: "Ü", ctrlKey: true, shiftKey: true }, "a"],
  [{ code: "BracketLeft", key: "[", ctrlKey: true }, undefined],
  [{ code: "Digit1", key: "1", ctrlKey: true, altKey: true }, undefined],
])("with the last bot selected, %o selects %s", (key, id) => {
  const store = createAppStore();
  const bots = [fakeBot("a"), fakeBot("hidden", { hidden: true }), fakeBot("c")];
  store.dispatch({ type: "hydrate", bots, groups: [], sections: [], computerControl: {}, resumeId: "c" });
  const action = actionForKey(new KeyboardEvent("keydown", key), store.state());
  expect(action).toEqual(id && { type: "select", id });
});

test("digit shortcuts follow the sidebar's order", () => {
  localStorage.setItem("opennibbbot.sidebarSectionOrder.v1", '["builtin:pinned","section:Shop","builtin:bots"]');
  onTestFinished(() => localStorage.clear());
  const bots = [fakeBot("loose"), fakeBot("seller", { section: "Shop" }), fakeBot("pinned", { pinned: true })];
  const state = { ...createAppStore().state(), bots };
  const actions = [1, 2, 3].map((digit) =>
    actionForKey(new KeyboardEvent("keydown", { code: `Digit${digit}`, ctrlKey: true }), state),
  );
  expect(actions).toEqual(["pinned", "seller", "loose"].map((id) => ({ type: "select", id })));
});
