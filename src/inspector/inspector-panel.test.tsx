// @vitest-environment happy-dom
import { act } from "react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { createAppStore } from "@/store/app-store";
import { fakeBot, fakeSteps } from "@/store/fake-records";
import { AppStoreContext } from "@/store/hooks";
import { button, click, renderPage } from "@/ui/test-page";
import { EventLog } from "./event-log";
import { type InspectorEntry, inspectorRows, type LoggedEvent, summarizeRuntimeEvent } from "./inspector-log";
import { InspectorPanel } from "./inspector-panel";

/** The page's event stream. */
class FakeStream {
  static opened: FakeStream | undefined;
  onmessage: ((message: { data: string; lastEventId: string }) => void) | null = null;
  constructor() {
    FakeStream.opened = this;
  }
  close() {}
}

/** The stored log, which the tests change. */
let stored: InspectorEntry[];
let holds: Promise<void> | undefined;
let loads: number;

beforeEach(() => {
  vi.useFakeTimers();
  stored = [];
  holds = undefined;
  loads = 0;
  vi.stubGlobal("EventSource", FakeStream);
  vi.stubGlobal("fetch", async () => {
    loads += 1;
    const entries = [...stored];
    await holds;
    return Response.json({ entries, total: { runtime: entries.length, native: 0 } });
  });
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

const eventOf = (eventId: string, fields: Partial<LoggedEvent> = {}): LoggedEvent => {
  return { type: "turn.started", threadId: "t1", createdAt: "2026-01-01T10:00:00Z", eventId, ...fields };
};
const entryOf = (data: LoggedEvent): InspectorEntry => ({ kind: "runtime", at: 1, data });
const emit = (event: LoggedEvent) =>
  FakeStream.opened?.onmessage?.({ data: JSON.stringify({ kind: "runtime", event }), lastEventId: "1" });
const advanceTime = (ms = 0) => vi.advanceTimersByTimeAsync(ms);

test("a summary has at most 120 characters", () => {
  const summaryOf = (message: string) =>
    summarizeRuntimeEvent(eventOf("a", { type: "runtime.error", message })).summary;
  expect(summaryOf("x".repeat(120))).toBe("x".repeat(120));
  expect(summaryOf("x".repeat(121))).toBe(`${"x".repeat(119)}…`);
});

test("pieces of one stream share a line, and another stream or event starts a new one", () => {
  const deltaEntry = (eventId: string, streamKind: string, delta: string) =>
    entryOf(eventOf(eventId, { type: "content.delta", streamKind, delta }));
  const words = Array.from({ length: 40 }, (_, index) => deltaEntry(`a${index}`, "assistant_text", `word\n ${index} `));
  const lines = inspectorRows([...words, deltaEntry("b", "reasoning_text", "Why"), entryOf(eventOf("c")), ...words]);
  expect(lines.map(({ key, count }) => [key, count])).toEqual([
    ["a0", 40],
    ["b", 1],
    ["c", 1],
    ["a0", 40],
  ]);
  expect(lines[0]?.summary).toMatch(/^assistant_text: word 0 word 1 .{90,110}…$/);
  expect(lines[1]?.summary).toBe("reasoning_text: Why");
});

test("an event that comes both live and with a load is listed once, and none is lost during a load", async () => {
  const log = new EventLog("t1");
  const stop = log.keepCurrent();
  const loggedEventIds = () => log.get().log?.entries.map(({ data }) => (data as LoggedEvent).eventId);
  await advanceTime();
  emit(eventOf("a"));
  emit(eventOf("a"));
  emit(eventOf("other", { threadId: "t2" }));
  expect(loggedEventIds()).toEqual(["a"]);

  stored = [entryOf(eventOf("a")), entryOf(eventOf("b"))];
  let respond = () => {};
  holds = new Promise((resolve) => (respond = resolve));
  void log.reload();
  emit(eventOf("b"));
  emit(eventOf("c"));
  respond();
  await advanceTime();
  expect(loggedEventIds()).toEqual(["a", "b", "c"]);

  const before = loads;
  for (const id of ["x", "y", "z"]) emit(eventOf(id, { type: "turn.completed", ok: true }));
  await advanceTime(399);
  expect(loads).toBe(before);
  await advanceTime(1);
  expect(loads).toBe(before + 1);
  stop();
});

test("the copied run log has no secret", async () => {
  const copied: string[] = [];
  vi.stubGlobal("navigator", { onLine: true, clipboard: { writeText: async (text: string) => copied.push(text) } });
  const key = "k3y".repeat(9);
  const messages = fakeSteps([
    { name: "bash", ok: true, summary: `curl -H "Authorization: Bearer ${key}" http://ann:${key}@localhost` },
    { name: `error: The token=${key} was refused` },
  ]);
  const thread = messages.map((message, index) => ({ ...message, parentId: index > 0 ? `s${index - 1}` : null }));
  const bot = fakeBot("b1", { messages: thread, activeLeafId: "s1" });
  const page = await renderPage(
    <AppStoreContext value={createAppStore()}>
      <InspectorPanel bot={bot} />
    </AppStoreContext>,
  );
  await click(button("Copy redacted run log"));
  await act(() => advanceTime());
  expect(copied[0]).toContain("complete · bash");
  expect(copied[0]).toContain("failed · The token=«redacted 27 chars» was refused");
  expect(copied[0] + document.body.innerHTML).not.toContain(key);
  expect(document.body.textContent).toContain("Copied. Review the log");
  await page.unmount();
});
