import type { AgentEvent } from "@shared/runtime/events";
import { z } from "zod";
import type { Agent } from "./agent";

/** What the routes need of the agents on one computer. */
export interface AgentsOfComputer {
  find(sessionID: string): Agent | undefined;
  all(): readonly Agent[];
  /** A stream of what happens there from now on, beginning with these events. */
  open(first: readonly AgentEvent[]): Response;
  /** Takes the message in the agent's name, or refuses it. */
  prompt(agent: Agent, request: z.infer<typeof promptRequest>): Response;
}

const model = z.object({ providerID: z.string(), modelID: z.string() });
const promptRequest = z.object({
  parts: z
    .array(
      z.discriminatedUnion("type", [
        z.object({ type: z.literal("text"), text: z.string(), synthetic: z.boolean().optional() }),
        z.object({ type: z.literal("file"), mime: z.string(), url: z.string(), filename: z.string().optional() }),
      ]),
    )
    .min(1),
  model: model.optional(),
  agent: z.string().optional(),
});
const revertRequest = z.object({ messageID: z.string() });
const permissionReply = z.object({ reply: z.enum(["once", "always", "reject"]) });
const questionReply = z.object({ answers: z.array(z.array(z.string())) });
const logLine = z.object({ service: z.string(), level: z.string(), message: z.string(), extra: z.unknown() });

const DEFAULT_MESSAGES = 200;

/** Answers a request of the session protocol. */
export async function answerRuntime(path: string, request: Request, agents: AgentsOfComputer): Promise<Response> {
  const [, area, id = "", action] = /^\/([\w-]+)(?:\/([^/]+))?(?:\/([\w-]+))?$/.exec(path) ?? [];
  try {
    if (area === "global" && id === "event") return agents.open(openingEvents(agents.all()));
    if (area === "log") return await log(request);
    if (area === "question" && !id) return Response.json(agents.all().flatMap(({ requests }) => requests.questions));
    if (area === "question" || area === "permission") return await reply(area, id, action, request, agents);
    if (area !== "session" || !action) return refuse(404, "Nothing here");
    const agent = agents.find(decodeURIComponent(id));
    return agent ? await answerSession(agent, action, request, agents) : refuse(404, "No such conversation");
  } catch (problem) {
    if (problem instanceof z.ZodError || problem instanceof SyntaxError) return refuse(400, "The request can't be read");
    throw problem;
  }
}
