import { PLATFORM_ENGINE } from "@/lib/engines/platform-engine";
import type { RuntimeEvent, RuntimeEventHead } from "@/lib/records/runtime-event";
import { emitFrame } from "../../events/page-events";

/** A runtime event without the header fields that all events share. */
export type Progress = RuntimeEvent extends infer Event
  ? Event extends RuntimeEvent
    ? Omit<Event, keyof RuntimeEventHead>
    : never
  : never;

let counted = 0;

/** Emits a turn progress event to the UI. */
export function emitRuntimeEvent(threadId: string, progress: Progress): void {
  counted += 1;
  const head = {
    eventId: `${PLATFORM_ENGINE}:${counted}`,
    provider: PLATFORM_ENGINE,
    providerInstanceId: PLATFORM_ENGINE,
    threadId,
    createdAt: new Date().toISOString(),
  };
  emitFrame({ kind: "runtime", event: { ...head, ...progress } });
}
