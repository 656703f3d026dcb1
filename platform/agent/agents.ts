import { join } from "node:path";
import type { RuntimeMessage, RuntimeMessageInfo } from "@shared/runtime/messages";
import { z } from "zod";
import type { Computer, Computers, RuntimeRoutes } from "../computer/computer";
import type { Outbox } from "../outbox/outbox";
import type { Platform, Service } from "../platform";
import { Agent, agentRecord } from "./agent";
import { INTERRUPTED, newId } from "./conversation";
import { EventStreams } from "./event-streams";
import { openLibrary } from "./library/library";
import { type Prompt, type RuntimeAgents, sessionProtocol } from "./routes";
import { openToolbox } from "./tools/toolbox";
import { openWeb } from "./web";

/** What the platform tells an agent about the bot it works for; asked anew for every turn. */
export interface AgentSettings {
  readonly botName: string;
  /** The bot's instructions. */
  readonly instructions: string;
  readonly agentName: string;
  /** With its provider in front, like "zendrel/swift". */
  readonly model: string;
  /** All models that a message may ask for, written like `model`; without it any will do. */
  readonly models?: readonly string[];
  /** Whether pages that the bot shows may reach the thread. */
  readonly showsPages: boolean;
  /** The other bots of the same person, for handing work over. The text already says which bot it comes from. */
  readonly colleagues: readonly { readonly name: string; readonly hand: (text: string) => Promise<void> }[];
}

/** A conversation to be opened on a computer. */
export interface NewConversation {
  readonly computerId: string;
  readonly settings: () => AgentSettings;
  /** Called when the conversation has found its title. */
  readonly onTitle: (title: string) => void;
  /** Called with each reply that is complete, and so has its cost. */
  readonly onReply: (reply: RuntimeMessageInfo) => void;
}

/**
 * The agents of all computers: their conversations, kept on disk, and what they answer on the runtime's address. As a
 * service they also answer for the small web site that stands for the web here.
 */
export interface Agents extends Service {
  /** Opens a conversation, or takes one up again after a restart, and answers its runtime session id. */
  open(sessionID: string | undefined, conversation: NewConversation): string;
  /** Sends a message as the person would; used for a session's `initial_prompt`. */
  prompt(sessionID: string, text: string): void;
  isWorking(sessionID: string): boolean;
  /** The conversation, oldest first, also while the computer sleeps. */
  history(sessionID: string): readonly RuntimeMessage[];
  /** Ends what it does and deletes the conversation. */
  remove(sessionID: string): Promise<void>;
  readonly routes: RuntimeRoutes;
  stop(): Promise<void>;
}

/** Faults that a test may switch on. */
const agentFaults = z.object({
  /** Milliseconds between two words; 0 says everything at once. */
  pace: z.number().min(0).catch(20),
  /** Ends all event streams and refuses new ones, or lets nothing through them. */
  eventStream: z.enum(["cut", "silent"]).optional().catch(undefined),
  /** Refuses each message with this status. */
  refusePrompt: z.number().int().min(400).max(599).optional().catch(undefined),
  /** Lets the runtime die as soon as it has stored a message. */
  dieAfterPrompt: z.boolean().catch(false),
});

/** `outbox` takes what the bots send to somebody. */
export function openAgents(platform: Platform, computers: Computers, outbox: Outbox): Agents {
  const faults = () => agentFaults.parse(platform.faults.inForce);
  const isRunning = (computerId: string) => computers.byId(computerId)?.state === "running";
  const streams = new EventStreams(() => faults().eventStream, isRunning);
  const library = openLibrary(platform.address);
  const records = platform.records("conversations", agentRecord);
  const openings = new Map<string, NewConversation>();
  const agents = new Map<string, Agent>();
  const world = {
    folder: join(platform.folder, "conversations"),
    records,
    library,
    toolbox: openToolbox(outbox, library, openWeb(computers, library)),
    pause: () => faults().pace,
    computer: computers.byId,
    opening: (sessionID: string) => openings.get(sessionID),
    tell: streams.tell.bind(streams),
  };

  return {
    open(sessionID, conversation) {
      const id = sessionID ?? newId("ses");
      openings.set(id, conversation);
      if (!records.get(id)) records.put(id, { id, computerId: conversation.computerId, title: null, allowed: [] });
      return id;
    },
    prompt(sessionID, text) {
      const agent = find(sessionID);
      if (!agent) throw new Error(`There is no conversation ${sessionID}`);
      agent.prompt({ parts: [{ type: "text", text }] }, false);
    },
    isWorking: (sessionID) => agents.get(sessionID)?.isWorking ?? false,
    history: (sessionID) => find(sessionID)?.conversation.messages ?? [],
    async remove(sessionID) {
      const agent = find(sessionID);
      agents.delete(sessionID);
      openings.delete(sessionID);
      records.remove(sessionID);
      await agent?.stop();
      agent?.conversation.delete();
    },
    routes: (computer, path, request) => answer(computer, path, request),
    host: (hostName) => (hostName === library.hostName ? library.answer : undefined),
    async stop() {
      await Promise.all([...agents.values()].map((agent) => agent.stop(INTERRUPTED)));
      streams.stop();
    },
  };

  async function answer({ id }: Computer, path: string, request: Request): Promise<Response> {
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
      agent.tellOfRefusal("Refused on purpose");
      return Response.json({ message: "Refused on purpose" }, { status: refusePrompt });
    }
    const info = agent.prompt(request);
    if (dieAfterPrompt) {
      streams.close(agent.computerId);
      void agent.stop(INTERRUPTED);
    }
    return Response.json(info);
  }

  /** An agent is made when it is first needed: opening a conversation reads all of it. */
  function find(sessionID: string): Agent | undefined {
    const record = records.get(sessionID);
    const agent = agents.get(sessionID) ?? (record && new Agent(record, world));
    if (agent) agents.set(sessionID, agent);
    return agent;
  }
}
