import { statusOf } from "@shared/errors/status";
import type { AgentEvent } from "@shared/runtime/events";
import { abortable, pause } from "../abortable";
import { readToken } from "../configuration";
import { currentRuntimeClient, type RuntimeClient } from "../runtime/runtime-client";
import { eventBatches } from "./event-batches";
import { defaultHubTimers, type HubTimers, startWatchdog } from "./hub-timers";

export interface RuntimeSubscriber {
  readonly onEvent?: ((event: AgentEvent) => void) | undefined;
  /** Called when the stream has ended or could not be opened. The hub reconnects unless the subscription is closed. */
  readonly onDisconnect?: (() => void) | undefined;
  /** Called if events of the last `gapMs` milliseconds may have been missed. The subscriber should reload its state. */
  readonly onGapRehydrate?: ((gapMs: number) => void) | undefined;
  /** Called when the hub has stopped retrying. Close the subscription; a new one starts a new hub. */
  readonly onParked?: ((parked: ParkedStream) => void) | undefined;
}

interface ParkedStream {
  readonly consecutiveFailures: number;
  readonly lastError: unknown;
}

export interface HubOptions {
  readonly timers?: HubTimers | undefined;
  readonly connectTimeoutMs?: number | undefined;
  /** How long an open stream may be silent before the hub reconnects. */
  readonly heartbeatTimeoutMs?: number | undefined;
  /** The number of consecutive rejected connections after which the hub stops retrying. */
  readonly maxConsecutiveHardFailures?: number | undefined;
}

export interface RuntimeHub {
  readonly subscribers: Set<RuntimeSubscriber>;
  /** Skips the current backoff delay, if any. Call it when the runtime is known to be running. */
  retryNow(): void;
  teardown(): void;
}

const HUB_YIELD_INTERVAL_MS = 8;
const HUB_GAP_THRESHOLD_MS = 5000;
const HUB_HEALTHY_RECONNECT_MS = 250;
const HUB_BACKOFF_BASE_MS = 1000;
const HUB_BACKOFF_MAX_EXPONENT = 5;
const HUB_BACKOFF_MAX_MS = 30_000;

/** A connection that ends sooner than this without any data counts as a hard failure. */
const HUB_SHORT_ATTEMPT_MS = 2000;

/** The outcome of one connection attempt. */
interface Attempt {
  readonly hasReceived: boolean;
  readonly failure: unknown;
  readonly durationMs: number;
}

/**
 * The single reader of a runtime's event stream. It connects immediately and delivers events to all subscribers in
 * batches. It reconnects until it is torn down, or parked after too many rejected connections.
 */
