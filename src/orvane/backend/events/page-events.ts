import type { StreamEnvelope, StreamFrame } from "@/lib/records/stream-frame";

type Deliver = (envelope: StreamEnvelope) => void;

const REPLAY_BUFFER_SIZE = 500;
const PING_EVERY_MS = 20_000;

let newest = 0;
/** The most recent frames (without pings), oldest first. They are replayed to subscribers that reconnect. */
const replayBuffer: StreamEnvelope[] = [];
const subscribers = new Set<Deliver>();
const stateReaders = new Set<() => readonly StreamFrame[]>();
let pingTimer: ReturnType<typeof setInterval> | undefined;

/** Sends a frame, which is an update for the UI, to all subscribers synchronously. */
export function emitFrame(frame: StreamFrame): StreamEnvelope {
  newest += 1;
  const envelope = { cursor: String(newest), frame };
  if (frame.kind !== "ping") {
    replayBuffer.push(envelope);
    if (replayBuffer.length > REPLAY_BUFFER_SIZE) replayBuffer.shift();
  }
  for (const deliver of [...subscribers]) {
    try {
      deliver(envelope);
    } catch (error) {
      console.error("[orvane backend] an event stream subscriber failed:", error);
    }
  }
  return envelope;
}

/** Starts periodic pings so that subscribers do not mistake a quiet stream for a dead one. */
export function startStreamPing(): void {
  if (pingTimer) return;
  pingTimer = setInterval(() => {
    if (subscribers.size > 0) emitFrame({ kind: "ping", at: Date.now() });
  }, PING_EVERY_MS);
}

export function subscribeToFrames(deliver: Deliver): () => void {
  subscribers.add(deliver);
  return () => subscribers.delete(deliver);
}

/** Registers frames that every new subscriber receives first. Use it for state that no route returns. */
export function registerInitialFrames(read: () => readonly StreamFrame[]): void {
  stateReaders.add(read);
}

export function initialFrames(): readonly StreamFrame[] {
  return [...stateReaders].flatMap((read) => read());
}

/**
 * The cursor of the newest frame. Frames that are sent to a single subscriber use it too, because only frames for all
 * subscribers advance it.
 */
export function newestCursor(): string {
  return String(newest);
}

/** The buffered frames after a cursor; undefined if the cursor is invalid or some of them were already evicted. */
export function framesSince(resumePoint: string | null): readonly StreamEnvelope[] | undefined {
  const cursor = resumePoint?.trim() ? Number(resumePoint) : Number.NaN;
  if (!Number.isFinite(cursor)) return undefined;
  const oldest = replayBuffer[0];
  if (oldest && Number(oldest.cursor) > cursor + 1) return undefined;
  return replayBuffer.filter((envelope) => Number(envelope.cursor) > cursor);
}
