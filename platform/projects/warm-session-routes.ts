import { Hono } from "hono";
import { z } from "zod";
import { jsonBody } from "../server/json-body";
import { describeSession } from "./describe-session";
import { type InProject, requireAgent } from "./project-routes";
import { type SessionRecords, sessionOwnerId } from "./session-records";
import type { SessionStarts } from "./session-starts";

const PATH = "/projects/:projectId/sessions/warm";

const request = z.object({ exclude_session_id: z.string().optional() });
const claim = z.object({ session_id: z.string(), agent_name: z.string().optional() });

/** Routes for warm sessions, which are started ahead of use so that a project's next thread opens at once. */
export function warmSessionRoutes(sessions: SessionRecords, starts: SessionStarts): Hono<InProject> {
  const routes = new Hono<InProject>();

  routes.post(PATH, jsonBody(request), (context) => {
    const { project, user } = context.var;
    const { projectId } = project;
    const { exclude_session_id: excluded } = context.req.valid("json");
    const own = sessions.ofProject(projectId).filter((session) => sessionOwnerId(session, project) === user.userId);
    const ready = own.find(({ isWarm, sessionId }) => isWarm && sessionId !== excluded);
    const session =
      ready ?? starts.startSession({ projectId, ownerId: user.userId, agentName: project.agent.name, isWarm: true });
    return context.json({
      session: describeSession(session, starts.statusOf(session), user),
      reused: ready !== undefined,
    });
  });

  /** Only the first claim of a session succeeds. */
  routes.post(`${PATH}/claim`, jsonBody(claim), (context) => {
    const { project, user } = context.var;
    const { session_id: sessionId, agent_name: agentName = project.agent.name } = context.req.valid("json");
    requireAgent(project, agentName);
    const warm = sessions.find(sessionId);
    if (!warm?.isWarm || warm.projectId !== project.projectId || sessionOwnerId(warm, project) !== user.userId) {
      return context.json({ message: "That session is taken", code: "session_taken" }, 409);
    }
    const now = new Date().toISOString();
    const claimed = sessions.change(sessionId, () => ({ isWarm: false, createdAt: now, updatedAt: now })) ?? warm;
    return context.json(describeSession(claimed, starts.statusOf(claimed), user));
  });

  return routes;
}