export function runtimeEventHub(
  client: RuntimeClient,
  options: HubOptions,
  subscribers: Set<RuntimeSubscriber>,
): RuntimeHub {
  const {
    timers = defaultHubTimers,
    connectTimeoutMs = 20_000,
    heartbeatTimeoutMs = 60_000,
    maxConsecutiveHardFailures = 8,
  } = options;
  const lifetime = new AbortController();
  let lastActivityAt = timers.now();
  let retryCount = 0;
  let endPause = () => {};
  const batches = eventBatches(timers, (events) => {
    lastActivityAt = timers.now();
    const present = [...subscribers];
    for (const event of events) notifySubscribers(present, (subscriber) => subscriber.onEvent?.(event));
  });
  void stayConnected();
  return {
    subscribers,
    retryNow: () => endPause(),
    teardown() {
      lifetime.abort();
      batches.stop();
    },
  };

  async function stayConnected(): Promise<void> {
    let hardFailures = 0;
    while (!lifetime.signal.aborted) {
      const attempt = await connectOnce();
      batches.flush();
      if (lifetime.signal.aborted) return;
      hardFailures = isHardFailure(attempt) ? hardFailures + 1 : 0;
      if (hardFailures >= maxConsecutiveHardFailures) return stopReconnecting(hardFailures, attempt.failure);
      notifySubscribers([...subscribers], (subscriber) => subscriber.onDisconnect?.());
      const gap = timers.now() - lastActivityAt;
      if (gap > HUB_GAP_THRESHOLD_MS)
        notifySubscribers([...subscribers], (subscriber) => subscriber.onGapRehydrate?.(gap));
      await pauseAfter(attempt);
    }
  }

  async function pauseAfter(attempt: Attempt): Promise<void> {
    const skipped = new AbortController();
    endPause = () => {
      retryCount = 0;
      skipped.abort();
    };
    await pause(delayAfter(attempt), AbortSignal.any([lifetime.signal, skipped.signal]), timers.start);
    endPause = () => {};
  }

  async function connectOnce(): Promise<Attempt> {
    const startedAt = timers.now();
    const attempt = new AbortController();
    const { signal } = attempt;
    const stop = () => attempt.abort();
    lifetime.signal.addEventListener("abort", stop);
    let hasReceived = false;
    let isReading = false;
    let failure: unknown = null;
    let stopTimer = timers.start(() => {
      hubLog("warn", "SSE connect timed out, forcing reconnect", { connectTimeoutMs });
      attempt.abort(new Error(`SSE connect timed out after ${connectTimeoutMs}ms`));
    }, connectTimeoutMs);
    try {
      const { stream } = await abortable(client.events({ signal }), signal);
      stopTimer();
      isReading = true;
      lastActivityAt = timers.now();
      const watchdog = startWatchdog(timers, heartbeatTimeoutMs, () => {
        hubLog("warn", "SSE heartbeat timeout, forcing reconnect");
        stop();
      });
      stopTimer = watchdog.stop;
      const onItem = () => {
        hasReceived = true;
        watchdog.reset();
      };
      await abortable(readAll(stream, signal, onItem), signal);
    } catch (error) {
      // An abort by the hub itself is a normal end of the stream, not a failure.
      const isCut = signal.aborted && (isReading || lifetime.signal.aborted);
      if (!isCut) failure = error;
    }
    stopTimer();
    stop();
    lifetime.signal.removeEventListener("abort", stop);
    if (failure !== null) await handleFailure(failure);
    return { hasReceived, failure, durationMs: timers.now() - startedAt };
  }

  async function readAll(stream: AsyncIterable<unknown>, signal: AbortSignal, onItem: () => void): Promise<void> {
    let yieldedAt = timers.now();
    for await (const item of stream) {
      if (signal.aborted) return;
      onItem();
      const event = readEvent(item);
      if (!event) continue;
      batches.add(event);
      if (timers.now() - yieldedAt < HUB_YIELD_INTERVAL_MS) continue;
      await pause(0, undefined, timers.start);
      // Measure the time after the pause: in a hidden page a pause can take a second, and must not happen for every
      // event.
      yieldedAt = timers.now();
    }
  }

  /** Logs the failure and, after an auth error, refreshes the token for the next attempt. */
  async function handleFailure(failure: unknown): Promise<void> {
    const error = String(failure);
    const isAuthError = /401|403|Unauthorized|Token refresh failed/.test(error);
    hubLog("error", "SSE event stream error", { error, retryCount, isAuthError });
    if (!isAuthError) return;
    try {
      await readToken();
      hubLog("info", "SSE: refreshed auth token after auth error");
    } catch (error) {
      hubLog("error", "SSE: failed to refresh auth token", { error: String(error) });
    }
  }

  function stopReconnecting(consecutiveFailures: number, lastError: unknown): void {
    const parked = { consecutiveFailures, lastError };
    hubLog("error", "SSE event stream parked — giving up after consecutive hard failures", parked);
    notifySubscribers([...subscribers], (subscriber) => subscriber.onParked?.(parked));
  }

  function delayAfter({ hasReceived, failure }: Attempt): number {
    if (hasReceived && failure === null) {
      retryCount = 0;
      return HUB_HEALTHY_RECONNECT_MS;
    }
    retryCount += 1;
    if (retryCount > 1) hubLog("warn", "SSE event stream reconnecting", { retryCount });
    return Math.min(HUB_BACKOFF_MAX_MS, HUB_BACKOFF_BASE_MS * 2 ** Math.min(retryCount - 1, HUB_BACKOFF_MAX_EXPONENT));
  }

  /** Calls each subscriber, skipping those that have unsubscribed in the meantime. */
  function notifySubscribers(
    present: readonly RuntimeSubscriber[],
    call: (subscriber: RuntimeSubscriber) => void,
  ): void {
    for (const subscriber of present) {
      if (!subscribers.has(subscriber)) continue;
      try {
        call(subscriber);
      } catch (error) {
        console.warn("[opencode-events] subscriber handler threw, skipping", error);
      }
    }
  }
}

function isHardFailure({ hasReceived, failure, durationMs }: Attempt): boolean {
  return !hasReceived && (rejectionStatusOf(failure) >= 400 || durationMs < HUB_SHORT_ATTEMPT_MS);
}

function rejectionStatusOf(failure: unknown): number {
  return (failure instanceof Error && statusOf(failure.cause)) || 0;
}

/** Extracts the event from a stream item, which may be wrapped in `payload`. Undefined for other items. */
function readEvent(item: unknown): AgentEvent | undefined {
  if (typeof item !== "object" || item === null) return undefined;
  if ("payload" in item) return readEvent(item.payload);
  if (!("type" in item) || typeof item.type !== "string") return undefined;
  return { properties: {}, ...item } as AgentEvent;
}

type LogLevel = "debug" | "info" | "warn" | "error";

/** Logs to the console and, if there is a current runtime, to its log too. */
function hubLog(level: LogLevel, message: string, extra?: Readonly<Record<string, unknown>>): void {
  console[level](`[frontend] ${message}`, ...(extra ? [extra] : []));
  try {
    void currentRuntimeClient().log({ service: "frontend", level, message, ...(extra && { extra }) });
  } catch {
    // there is no runtime to log to yet
  }
}
