import { rmSync } from "node:fs";
import { join } from "node:path";
import type { AgentEvent } from "@shared/runtime/events";
import type { RuntimeError, RuntimeMessage, RuntimeMessageInfo, RuntimePart } from "@shared/runtime/messages";
import { z } from "zod";
import { type Collection, openCollection } from "../records/collection";

/** A message part without its ids, which the conversation assigns. */
export type NewPart = RuntimePart extends infer Part ? (Part extends RuntimePart ? Omit<Part, IdKeys> : never) : never;
type IdKeys = "id" | "messageID" | "sessionID";

type NewMessage = Pick<RuntimeMessageInfo, "role" | "promptID" | "summary" | "providerID" | "modelID">;

/** The error of a turn that was interrupted because its computer stopped. */
export const INTERRUPTED: RuntimeError = {
  name: "InterruptedError",
  data: { message: "The bot's computer stopped before this turn had ended. Send your message again." },
};

interface ConversationListeners {
  readonly onReply: (reply: RuntimeMessageInfo) => void;
  readonly onRevert: (hidden: readonly RuntimeMessage[]) => void;
}

const SAVED_EVERY_MS = 1000;

const storedMessage = z.custom<RuntimeMessage>(
  (value) =>
    z.object({ info: z.looseObject({ id: z.string() }), parts: z.array(z.unknown()) }).safeParse(value).success,
);

/**
 * The messages of one conversation, persisted to disk. Every change emits an event. Creation times are strictly
 * increasing.
 */
export class Conversation {
  readonly id: string;
  readonly #stored: Collection<RuntimeMessage>;
  readonly #emit: (event: AgentEvent) => void;
  readonly #listeners: ConversationListeners;
  /** In-memory state. While text is streaming, it is ahead of what has been persisted. */
  readonly #messages: Map<string, RuntimeMessage>;
  #revertedFrom: string | undefined;
  #savedAt = 0;

  constructor(folder: string, id: string, emit: (event: AgentEvent) => void, listeners: ConversationListeners) {
    this.id = id;
    this.#emit = emit;
    this.#listeners = listeners;
    this.#stored = openCollection(folder, id, storedMessage);
    this.#messages = new Map(this.#stored.values().map((message) => [message.info.id, message]));
    this.#closeInterrupted();
  }

