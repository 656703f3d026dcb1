import type { StreamEnvelope, StreamFrame } from "@/lib/records/frame";

type Deliver = (envelope: StreamEnvelope) => void;

const FRAMES_KEPT = 500;
const PING_EVERY_MS = 20_000;

let newest = 0;
/** The last frames other than pings, oldest first, for readers that come back. */
const kept: StreamEnvelope[] = [];
const readers = new Set<Deliver>();
let pingTimer: ReturnType<typeof setInterval> | undefined;

/** Publishes a frame to every open reader, now. The one way for any part of the backend to tell the interface. */
export function emitFrame(frame: StreamFrame): StreamEnvelope {
  newest += 1;
  const envelope = { cursor: String(newest), frame };
  if (frame.kind !== "ping") {
    kept.push(envelope);
    if (kept.length > FRAMES_KEPT) kept.shift();
  }
  for (const deliver of [...readers]) {
    try {
      deliver(envelope);
    } catch (problem) {
      console.error("[orvane backend] a reader of the event stream failed:", problem);
    }
  }
  return envelope;
}

/** Pings the readers from now on, so that none takes a quiet stream for a dead one. */
export function startStreamPing(): void {
  if (pingTimer) return;
  pingTimer = setInterval(() => {
    if (readers.size > 0) emitFrame({ kind: "ping", at: Date.now() });
  }, PING_EVERY_MS);
}

export function addReader(deliver: Deliver): () => void {
  readers.add(deliver);
  return () => readers.delete(deliver);
}

/** The newest cursor, for frames that go to one reader alone. */
export function newestCursor(): string {
  return String(newest);
}

/** The kept frames after a cursor, or nothing when some of them are no longer kept. */
export function framesSince(resumePoint: string | null): readonly StreamEnvelope[] | undefined {
  const cursor = resumePoint?.trim() ? Number(resumePoint) : Number.NaN;
  if (!Number.isFinite(cursor)) return undefined;
  const oldest = kept[0];
  if (oldest && Number(oldest.cursor) > cursor + 1) return undefined;
  return kept.filter((envelope) => Number(envelope.cursor) > cursor);
}
