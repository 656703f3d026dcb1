import type { AgentEvent } from "@shared/runtime/events";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { configureZendrel } from "../configuration";
import type { RuntimeClient } from "../runtime/runtime-client";
import { defaultHubTimers } from "./hub-timers";
import { reconnectRuntimeEvents, type SubscribeOptions, subscribeRuntimeEvents } from "./subscribe";

beforeEach(() => {
  vi.useFakeTimers({ now: 0 });
  for (const level of ["error", "warn", "info"] as const) vi.spyOn(console, level).mockImplementation(() => {});
});

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/** The server side of a fake event stream. */
interface Connection {
  send(...items: unknown[]): Promise<void>;
  end(): Promise<void>;
}

type Outcome = "open" | "hang" | Error;

/** A fake runtime that opens a stream, rejects or hangs for each connection attempt, as the test chooses. */
function startFakeRuntime(outcomeOf: (attempt: number) => Outcome = () => "open") {
  const connections: Connection[] = [];
  const attempts: number[] = [];
  const client = {
    async events() {
      attempts.push(Date.now());
      const wanted = outcomeOf(attempts.length);
      if (wanted instanceof Error) throw wanted;
      if (wanted === "hang") return new Promise(() => {});
      const stream = new TransformStream<unknown, unknown>(undefined, { highWaterMark: 100 });
      const writer = stream.writable.getWriter();
      connections.push({
        async send(...items) {
          for (const item of items) void writer.write(item);
          await vi.advanceTimersByTimeAsync(0);
        },
        async end() {
          void writer.close();
          await vi.advanceTimersByTimeAsync(0);
        },
      });
      return { stream: stream.readable };
    },
    log: async () => ({}),
  } as unknown as RuntimeClient;
  const subscribe = async (options: Omit<SubscribeOptions, "client"> = {}) => {
    const events: AgentEvent[] = [];
    const gaps: number[] = [];
    const parked: unknown[] = [];
    const subscription = subscribeRuntimeEvents({
      client,
      onEvent: (event) => void events.push(event),
      onGapRehydrate: (gap) => void gaps.push(gap),
      onParked: (notice) => void parked.push(notice),
      ...options,
    });
    await vi.advanceTimersByTimeAsync(0);
    return { events, gaps, parked, close: subscription.close };
  };
  return { client, connections, attempts, subscribe };
}

function statusEvent(sessionID: string, type: "busy" | "idle"): AgentEvent {
  return { type: "session.status", properties: { sessionID, status: { type } } };
}

const idle: AgentEvent = { type: "session.idle", properties: { sessionID: "a" } };

test("subscribers of a runtime share one connection, which closes when the last one leaves", async () => {
  const { connections, attempts, subscribe } = startFakeRuntime();
  const first = await subscribe();
  const second = await subscribe();
  first.close();
  first.close();
  await connections[0]?.send({ payload: idle });
  await vi.advanceTimersByTimeAsync(16);
  expect([first.events, second.events, attempts.length]).toEqual([[], [idle], 1]);
  second.close();
  const third = await subscribe({ signal: AbortSignal.abort() });
  await vi.advanceTimersByTimeAsync(60_000);
  expect(attempts).toHaveLength(2);
  await subscribe();
  expect([third.events, attempts.length]).toEqual([[], 3]);
});

test("a burst arrives as one batch, with only the latest status of each session", async () => {
  const { connections, subscribe } = startFakeRuntime();
  const { events } = await subscribe();
  await connections[0]?.send(idle);
  expect(events).toEqual([idle]);
  await connections[0]?.send(statusEvent("a", "busy"), idle, statusEvent("b", "busy"), statusEvent("a", "idle"), {
    note: "no event",
  });
  await vi.advanceTimersByTimeAsync(15);
  expect(events).toHaveLength(1);
  await vi.advanceTimersByTimeAsync(1);
  expect(events.slice(1)).toEqual([idle, statusEvent("b", "busy"), statusEvent("a", "idle")]);
});

test("a subscriber that throws or unsubscribes during a batch does not affect the others", async () => {
  const { connections, subscribe } = startFakeRuntime();
  const seen: AgentEvent[] = [];
  const leaving = await subscribe({
    onEvent(event) {
      seen.push(event);
      leaving.close();
      throw new Error("broken screen");
    },
  });
  const other = await subscribe();
  await connections[0]?.send(idle, idle);
  await vi.advanceTimersByTimeAsync(16);
  expect([seen.length, other.events.length]).toEqual([1, 2]);
});

