import { ignored } from "@shared/errors/ignored";
import type { FrameEvent, StreamFrame } from "@/lib/records/stream-frame";
import type { DataFrame } from "./frames";

/**
 * The callbacks of `streamPageEvents`, which reads the page's event stream and reconnects with the cursor of the last
 * frame. If the backend cannot replay the frames since that cursor, everything is reloaded. Reading then continues from
 * the newest frame that arrived during the reload. A silent stream counts as broken. While the page is hidden or
 * offline, there is no reconnection. The first connection is made even then, because a platform on this computer needs
 * no network.
 */
export interface PageStreamReader {
  onFrame(frame: DataFrame): void;
  /** Frames were missed, so everything must be reloaded. Resolves with whether that succeeded. */
  onMissedFrames(): Promise<boolean>;
  onOpen(): void;
  onBroken(): void;
}

const EVENT_STREAM_PATH = "/api/events";
/** Twice the backend's ping interval. */
const STREAM_STALE_MS = 40_000;
const CHECK_EVERY_MS = 10_000;
const STREAM_RETRY_MIN_MS = 500;
const STREAM_RETRY_MAX_MS = 10_000;

/** A reload in progress. The cursor of frames received meanwhile is committed only if the reload succeeds. */
interface Reload {
  newestCursor: string;
}

export function streamPageEvents(reader: PageStreamReader): () => void {
  let source: EventSource | undefined;
  let cursor: string | undefined;
  let reload: Reload | undefined;
  let lastActivityAt = 0;
  let attempts = 0;
  let retryTimer: ReturnType<typeof setTimeout> | undefined;

  function connect(): void {
    if (source) return;
    lastActivityAt = Date.now();
    const opened = new EventSource(
      cursor === undefined ? EVENT_STREAM_PATH : `${EVENT_STREAM_PATH}?since=${encodeURIComponent(cursor)}`,
    );
    source = opened;
    opened.onopen = () => {
      lastActivityAt = Date.now();
      reader.onOpen();
    };
    opened.onerror = handleBrokenStream;
    opened.onmessage = handleMessage;
  }

  function handleMessage(event: FrameEvent): void {
    const { lastEventId } = event;
    lastActivityAt = Date.now();
    const frame = event.frame ?? readFrame(event.data);
    if (!frame) return;
    if (frame.kind === "ping") {
      attempts = 0;
    } else if (frame.kind === "hello") {
      if (!frame.resumed) void reloadAll(lastEventId);
    } else {
      if (reload) reload.newestCursor = lastEventId;
      else cursor = lastEventId;
      reader.onFrame(frame);
    }
  }

  async function reloadAll(helloCursor: string): Promise<void> {
    const own: Reload = { newestCursor: helloCursor };
    reload = own;
    const isLoaded = await reader.onMissedFrames().catch(ignored("the stream reconnects and reloads", false));
    if (reload !== own) return; // the connection broke during the reload
    reload = undefined;
    if (isLoaded) cursor = own.newestCursor;
    else handleBrokenStream();
  }

  function handleBrokenStream(): void {
    close();
    reader.onBroken();
    retryLater();
  }

  function close(): void {
    reload = undefined;
    if (!source) return;
    source.onopen = source.onerror = source.onmessage = null;
    source.close();
    source = undefined;
  }

  function retryLater(): void {
    if (retryTimer !== undefined || !isReachable()) return;
    const delay = Math.min(STREAM_RETRY_MAX_MS, STREAM_RETRY_MIN_MS * 2 ** Math.min(attempts, 20));
    attempts += 1;
    retryTimer = setTimeout(() => {
      retryTimer = undefined;
      if (isReachable()) connect();
    }, delay);
  }

  function reconnectIfStale(): void {
    const isAlive = source && Date.now() - lastActivityAt < STREAM_STALE_MS;
    if (isAlive || !isReachable()) return;
    clearTimeout(retryTimer);
    retryTimer = undefined;
    if (source) {
      close();
      reader.onBroken();
    }
    connect();
  }

  const checkTimer = setInterval(reconnectIfStale, CHECK_EVERY_MS);
  window.addEventListener("online", reconnectIfStale);
  window.addEventListener("focus", reconnectIfStale);
  document.addEventListener("visibilitychange", reconnectIfStale);
  connect();

  return () => {
    clearInterval(checkTimer);
    clearTimeout(retryTimer);
    window.removeEventListener("online", reconnectIfStale);
    window.removeEventListener("focus", reconnectIfStale);
    document.removeEventListener("visibilitychange", reconnectIfStale);
    close();
  };
}

function isReachable(): boolean {
  return navigator.onLine && document.visibilityState === "visible";
}

/** Checks only `kind`: the frames come from the trusted in-page backend. */
function readFrame(data: string): StreamFrame | undefined {
  try {
    const { cursor: _, ...frame }: { cursor?: unknown } = JSON.parse(data);
    return isFrame(frame) ? frame : undefined;
  } catch {
    return undefined;
  }
}

function isFrame(value: object): value is StreamFrame {
  return "kind" in value && typeof value.kind === "string";
}
