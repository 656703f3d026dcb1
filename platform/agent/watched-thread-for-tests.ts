import type { AgentEvent, PermissionReply } from "@shared/runtime/events";
import type { RuntimeMessage, RuntimeToolPart } from "@shared/runtime/messages";
import { RUNTIME_PATHS } from "@shared/runtime/protocol";
import type { Computer } from "../computer/computer";
import type { Agents } from "./agents";

type EventType = AgentEvent["type"];
type EventOf<Type extends EventType> = Extract<AgentEvent, { type: Type }>;

/** A test client that follows a conversation as the app does, through the runtime's routes and event stream. */
export class WatchedThread {
  readonly id: string;
  readonly events: AgentEvent[] = [];
  readonly #agents: Agents;
  readonly #computer: Computer;
  readonly #listeners = new Set<(event: AgentEvent) => void>();

  constructor(id: string, agents: Agents, computer: Computer) {
    this.id = id;
    this.#agents = agents;
    this.#computer = computer;
  }

  /** Reads the event stream until it ends. */
  async listen(): Promise<void> {
    const stream = await this.request(RUNTIME_PATHS.events);
    let text = "";
    for await (const piece of stream.body?.pipeThrough(new TextDecoderStream()) ?? []) {
      const records = (text + piece).split("\n\n");
      text = records.pop() ?? "";
      for (const record of records) {
        const event: AgentEvent = JSON.parse(record.replace(/^data: /, ""));
        this.events.push(event);
        for (const listener of this.#listeners) listener(event);
      }
    }
  }

  /** Allows every permission request from now on. */
  allowAll(): void {
    this.#listeners.add((event) => {
      if (event.type === "permission.asked") void this.replyToPermission(event, "once");
    });
  }

  /** Resolves with the `count`-th event of that type, waiting for it if necessary. */
  async waitForEvent<Type extends EventType>(type: Type, count = 1): Promise<EventOf<Type>> {
    const isWanted = (event: AgentEvent): event is EventOf<Type> => event.type === type;
    for (;;) {
      const found = this.events.filter(isWanted)[count - 1];
      if (found) return found;
      await new Promise<void>((resolve) => {
        const listener = () => {
          this.#listeners.delete(listener);
          resolve();
        };
        this.#listeners.add(listener);
      });
    }
  }

  prompt(text: string): Promise<Response> {
    return this.request(RUNTIME_PATHS.prompt(this.id), { parts: [{ type: "text", text }] });
  }

  /** Sends a message, waits for the turn to end and returns the agent's last text. */
  async promptForReply(text: string): Promise<string> {
    const turns = this.events.filter(({ type }) => type === "session.idle").length;
    await this.prompt(text);
    await this.waitForEvent("session.idle", turns + 1);
    return this.texts.at(-1) ?? "";
  }

  replyToPermission({ properties }: EventOf<"permission.asked">, reply: PermissionReply): Promise<Response> {
    return this.request(RUNTIME_PATHS.permissionReply(properties.id), { reply });
  }

  async request(path: string, body?: object): Promise<Response> {
    const outgoing = new Request(`http://platform${path}`, body && { method: "POST", body: JSON.stringify(body) });
    return this.#agents.handleRequest(this.#computer, path.replace(/\?.*/, ""), outgoing);
  }

  get messages(): readonly RuntimeMessage[] {
    return this.#agents.history(this.id);
  }

  get tools(): readonly RuntimeToolPart[] {
    return this.messages.flatMap(({ parts }) => parts.filter((part) => part.type === "tool"));
  }

  /** The text parts of the agent's messages. */
  get texts(): readonly string[] {
    const replies = this.messages.filter(({ info }) => info.role === "assistant");
    return replies.flatMap(({ parts }) => parts.flatMap((part) => (part.type === "text" ? part.text : [])));
  }
}
