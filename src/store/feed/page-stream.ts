import type { StreamFrame } from "@/lib/records/frame";
import type { ToldFrame } from "./frames";

/**
 * Reads the page's event stream for as long as the page lives. It comes back with the last cursor that it saw; where
 * the frames since then are no longer kept, everything is loaded anew, and the reading goes on from the newest frame
 * that came meanwhile. A stream that falls silent counts as broken. Nothing reconnects while the page is hidden or
 * offline.
 */
export interface PageStreamReader {
  onFrame(frame: ToldFrame): void;
  /** Frames have been missed. Answers whether everything could be loaded anew. */
  onMissedFrames(): Promise<boolean>;
  onOpen(): void;
  onBroken(): void;
}

const STREAM_PATH = "/api/events";
/** The stream pings twice in this time. */
const STALE_AFTER_MS = 40_000;
const CHECK_EVERY_MS = 10_000;
const FIRST_RETRY_MS = 500;
const LONGEST_RETRY_MS = 10_000;

/** Frames that arrive while everything is loaded anew: only once that is done do they count as seen. */
interface Reload {
  newestCursor: string;
}

export function readPageStream(reader: PageStreamReader): () => void {
  let source: EventSource | undefined;
  let cursor: string | undefined;
  let reload: Reload | undefined;
  let lastHeardAt = 0;
  let attempts = 0;
  let retryTimer: ReturnType<typeof setTimeout> | undefined;

  function connect(): void {
    if (source || !navigator.onLine) return;
    lastHeardAt = Date.now();
    const opened = new EventSource(
      cursor === undefined ? STREAM_PATH : `${STREAM_PATH}?since=${encodeURIComponent(cursor)}`,
    );
    source = opened;
    opened.onopen = () => {
      lastHeardAt = Date.now();
      reader.onOpen();
    };
    opened.onerror = fail;
    opened.onmessage = hear;
  }

  function hear({ data, lastEventId }: MessageEvent<unknown>): void {
    lastHeardAt = Date.now();
    const frame = readFrame(data);
    if (!frame) return;
    if (frame.kind === "ping") {
      attempts = 0;
    } else if (frame.kind === "hello") {
      if (!frame.resumed) void loadAnew(lastEventId);
    } else {
      if (reload) reload.newestCursor = lastEventId;
      else cursor = lastEventId;
      reader.onFrame(frame);
    }
  }

  async function loadAnew(helloCursor: string): Promise<void> {
    const own: Reload = { newestCursor: helloCursor };
    reload = own;
    const isLoaded = await reader.onMissedFrames().catch(() => false);
    if (reload !== own) return; // the stream has broken meanwhile
    reload = undefined;
    if (isLoaded) cursor = own.newestCursor;
    else fail();
  }

  function fail(): void {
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
    const delay = Math.min(LONGEST_RETRY_MS, FIRST_RETRY_MS * 2 ** Math.min(attempts, 20));
    attempts += 1;
    retryTimer = setTimeout(() => {
      retryTimer = undefined;
      if (isReachable()) connect();
    }, delay);
  }

  function check(): void {
    const isAlive = source && Date.now() - lastHeardAt < STALE_AFTER_MS;
    if (isAlive || !isReachable()) return;
    clearTimeout(retryTimer);
    retryTimer = undefined;
    if (source) {
      close();
      reader.onBroken();
    }
    connect();
  }

  const checkTimer = setInterval(check, CHECK_EVERY_MS);
  window.addEventListener("online", check);
  window.addEventListener("focus", check);
  document.addEventListener("visibilitychange", check);
  connect();

  return () => {
    clearInterval(checkTimer);
    clearTimeout(retryTimer);
    window.removeEventListener("online", check);
    window.removeEventListener("focus", check);
    document.removeEventListener("visibilitychange", check);
    close();
  };
}

function isReachable(): boolean {
  return navigator.onLine && document.visibilityState === "visible";
}

/** The page's own backend writes the frames, so their kind is all there is to check. */
function readFrame(data: unknown): StreamFrame | undefined {
  try {
    const { cursor: _, ...frame }: { cursor?: unknown } = JSON.parse(String(data));
    return isFrame(frame) ? frame : undefined;
  } catch {
    return undefined;
  }
}

function isFrame(value: object): value is StreamFrame {
  return "kind" in value && typeof value.kind === "string";
}
