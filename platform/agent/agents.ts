import { join } from "node:path";
import type { RuntimeMessage } from "@shared/runtime/messages";
import type { PromptRequest } from "@shared/runtime/protocol";
import { z } from "zod";
import type { Computer, Computers, RuntimeRoutes } from "../computer/computer";
import type { Outbox } from "../outbox/outbox";
import type { Platform, Service } from "../platform";
import { Agent, agentRecord } from "./agent";
import { deleteConversation, INTERRUPTED, newId, repliesTo } from "./conversation";
import { EventStreams } from "./event-streams";
import { openLibrary } from "./library/library";
import { type Prompt, type RuntimeAgents, sessionProtocol } from "./routes";
import type { ConversationOptions } from "./settings";
import { openToolbox } from "./tools/toolbox";
import { openWeb } from "./web";

/**
 * The agents of all computers: their persisted conversations and the runtime's HTTP routes. As a service, it also hosts
 * the small site that stands in for the web.
 */
export interface Agents extends Service {
  /** Opens a conversation, or reopens one after a restart, and returns its runtime session id. */
  open(sessionID: string | undefined, options: ConversationOptions): string;
  /** Sends a user message that nobody typed, such as a session's `initial_prompt`. */
  prompt(sessionID: string, text: string, delivery?: PromptDelivery): void;
  /** Sends a prompt. Once the agent has answered it, resolves with the replies to the prompt. */
  promptAndWait(sessionID: string, request: PromptRequest, messageID?: string): Promise<readonly RuntimeMessage[]>;
  /** Stops the agent's turn, as when the user presses Stop. */
  abort(sessionID: string): Promise<void>;
  /** Ends the work on one message. Returns whether this has stopped the agent's turn. */
  abortMessage(sessionID: string, messageID: string): Promise<boolean>;
  isWorking(sessionID: string): boolean;
  /** Whether the agent waits for the user to respond to a request. */
  isAsking(sessionID: string): boolean;
  /** Resolves once the agent has processed all messages. */
  whenIdle(sessionID: string): Promise<void>;
  /** Returns the messages, oldest first. Works even while the computer is asleep. */
  history(sessionID: string): readonly RuntimeMessage[];
  /** Stops the agent and deletes the conversation. */
  remove(sessionID: string): Promise<void>;
  readonly handleRequest: RuntimeRoutes;
  stop(): Promise<void>;
}

interface PromptDelivery {
  /** A message whose id is already in the conversation is ignored. */
  readonly messageID?: string;
  /** Context for the agent that the chat does not show. */
  readonly note?: string | undefined;
}

/** Faults that a test may switch on. */
const agentFaults = z.object({
  /** Milliseconds between two streamed words; 0 streams without delay. */
  pace: z.number().min(0).catch(20),
  /** "cut" closes all event streams and rejects new ones; "silent" keeps them open but sends nothing. */
  eventStream: z.enum(["cut", "silent"]).optional().catch(undefined),
  /** Rejects every prompt with this HTTP status. */
  refusePrompt: z.number().int().min(400).max(599).optional().catch(undefined),
  /** Simulates a runtime crash right after a prompt is stored. */
  dieAfterPrompt: z.boolean().catch(false),
});

