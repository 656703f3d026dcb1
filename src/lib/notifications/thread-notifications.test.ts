// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { saveQuietHours } from "./quiet-hours";
import { showSystemNotification } from "./system-notification";
import { closeThreadNotifications, showThreadNotification } from "./thread-notifications";

class FakeNotification {
  static permission = "granted";
  static shown: FakeNotification[] = [];
  onclose?: () => void;
  readonly title: string;
  readonly tag: string;
  /** Whether the system alerts the user. By default, it replaces a notification with the same tag silently. */
  readonly alerts: boolean;
  closed = false;

  constructor(title: string, { tag = "", renotify = false }: NotificationOptions & { renotify?: boolean }) {
    this.title = title;
    this.tag = tag;
    this.alerts = renotify || !FakeNotification.shown.some((other) => tag && other.tag === tag && !other.closed);
    FakeNotification.shown.push(this);
  }

  close() {
    this.closed = true;
    this.onclose?.();
  }
}

beforeEach(() => {
  FakeNotification.shown = [];
  vi.stubGlobal("Notification", FakeNotification);
});
afterEach(() => {
  vi.unstubAllGlobals();
  vi.useRealTimers();
  localStorage.clear();
});

test("closes a thread's notification even after the one it replaced has closed", () => {
  const showNotification = (title: string, tag: string, threadId: string) =>
    showThreadNotification({ tag, threadId, title, body: "", onClick: () => {} });
  showNotification("first", "ann", "t1");
  showNotification("second", "ann", "t1");
  showNotification("other", "bo", "t2");
  FakeNotification.shown[0]?.close();
  closeThreadNotifications("t1");
  expect(FakeNotification.shown.map(({ title, closed }) => [title, closed])).toEqual([
    ["first", true],
    ["second", true],
    ["other", false],
  ]);
});

test("a bot's next notification alerts the user although the earlier one is still in the system's list", () => {
  for (const title of ["Ada is done", "Ada needs your approval"]) {
    showThreadNotification({ tag: "ada", threadId: title, title, body: "", onClick: () => {} });
  }
  expect(FakeNotification.shown.map(({ alerts }) => alerts)).toEqual([true, true]);
});

test("quiet hours hold back every system notification", () => {
  saveQuietHours({ enabled: true, start: "22:00", end: "08:00" });
  for (const hour of [21, 23]) {
    vi.setSystemTime(new Date(2026, 5, 1, hour));
    showSystemNotification(`at ${hour}`, {});
  }
  expect(FakeNotification.shown.map(({ title }) => title)).toEqual(["at 21"]);
});
