import { ignored } from "@shared/errors/ignored";
import type { AgentEvent } from "@shared/runtime/events";
import { type Context, Hono } from "hono";
import { z } from "zod";
import { readJson } from "../server/json-body";
import type { Agent } from "./agent";

/** The agents of one computer, as the runtime's routes see them. */
export interface RuntimeAgents {
  readonly all: readonly Agent[];
  /** Opens the computer's event stream, starting with the events in `first`. */
  listen(first: readonly AgentEvent[]): Response;
  /** Delivers a prompt to the agent, or returns an error response. */
  prompt(agent: Agent, request: Prompt): Response;
}

export type Prompt = z.infer<typeof promptRequest>;

const model = z.object({ providerID: z.string(), modelID: z.string() });
const textPart = z.object({ type: z.literal("text"), text: z.string(), synthetic: z.boolean().optional() });
const filePart = z.object({
  type: z.literal("file"),
  mime: z.string(),
  url: z.string(),
  filename: z.string().optional(),
});
const promptRequest = z.object({ parts: z.array(z.union([textPart, filePart])).min(1), model: model.optional() });
const revertRequest = z.object({ messageID: z.string() });
const permissionReply = z.object({ reply: z.enum(["once", "always", "reject"]) });
const questionReply = z.object({ answers: z.array(z.array(z.string())) });
const logLine = z.object({
  service: z.string(),
  level: z.string(),
  message: z.string(),
  extra: z.unknown().optional(),
});

const MESSAGES_LISTED = 200;

/** The routes of the session protocol. The computer's agents are passed with each request as Hono bindings. */
export const sessionProtocol = new Hono<{ Bindings: RuntimeAgents }>()
  .get("/global/event", ({ env }) =>
    env.listen([{ type: "server.connected", properties: {} }, ...catchUpEvents(env.all)]),
  )
  .post("/session/:id/prompt", async (context) =>
    context.env.prompt(agentOf(context), promptRequest.parse(await readJson(context.req))),
  )
  .get("/session/:id/messages", (context) => {
    const limit = Number(context.req.query("limit")) || MESSAGES_LISTED;
    return context.json(agentOf(context).conversation.messages.slice(-limit));
  })
  .post("/session/:id/abort", async (context) => {
    await agentOf(context).stop();
    return context.json({});
  })
  .post("/session/:id/revert", async (context) => {
    const { messageID } = revertRequest.parse(await readJson(context.req));
    const { isWorking, conversation } = agentOf(context);
    if (isWorking) throw new RouteError(409, "Wait until the turn has ended");
    if (!conversation.revert(messageID)) throw new RouteError(404, "That message is not in this conversation");
    return context.json({});
  })
  .post("/session/:id/unrevert", (context) => {
    agentOf(context).conversation.unrevert();
    return context.json({});
  })
  .post("/session/:id/summarize", async (context) => {
    const wanted = model.safeParse(
      await readJson(context.req).catch(ignored("without a body, the default model is used")),
    ).data;
    if (!agentOf(context).summarize(wanted)) throw new RouteError(409, "Wait until the turn has ended");
    return context.json({});
  })
  .post("/permission/:id/reply", async (context) => {
    const { reply } = permissionReply.parse(await readJson(context.req));
    return respondToRequest(context, ({ requests }) => requests.decide(context.req.param("id"), reply));
  })
  .get("/question", ({ env, json }) => json(env.all.flatMap(({ requests }) => requests.questions)))
  .post("/question/:id/reply", async (context) => {
    const { answers } = questionReply.parse(await readJson(context.req));
    return respondToRequest(context, ({ requests }) => requests.answer(context.req.param("id"), answers));
  })
  .post("/question/:id/reject", (context) =>
    respondToRequest(context, ({ requests }) => requests.answer(context.req.param("id"), undefined)),
  )
  .post("/log", async (context) => {
    const { service, level, message, extra } = logLine.parse(await readJson(context.req));
    if (level === "error" || level === "warn") console.warn(`[${service}] ${message}`, extra ?? "");
    return context.json({});
  })
  .notFound((context) => context.json({ message: "Nothing here" }, 404))
  .onError((error, context) => {
    if (error instanceof RouteError) return context.json({ message: error.message }, error.status);
    if (error instanceof z.ZodError || error instanceof SyntaxError) {
      return context.json({ message: "The request can't be read" }, 400);
    }
    throw error;
  });

class RouteError extends Error {
  readonly status: 404 | 409;

  constructor(status: 404 | 409, message: string) {
    super(message);
    this.status = status;
  }
}

type RouteContext = Context<{ Bindings: RuntimeAgents }>;

function agentOf({ env, req }: RouteContext): Agent {
  const agent = env.all.find(({ conversation }) => conversation.id === req.param("id"));
  if (!agent) throw new RouteError(404, "There is no such conversation");
  return agent;
}

function respondToRequest({ env, json }: RouteContext, settle: (agent: Agent) => boolean): Response {
  if (!env.all.some(settle)) throw new RouteError(404, "That request is no longer waiting");
  return json({});
}

/**
 * The events that bring a new subscriber up to date: busy sessions and pending requests. A turn that is waiting for a
 * permission is not reported as busy.
 */
function catchUpEvents(agents: readonly Agent[]): AgentEvent[] {
  return agents.flatMap(({ conversation, isWorking, requests }) => {
    const sessionID = conversation.id;
    const status: AgentEvent = { type: "session.status", properties: { sessionID, status: { type: "busy" } } };
    return isWorking && !requests.isWaitingForPermission ? [status, ...requests.askedEvents] : requests.askedEvents;
  });
}