/** `outbox` receives the mails that bots send. */
export function openAgents(platform: Platform, computers: Computers, outbox: Outbox): Agents {
  const faults = () => agentFaults.parse(platform.faults.inForce);
  const isRunning = (computerId: string) => computers.byId(computerId)?.state === "running";
  const streams = new EventStreams(() => faults().eventStream, isRunning);
  platform.faults.onChange(() => faults().eventStream === "cut" && streams.closeAll());
  const library = openLibrary(platform.address);
  const records = platform.records("conversations", agentRecord);
  const optionsById = new Map<string, ConversationOptions>();
  const agents = new Map<string, Agent>();
  const dependencies = {
    folder: join(platform.folder, "conversations"),
    records,
    library,
    toolbox: openToolbox(outbox, library, openWeb(computers, library)),
    pause: () => faults().pace,
    computer: computers.byId,
    options: (sessionID: string) => optionsById.get(sessionID),
    emit: streams.emit.bind(streams),
  };

  return {
    open(sessionID, options) {
      const id = sessionID ?? newId("ses");
      optionsById.set(id, options);
      if (!records.get(id)) records.put(id, { id, computerId: options.computerId, title: null, allowed: [] });
      return id;
    },
    prompt(sessionID, text, { messageID, note } = {}) {
      const agent = find(sessionID);
      if (!agent) throw new Error("The thread was deleted");
      if (agent.conversation.messages.some(({ info }) => info.id === messageID)) return;
      const notes = note ? [{ type: "text" as const, text: note, synthetic: true }] : [];
      agent.prompt({ parts: [{ type: "text", text }, ...notes] }, false, messageID);
    },
    async promptAndWait(sessionID, request, messageID) {
      const agent = find(sessionID);
      if (!agent) throw new Error("The thread was deleted");
      if (faults().refusePrompt) throw new Error("Refused on purpose");
      const { id } = agent.prompt(request, true, messageID);
      await agent.waitUntilAnswered(id);
      return repliesTo(id, agent.conversation.messages);
    },
    abort: async (sessionID) => agents.get(sessionID)?.stop(),
    abortMessage: async (sessionID, messageID) => agents.get(sessionID)?.stopMessage(messageID) ?? false,
    isWorking: (sessionID) => agents.get(sessionID)?.isWorking ?? false,
    isAsking: (sessionID) => (agents.get(sessionID)?.requests.askedEvents.length ?? 0) > 0,
    whenIdle: async (sessionID) => agents.get(sessionID)?.waitUntilIdle(),
    history: (sessionID) => find(sessionID)?.conversation.messages ?? [],
    async remove(sessionID) {
      const agent = agents.get(sessionID);
      agents.delete(sessionID);
      optionsById.delete(sessionID);
      records.remove(sessionID);
      await agent?.stop();
      deleteConversation(dependencies.folder, sessionID);
    },
    handleRequest: (computer, path, request) => handleRequest(computer, path, request),
    handlerForHost: (hostName) => (hostName === library.hostName ? library.respond : undefined),
    async stop() {
      await Promise.all([...agents.values()].map((agent) => agent.stop(INTERRUPTED)));
      streams.stop();
    },
  };

  async function handleRequest({ id }: Computer, path: string, request: Request): Promise<Response> {
    const { search } = new URL(request.url);
    const { method, headers } = request;
    const body = method === "GET" || method === "HEAD" ? undefined : await request.text();
    const onComputer: RuntimeAgents = {
      all: records.values().flatMap((record) => (record.computerId === id ? (find(record.id) ?? []) : [])),
      listen: (first) => streams.open(id, first),
      prompt,
    };
    return sessionProtocol.fetch(new Request(`http://runtime${path}${search}`, { method, headers, body }), onComputer);
  }

  function prompt(agent: Agent, request: Prompt): Response {
    const { refusePrompt, dieAfterPrompt } = faults();
    if (refusePrompt) {
      agent.emitPromptRejected("Refused on purpose");
      return Response.json({ message: "Refused on purpose" }, { status: refusePrompt });
    }
    const info = agent.prompt(request);
    if (dieAfterPrompt) {
      streams.close(agent.computerId);
      void agent.stop(INTERRUPTED);
    }
    return Response.json(info);
  }

  /** Agents are created lazily, because creating one loads its whole conversation from disk. */
  function find(sessionID: string): Agent | undefined {
    const record = records.get(sessionID);
    const agent = agents.get(sessionID) ?? (record && new Agent(record, dependencies));
    if (agent) agents.set(sessionID, agent);
    return agent;
  }
}