test("a stream that ends reconnects quickly and reports no gap", async () => {
  const { connections, attempts, subscribe } = startFakeRuntime();
  const { gaps } = await subscribe();
  await connections[0]?.send(idle);
  await connections[0]?.end();
  await vi.advanceTimersByTimeAsync(250);
  expect([attempts, gaps]).toEqual([[0, 250], []]);
});

test("a silent stream is closed after a minute, and subscribers are notified of the gap", async () => {
  const { connections, attempts, subscribe } = startFakeRuntime();
  const { gaps } = await subscribe();
  await vi.advanceTimersByTimeAsync(30_000);
  await connections[0]?.send({ heartbeat: true });
  await vi.advanceTimersByTimeAsync(59_999);
  expect(attempts).toHaveLength(1);
  await vi.advanceTimersByTimeAsync(1 + 250);
  expect([attempts, gaps]).toEqual([[0, 90_250], [90_000]]);
});

test("a connection attempt times out after 20 seconds and is retried indefinitely", async () => {
  const { attempts, subscribe } = startFakeRuntime(() => "hang");
  const { parked, gaps } = await subscribe();
  await vi.advanceTimersByTimeAsync(10 * 60_000);
  expect(attempts.slice(0, 4)).toEqual([0, 21_000, 43_000, 67_000]);
  expect([parked, gaps.slice(0, 2)]).toEqual([[], [20_000, 41_000]]);
});

test("eight consecutive rejections park the stream; a new subscription starts again", async () => {
  const rejection = new Error("HTTP 503");
  const { attempts, subscribe } = startFakeRuntime(() => rejection);
  const { parked, close } = await subscribe();
  await vi.advanceTimersByTimeAsync(10 * 60_000);
  expect(attempts).toEqual([0, 1, 3, 7, 15, 31, 61, 91].map((seconds) => seconds * 1000));
  expect(parked).toEqual([{ consecutiveFailures: 8, lastError: rejection }]);
  close();
  await subscribe();
  expect(attempts).toHaveLength(9);
});

test("reconnectRuntimeEvents skips the backoff delay", async () => {
  const { attempts, subscribe, client } = startFakeRuntime((attempt) => (attempt < 6 ? new Error("HTTP 503") : "open"));
  await subscribe();
  await vi.advanceTimersByTimeAsync(20_000);
  reconnectRuntimeEvents(client);
  reconnectRuntimeEvents(client);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(attempts.slice(4)).toEqual([15_000, 20_000]);
});

test("a 401 refreshes the token before the next attempt and counts as a hard failure", async () => {
  const getToken = vi.fn(async () => "new");
  configureZendrel({ getToken });
  const rejection = new Error("refused: 401", { cause: { status: 401 } });
  const { subscribe } = startFakeRuntime(() => rejection);
  const { parked } = await subscribe({ maxConsecutiveHardFailures: 2 });
  expect(getToken).toHaveBeenCalledTimes(1);
  await vi.advanceTimersByTimeAsync(1000);
  expect(parked).toHaveLength(1);
});

test("a hidden page, whose timers are throttled to one per second, keeps up with the stream", async () => {
  const { connections, subscribe } = startFakeRuntime();
  const { start } = defaultHubTimers;
  const timers = { ...defaultHubTimers, start: (call: () => void, ms: number) => start(call, Math.max(ms, 1000)) };
  const { events } = await subscribe({ timers });
  for (let second = 0; second < 10; second++) {
    await connections[0]?.send(...Array.from({ length: 50 }, () => idle));
    await vi.advanceTimersByTimeAsync(1000);
  }
  await vi.advanceTimersByTimeAsync(3000);
  expect(events).toHaveLength(500);
});

test("a flood of events yields to the event loop between any two batches", async () => {
  vi.useRealTimers();
  async function* flood() {
    for (let index = 0; index < 60_000; index++) yield idle;
    await new Promise(() => {});
  }
  let turns = 0;
  const ticking = setInterval(() => turns++, 0);
  const turnsAtBatch = new Set<number>();
  let received = 0;
  let batches = 0;
  let isInBatch = false;
  const client = { events: async () => ({ stream: flood() }) } as unknown as RuntimeClient;
  await new Promise<void>((resolve) => {
    const subscription = subscribeRuntimeEvents({
      client,
      onEvent() {
        received += 1;
        if (received === 60_000) {
          subscription.close();
          resolve();
        }
        if (isInBatch) return;
        isInBatch = true;
        queueMicrotask(() => {
          isInBatch = false;
        });
        batches += 1;
        turnsAtBatch.add(turns);
      },
    });
  });
  clearInterval(ticking);
  expect(batches).toBeGreaterThan(1);
  expect(turnsAtBatch.size).toBe(batches);
});
