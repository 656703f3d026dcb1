import { useEffect } from "react";
import { BotChatView } from "@/chat";
import { InspectorHost } from "@/inspector";
import type { InspectorEntry, LoggedEvent } from "@/inspector/inspector-log";
import type { ChatMessage } from "@/lib/records/message";
import type { RuntimeEvent } from "@/lib/records/runtime-event";
import { emitFrame } from "@/orvane/backend/events/page-events";
import { jsonResponse } from "@/orvane/backend/router/responses";
import { registerGet } from "@/orvane/backend/router/router";
import { useAppStore, useDispatch } from "@/store";
import { Button } from "@/ui";
import recordedTurn from "../inspector/recorded-turn.json";
import type { ScriptedState } from "../server/scripted-state";

/** The chat with the inspector open. The app itself has no control that opens it. */
export function Screen() {
  const dispatch = useDispatch();
  const bot = useAppStore(({ bots }) => bots[0]);
  const isOpen = useAppStore(({ inspectorOpen }) => inspectorOpen);
  useEffect(() => dispatch({ type: "toggleInspector", open: true }), [dispatch]);
  if (!bot) return null;
  return (
    <div className="relative flex min-w-0 flex-1">
      <BotChatView bot={bot} />
      <InspectorHost />
      {!isOpen && (
        <Button className="absolute top-16 right-4" onClick={() => dispatch({ type: "toggleInspector" })}>
          Open the inspector
        </Button>
      )}
    </div>
  );
}

/** The thread's log. Live events are added to it, as on a platform that records them. */
let entries: InspectorEntry[] = [];
let turns = 0;

export function setUpServer(state: ScriptedState): void {
  const delay = Date.now() - Date.parse(recordedTurn.events.at(-1)?.createdAt ?? "");
  const messages = (recordedTurn.messages as ChatMessage[]).map((message) => ({ ...message, at: message.at + delay }));
  const [first, ...others] = state.bots;
  if (!first) return;
  state.bots = [{ ...first, messages, activeLeafId: messages.at(-1)?.id ?? null }, ...others];
  const native = recordedTurn.native.map(({ at, msg }): InspectorEntry => {
    return { kind: "native", at: at + delay, data: { source: "agent", dir: "in", msg } };
  });
  entries = [...native, ...recordedEvents(first.threadId, delay).map(logEntry)];
  registerGet("/api/threads/:threadId/events", ({ url }) => {
    const countEntries = (kind: InspectorEntry["kind"]) => entries.filter((entry) => entry.kind === kind).length;
    const total = { runtime: countEntries("runtime"), native: countEntries("native") };
    return jsonResponse({ entries: entries.slice(-Number(url.searchParams.get("limit"))), total });
  });
}

export function ServerControls({ state }: { readonly state: ScriptedState }) {
  async function playTurn() {
    const threadId = state.bots[0]?.threadId ?? "";
    for (const recorded of recordedEvents(threadId, 0)) {
      const event = { ...recorded, createdAt: new Date().toISOString() };
      entries.push(logEntry(event));
      emitFrame({ kind: "runtime", event });
      await new Promise((resolve) => setTimeout(resolve, 40));
    }
  }
  return <Button onClick={() => void playTurn()}>Play a turn</Button>;
}

function recordedEvents(threadId: string, delay: number): readonly RuntimeEvent[] {
  turns += 1;
  return recordedTurn.events.map((event, index) => {
    const createdAt = new Date(Date.parse(event.createdAt) + delay).toISOString();
    const head = { eventId: `turn-${turns}:${index}`, provider: "orvane", providerInstanceId: "orvane", threadId };
    return { ...event, ...head, createdAt } as RuntimeEvent;
  });
}

function logEntry(event: RuntimeEvent): InspectorEntry {
  return { kind: "runtime", at: event.createdAt, data: { ...event } satisfies LoggedEvent };
}
