// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import type { ChatMessage } from "@/lib/records/message";
import type { FrameEvent } from "@/lib/records/stream-frame";

const { LocalEventSource } = await loadModules();

async function loadModules() {
  vi.resetModules();
  const events = await import("./page-events");
  const source = await import("./local-event-source");
  return { ...events, ...source };
}

/** Loads fresh module state for one test. `read(path)` subscribes and collects the received frames. */
async function openPage() {
  const page = await loadModules();
  const readFrames = async (path: string) => {
    const received: { kind: string; cursor: string; resumed?: boolean }[] = [];
    const source = new page.LocalEventSource(path);
    source.onmessage = ({ data, lastEventId }) => {
      const frame = JSON.parse(data);
      expect(frame.cursor).toBe(lastEventId);
      received.push(frame);
    };
    await Promise.resolve();
    return { source, received };
  };
  const emitFrames = (count: number) => {
    for (let nth = 0; nth < count; nth++) page.emitFrame({ kind: "bot.deleted", botId: String(nth) });
  };
  return { ...page, read: readFrames, emit: emitFrames };
}

beforeEach(() => {
  vi.useFakeTimers({ toFake: ["setInterval", "Date"] });
});

test.each([
  { since: "", resumed: false, replayed: 0 },
  { since: "?since=600", resumed: true, replayed: 0 },
  { since: "?since=100", resumed: true, replayed: 500 },
  { since: "?since=50", resumed: false, replayed: 0 },
  { since: "?after=598", resumed: true, replayed: 2 },
  { since: "?since=&after=598", resumed: false, replayed: 0 },
  { since: "?since=soon", resumed: false, replayed: 0 },
])("after 600 frames, '$since' resumes: $resumed", async ({ since, resumed, replayed }) => {
  const { emit, read } = await openPage();
  emit(600);
  const { received } = await read(`/api/events${since}`);
  expect(received[0]).toEqual({ kind: "hello", resumed, cursor: "600" });
  expect(received.slice(1, -1).map((frame) => Number(frame.cursor))).toEqual(
    Array.from({ length: replayed }, (_, nth) => 601 - replayed + nth),
  );
  expect(received.at(-1)).toMatchObject({ kind: "ping", cursor: "600" });
});

test("pings keep subscribers alive, advance the cursor and are not replayed", async () => {
  const { emit, read } = await openPage();
  const first = await read("/api/events");
  vi.advanceTimersByTime(40_000);
  emit(1);
  expect(first.received.map((frame) => frame.kind)).toEqual(["hello", "ping", "ping", "ping", "bot.deleted"]);
  expect((await read("/api/events?since=1")).received[0]?.resumed).toBe(false);
  expect((await read("/api/events?since=2")).received.map((frame) => frame.cursor)).toEqual(["3", "3", "3"]);
});

test("a subscriber that throws or closes does not affect the others", async () => {
  vi.spyOn(console, "error").mockReturnValue();
  const { emit, read } = await openPage();
  const failing = await read("/api/events");
  const closed = await read("/api/events");
  const good = await read("/api/events");
  failing.source.onmessage = () => {
    throw new Error("cannot render");
  };
  closed.source.close();
  emit(1);
  expect(closed.received).toHaveLength(2);
  expect(good.received.at(-1)?.kind).toBe("bot.deleted");
  expect(closed.source.readyState).toBe(LocalEventSource.CLOSED);
});

test("an event contains the parsed frame, and its JSON is created only when it is read", async () => {
  const { emitFrame, LocalEventSource } = await openPage();
  const source = new LocalEventSource("/api/events");
  await Promise.resolve();
  const events: FrameEvent[] = [];
  source.onmessage = (event) => events.push(event);
  const stringify = vi.spyOn(JSON, "stringify");
  const attachments = [{ kind: "image", path: "a.png", mime: undefined }] as const;
  const message: ChatMessage = { id: "m1", role: "bot", kind: "text", text: "", at: 1, turnId: undefined, attachments };
  emitFrame({ kind: "message", threadId: "t1", message });
  expect(stringify).not.toHaveBeenCalled();
  // Strictly equal: JSON has no undefined fields, and in the store such a field would replace a known value.
  for (const { data, frame } of events) expect({ ...frame, cursor: "1" }).toStrictEqual(JSON.parse(data));
  expect(events).toHaveLength(1);
});
