import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { closeThreadNotifications, showThreadNotification } from "./thread-notifications";

class FakeNotification {
  static permission = "granted";
  static shown: FakeNotification[] = [];
  onclose?: () => void;
  readonly title: string;
  closed = false;

  constructor(title: string) {
    this.title = title;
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
afterEach(() => vi.unstubAllGlobals());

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
