import { rmSync } from "node:fs";
import { join } from "node:path";
import type { AgentEvent } from "@shared/runtime/events";
import type { RuntimeError, RuntimeMessage, RuntimeMessageInfo, RuntimePart } from "@shared/runtime/messages";
import { z } from "zod";
import { type Collection, openCollection } from "../records/collection";

/** What a part says of itself; the conversation gives it its ids. */
export type NewPart = RuntimePart extends infer Part ? (Part extends RuntimePart ? Omit<Part, IdKeys> : never) : never;
type IdKeys = "id" | "messageID" | "sessionID";

type NewMessage = Pick<RuntimeMessageInfo, "role" | "summary" | "providerID" | "modelID">;

/** What stands at the end of a turn that the computer could not finish. */
export const INTERRUPTED: RuntimeError = {
  name: "InterruptedError",
  data: { message: "The bot's computer stopped before this turn had ended. Send your message again." },
};

const SAVED_EVERY_MS = 1000;

const keptMessage = z.custom<RuntimeMessage>(
  (value) =>
    z.object({ info: z.looseObject({ id: z.string() }), parts: z.array(z.unknown()) }).safeParse(value).success,
);

/**
 * The messages of one conversation, kept on disk. Each change is told as an event once it is made. Messages are
 * created at rising times, no two at the same one.
 */
export class Conversation {
  readonly id: string;
  readonly #folder: string;
  readonly #kept: Collection<RuntimeMessage>;
  readonly #tell: (event: AgentEvent) => void;
  readonly #completed: (reply: RuntimeMessageInfo) => void;
  /** Ahead of what is kept by the newest words of a streaming text. */
  readonly #messages: Map<string, RuntimeMessage>;
  #revertedFrom: string | undefined;
  #savedAt = 0;

  constructor(
    folder: string,
    id: string,
    tell: (event: AgentEvent) => void,
    completed: (reply: RuntimeMessageInfo) => void = () => {},
  ) {
    this.id = id;
    this.#folder = folder;
    this.#tell = tell;
    this.#completed = completed;
    this.#kept = openCollection(folder, id, keptMessage);
    this.#messages = new Map(this.#kept.values().map((message) => [message.info.id, message]));
    this.#closeInterrupted();
  }

  /** Oldest first, without what was taken back. */
  get messages(): readonly RuntimeMessage[] {
    const messages = [...this.#messages.values()];
    const end = messages.findIndex(({ info }) => info.id === this.#revertedFrom);
    return end < 0 ? messages : messages.slice(0, end);
  }

  add(message: NewMessage, parts: readonly NewPart[] = []): RuntimeMessage {
    this.#dropReverted();
    const newest = [...this.#messages.values()].at(-1)?.info.time.created ?? 0;
    const id = newId("msg");
    const info = { ...message, id, sessionID: this.id, time: { created: Math.max(Date.now(), newest + 1) } };
    this.#keep({ info, parts: [] });
    this.#tell({ type: "message.updated", properties: { sessionID: this.id, info } });
    for (const part of parts) this.addPart(id, part);
    return this.#find(id);
  }

  /** Answers by what the part is known from now on. */
  addPart(messageID: string, part: NewPart): Pick<RuntimePart, IdKeys> {
    const ids = { id: newId("prt"), messageID, sessionID: this.id };
    const added: RuntimePart = { ...part, ...ids };
    const message = this.#find(messageID);
    this.#keep({ ...message, parts: [...message.parts, added] });
    this.#tell({ type: "message.part.updated", properties: { sessionID: this.id, part: added } });
    return ids;
  }

  changePart(part: RuntimePart): void {
    this.#replacePart(part);
    this.#keep(this.#find(part.messageID));
    this.#tell({ type: "message.part.updated", properties: { sessionID: this.id, part } });
  }

  /** Shows a change that is soon followed by the next one, so it is not kept. */
  showPart(part: RuntimePart): void {
    this.#replacePart(part);
    this.#tell({ type: "message.part.updated", properties: { sessionID: this.id, part } });
  }

  /** Adds to a text as it is being said. */
  appendText(messageID: string, partID: string, delta: string): void {
    const part = this.#find(messageID).parts.find(({ id }) => id === partID);
    if (part?.type !== "text" && part?.type !== "reasoning") return;
    this.#replacePart({ ...part, text: part.text + delta });
    if (Date.now() - this.#savedAt > SAVED_EVERY_MS) this.#keep(this.#find(messageID));
    this.#tell({
      type: "message.part.delta",
      properties: { sessionID: this.id, messageID, partID, field: "text", delta },
    });
  }

  complete(messageID: string, ending: Pick<RuntimeMessageInfo, "finish" | "error" | "tokens" | "cost">): void {
    const message = this.#find(messageID);
    const time = { ...message.info.time, completed: Math.max(Date.now(), message.info.time.created) };
    const info = { ...message.info, ...ending, time };
    this.#keep({ ...message, info });
    this.#tell({ type: "message.updated", properties: { sessionID: this.id, info } });
    this.#completed(info);
  }

  /** Takes a message and all after it out of the history; the next message makes that final. */
  revert(messageID: string): boolean {
    if (!this.messages.some(({ info }) => info.id === messageID)) return false;
    this.#revertedFrom = messageID;
    return true;
  }

  unrevert(): void {
    this.#revertedFrom = undefined;
  }

  delete(): void {
    rmSync(join(this.#folder, `${this.id}.jsonl`), { force: true });
  }

  #find(id: string): RuntimeMessage {
    const message = this.#messages.get(id);
    if (!message) throw new Error(`No message ${id}`);
    return message;
  }

  #keep(message: RuntimeMessage): void {
    this.#messages.set(message.info.id, message);
    this.#kept.put(message.info.id, message);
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
      this.#kept.remove(messageID);
      this.#tell({ type: "message.removed", properties: { sessionID: this.id, messageID } });
    }
  }

  /** Ends what ran when the process died, so that nobody waits for it. */
  #closeInterrupted(): void {
    for (const { info, parts } of this.#messages.values()) {
      if (info.role === "user" || info.time.completed !== undefined) continue;
      for (const part of parts) this.#replacePart(ended(part, "Interrupted"));
      this.complete(info.id, { error: INTERRUPTED });
    }
    const last = [...this.#messages.values()].at(-1)?.info;
    if (last?.role !== "user" && last?.finish !== "tool-calls") return;
    this.complete(this.add({ role: "assistant" }).info.id, { error: INTERRUPTED });
  }
}

/** The part as it stays when its message ends early: a tool that still ran has failed. */
export function ended(part: RuntimePart, reason: string): RuntimePart {
  if (part.type !== "tool" || part.state.status === "completed" || part.state.status === "error") return part;
  const time = { start: part.state.time?.start ?? Date.now(), end: Date.now() };
  return { ...part, state: { ...part.state, status: "error", error: reason, time } };
}

export function newId(kind: "ses" | "msg" | "prt" | "per" | "que"): string {
  return `${kind}_${crypto.randomUUID().replaceAll("-", "")}`;
}
