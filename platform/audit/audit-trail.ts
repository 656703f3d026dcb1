import type { RuntimeMessage, RuntimeToolPart } from "@shared/runtime/messages";
import { z } from "zod";
import { readRequest } from "../agent/request";
import type { OpenCollection } from "../records/collection";

const SUMMARY_LENGTH_MAX = 160;
const MINUTE_MS = 60_000;

const changeSchema = z.object({
  projectId: z.string(),
  actor: z.enum(["human", "agent"]),
  action: z.string(),
  resource: z.string(),
  /** The name of the changed item. Never contains the value of a secret. */
  summary: z.string().optional(),
  at: z.number(),
});

export type SettingChange = Omit<z.infer<typeof changeSchema>, "at">;

const eventSchema = changeSchema.omit({ projectId: true }).extend({
  id: z.string(),
  source: z.enum(["chat", "settings"]),
  error: z.string().optional(),
  durationMs: z.number().optional(),
});

export type AuditEvent = Readonly<z.infer<typeof eventSchema>>;

export interface AuditTrail {
  record(change: SettingChange): void;
  /**
   * Stores the events of messages that are about to be deleted from a thread's conversation, for example by an edit.
   */
  keepMessages(sessionId: string, messages: readonly RuntimeMessage[]): void;
  removeThread(sessionId: string): void;
  /**
   * Returns the messages and tool calls of a thread, and the changes to its bot's settings since the thread was
   * created. Newest first.
   */
  ofThread(
    thread: { sessionId: string; projectId: string; createdAt: string },
    history: readonly RuntimeMessage[],
  ): AuditEvent[];
}

/** Stores setting changes and the events of reverted messages. All other events are derived from the conversation. */
export function openAuditTrail(records: OpenCollection): AuditTrail {
  const changes = records("setting-changes", changeSchema.extend({ id: z.string() }));
  const reverted = records("reverted-events", z.object({ sessionId: z.string(), event: eventSchema }));
  return {
    record(change) {
      const at = Date.now();
      // Fields are saved repeatedly while the user types, so equal changes within one minute share a record.
      const { projectId, actor, action, resource, summary = "" } = change;
      const id = [projectId, actor, action, resource, summary, Math.floor(at / MINUTE_MS)].join("/");
      changes.put(id, { ...change, id, at });
    },
    keepMessages(sessionId, messages) {
      for (const event of messages.flatMap(messageEvents)) reverted.put(event.id, { sessionId, event });
    },
    removeThread(sessionId) {
      const isOfThread = (record: { sessionId: string }) => record.sessionId === sessionId;
      if (reverted.values().some(isOfThread)) reverted.purge((_, record) => isOfThread(record));
    },
    ofThread({ sessionId, projectId, createdAt }, history) {
      const settings = changes
        .values()
        .filter((change) => change.projectId === projectId && change.at >= Date.parse(createdAt))
        .map((change): AuditEvent => ({ ...change, source: "settings" }));
      const kept = reverted.values().flatMap((record) => (record.sessionId === sessionId ? record.event : []));
      // Skip events that are already in `kept`: after an undone revert, they are in the conversation again.
      const current = history.flatMap(messageEvents).filter(({ id }) => !reverted.get(id));
      return [...kept, ...current, ...settings].reverse().sort((one, other) => other.at - one.at);
    },
  };
}

function messageEvents(message: RuntimeMessage): AuditEvent[] {
  const { id, role, time, error } = message.info;
  const sent = { id, source: "chat", action: "sent", resource: "message" } as const;
  if (role === "user") {
    const { from, text, files } = readRequest(message);
    const summary = shorten(text || files.join(", "));
    return [{ ...sent, actor: from === "user" ? "human" : "agent", at: time.created, summary }];
  }
  const calls = message.parts.flatMap((part) => (part.type === "tool" ? toolEvent(part, time.created) : []));
  const text = message.parts.flatMap((part) => (part.type === "text" ? part.text : [])).join(" ");
  if (!text && !error) return calls;
  const failure = error && shorten(error.data?.message ?? error.name);
  return [{ ...sent, actor: "agent", at: time.created, summary: shorten(text), error: failure }, ...calls];
}

function toolEvent({ id, tool, state }: RuntimeToolPart, fallbackTime: number): AuditEvent {
  const { start = fallbackTime, end = start } = state.time ?? {};
  const subject = Object.values(state.input ?? {}).find((value) => typeof value === "string");
  return {
    id,
    source: "chat",
    actor: "agent",
    action: "called",
    resource: tool,
    at: start,
    summary: subject && shorten(subject),
    error: state.error && shorten(state.error),
    durationMs: end - start,
  };
}

function shorten(text: string): string {
  const line = text.replace(/\s+/g, " ").trim();
  return line.length > SUMMARY_LENGTH_MAX ? `${line.slice(0, SUMMARY_LENGTH_MAX)}…` : line;
}

/** Converts an event to its API representation. */
export function describeAuditEvent(event: AuditEvent, botName: string): object {
  return {
    event_id: event.id,
    occurred_at: new Date(event.at).toISOString(),
    actor_type: event.actor,
    agent_name: event.actor === "agent" ? botName : null,
    source: event.source,
    resource_type: event.resource,
    action: event.action,
    outcome: event.error ? "failed" : "success",
    error_message: event.error,
    output_summary: event.summary,
    duration_ms: event.durationMs,
  };
}