  /** The messages, oldest first, without reverted ones. */
  get messages(): readonly RuntimeMessage[] {
    const messages = [...this.#messages.values()];
    const end = messages.findIndex(({ info }) => info.id === this.#revertedFrom);
    return end < 0 ? messages : messages.slice(0, end);
  }

  add(message: NewMessage, parts: readonly NewPart[] = [], id = newId("msg")): RuntimeMessage {
    this.#dropReverted();
    const newest = [...this.#messages.values()].at(-1)?.info.time.created ?? 0;
    const info = { ...message, id, sessionID: this.id, time: { created: Math.max(Date.now(), newest + 1) } };
    const added = parts.map((part): RuntimePart => ({ ...part, ...this.#newPartIds(id) }));
    // Persist once for all parts, because each write contains the whole message.
    try {
      this.#persist({ info, parts: added });
    } catch (error) {
      // The disk may be full. Remove the message, because a client that finds it would wait for a reply.
      this.#messages.delete(id);
      throw error;
    }
    this.#emit({ type: "message.updated", properties: { sessionID: this.id, info } });
    for (const part of added) this.#emit({ type: "message.part.updated", properties: { sessionID: this.id, part } });
    return this.#find(id);
  }

  /** Returns the ids assigned to the part. */
  addPart(messageID: string, part: NewPart): Pick<RuntimePart, IdKeys> {
    const ids = this.#newPartIds(messageID);
    const added: RuntimePart = { ...part, ...ids };
    const message = this.#find(messageID);
    this.#persist({ ...message, parts: [...message.parts, added] });
    this.#emit({ type: "message.part.updated", properties: { sessionID: this.id, part: added } });
    return ids;
  }

  changePart(part: RuntimePart): void {
    this.#replacePart(part);
    this.#persist(this.#find(part.messageID));
    this.#emit({ type: "message.part.updated", properties: { sessionID: this.id, part } });
  }

  /** Updates a part and emits the change without persisting it; for frequent progress updates. */
  changePartWithoutSaving(part: RuntimePart): void {
    this.#replacePart(part);
    this.#emit({ type: "message.part.updated", properties: { sessionID: this.id, part } });
  }

  /** Appends a delta to a streaming text or reasoning part. */
  appendText(messageID: string, partID: string, delta: string): void {
    const part = this.#find(messageID).parts.find(({ id }) => id === partID);
    if (part?.type !== "text" && part?.type !== "reasoning") return;
    this.#replacePart({ ...part, text: part.text + delta });
    if (Date.now() - this.#savedAt > SAVED_EVERY_MS) this.#persist(this.#find(messageID));
    this.#emit({
      type: "message.part.delta",
      properties: { sessionID: this.id, messageID, partID, field: "text", delta },
    });
  }

  complete(messageID: string, ending: Pick<RuntimeMessageInfo, "finish" | "error" | "tokens" | "cost">): void {
    const message = this.#find(messageID);
    const time = { ...message.info.time, completed: Math.max(Date.now(), message.info.time.created) };
    const info = { ...message.info, ...ending, time };
    this.#persist({ ...message, info });
    this.#emit({ type: "message.updated", properties: { sessionID: this.id, info } });
    this.#listeners.onReply(info);
  }

  /**
   * Hides a message and all later ones; the next new message deletes them permanently. Repeating a call has no effect.
   */
  revert(messageID: string): boolean {
    if (messageID === this.#revertedFrom) return true;
    const { messages } = this;
    const start = messages.findIndex(({ info }) => info.id === messageID);
    if (start < 0) return false;
    this.#listeners.onRevert(messages.slice(start));
    this.#revertedFrom = messageID;
    return true;
  }

  unrevert(): void {
    this.#revertedFrom = undefined;
  }

  #newPartIds(messageID: string): Pick<RuntimePart, IdKeys> {
    return { id: newId("prt"), messageID, sessionID: this.id };
  }

  #find(id: string): RuntimeMessage {
    const message = this.#messages.get(id);
    if (!message) throw new Error(`No message ${id}`);
    return message;
  }

  #persist(message: RuntimeMessage): void {
    this.#messages.set(message.info.id, message);
    this.#stored.put(message.info.id, message);
    this.#savedAt = Date.now();
  }

  #replacePart(part: RuntimePart): void {
    const message = this.#find(part.messageID);
    const parts = message.parts.map((other) => (other.id === part.id ? part : other));
    this.#messages.set(part.messageID, { ...message, parts });
  }

  #dropReverted(): void {
    const remaining = new Set(this.messages.map(({ info }) => info.id));
    this.#revertedFrom = undefined;
    for (const messageID of [...this.#messages.keys()]) {
      if (remaining.has(messageID)) continue;
      this.#messages.delete(messageID);
      this.#stored.remove(messageID);
      this.#emit({ type: "message.removed", properties: { sessionID: this.id, messageID } });
    }
  }

  /** Marks the turn that was running when the process died as interrupted, so that clients do not wait for it. */
  #closeInterrupted(): void {
    for (const { info, parts } of this.#messages.values()) {
      if (info.role === "user" || info.time.completed !== undefined) continue;
      for (const part of parts) this.#replacePart(failUnfinishedTool(part, "Interrupted"));
      this.complete(info.id, { error: INTERRUPTED });
    }
    const last = [...this.#messages.values()].at(-1)?.info;
    if (last?.role !== "user" && last?.finish !== "tool-calls") return;
    this.complete(this.add({ role: "assistant" }).info.id, { error: INTERRUPTED });
  }
}

/**
 * Returns the agent's replies to a prompt, without those to other messages of the same turn. If the turn has failed
 * before the first reply, returns the message with the error.
 */
export function repliesTo(promptID: string, messages: readonly RuntimeMessage[]): readonly RuntimeMessage[] {
  const index = messages.findIndex(({ info }) => info.id === promptID);
  const later = index < 0 ? [] : messages.slice(index + 1).filter(({ info }) => info.role === "assistant");
  // A message without `promptID` only reports that a turn could not start or was interrupted.
  const replies = later.filter(({ info }) => info.promptID === promptID || info.promptID === undefined);
  return replies.length > 0 ? replies : later.filter(({ info }) => info.error);
}

/** Deletes the messages of a conversation. They must no longer be in use. */
export function deleteConversation(folder: string, id: string): void {
  rmSync(join(folder, `${id}.jsonl`), { force: true });
}

/**
 * Marks a tool part that is still pending or running as failed. Other parts are returned unchanged. The error includes
 * what a command has printed, because clients show the error in place of the output.
 */
export function failUnfinishedTool(part: RuntimePart, reason: string): RuntimePart {
  if (part.type !== "tool" || part.state.status === "completed" || part.state.status === "error") return part;
  const time = { start: part.state.time?.start ?? Date.now(), end: Date.now() };
  const error = `${part.state.output?.trimEnd() ?? ""}\n${reason}`.trimStart();
  return { ...part, state: { ...part.state, status: "error", error, time } };
}

export function newId(kind: "ses" | "msg" | "prt" | "per" | "que"): string {
  return `${kind}_${crypto.randomUUID().replaceAll("-", "")}`;
}
