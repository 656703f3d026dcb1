import { setTimeout as wait } from "node:timers/promises";
import { Hono, type MiddlewareHandler } from "hono";
import { z } from "zod";
import type { Agents } from "../agent/agents";
import { jsonBody } from "../server/json-body";
import type { InProject } from "./project-routes";
import type { Session, SessionRecords } from "./session-records";
import type { SessionStarts } from "./session-starts";
import { compactTranscript, savedTranscript } from "./transcripts";

interface InSession {
  Variables: InProject["Variables"] & { session: Session };
}

const LONGEST_WAIT_MS = 30_000;

const name = z.string().trim().min(1).max(200);
const metadata = z.record(z.string(), z.unknown());

const newSession = z.object({
  name: name.optional(),
  agent_name: z.string().optional(),
  initial_prompt: z.string().optional(),
  metadata: metadata.default({}),
});

const sessionChanges = z.object({ name: name.optional(), metadata: metadata.optional() });

const transcriptQuery = z.object({
  shape: z.string().optional(),
  before: z.string().optional(),
  limit: z.coerce.number().int().min(1).max(1000).catch(200),
  chars: z.coerce.number().int().min(1).catch(5000),
});

/** A session of the project that the request names; a warm one exists for nobody yet. */
function requireSession(sessions: SessionRecords): MiddlewareHandler<InSession> {
  return async (context, next) => {
    const session = sessions.find(context.req.param("sessionId") ?? "");
    const isKnown = session && !session.isWarm && session.projectId === context.var.project.projectId;
    if (!isKnown) return context.json({ message: "There is no such session", code: "session_not_found" }, 404);
    context.set("session", session);
    return next();
  };
}

export function sessionRoutes(sessions: SessionRecords, starts: SessionStarts, agents: Agents): Hono<InSession> {
  const routes = new Hono<InSession>();
  const all = "/projects/:projectId/sessions";
  const one = `${all}/:sessionId` as const;

  routes.get(all, (context) => {
    const { project, person } = context.var;
    const visible = sessions.ofProject(project.projectId).filter(({ isWarm }) => !isWarm);
    return context.json(visible.map((session) => describe(session, person)));
  });

  routes.post(all, jsonBody(newSession), (context) => {
    const { project, person } = context.var;
    const { name, agent_name: agentName, initial_prompt, metadata } = context.req.valid("json");
    const refusal = undeclared(agentName, project.agent.name);
    if (refusal) return context.json(refusal, 400);
    const session = starts.begin({
      projectId: project.projectId,
      agentName: project.agent.name,
      customName: name ?? null,
      initialPrompt: initial_prompt ?? null,
      metadata,
    });
    return context.json(describe(session, person), 201);
  });

  /** Keeps one session ready for the next new thread of a project. */
  routes.post(`${all}/warm`, jsonBody(z.object({ exclude_session_id: z.string().optional() })), (context) => {
    const { project, person } = context.var;
    const { exclude_session_id: excluded } = context.req.valid("json");
    const ready = sessions
      .ofProject(project.projectId)
      .find(({ isWarm, sessionId }) => isWarm && sessionId !== excluded);
    const session =
      ready ?? starts.begin({ projectId: project.projectId, agentName: project.agent.name, isWarm: true });
    return context.json({ session: describe(session, person), reused: ready !== undefined });
  });

  /** Gives a warm session to a thread; only the first who asks gets it. */
  const claim = z.object({ session_id: z.string(), agent_name: z.string().optional() });
  routes.post(`${all}/warm/claim`, jsonBody(claim), (context) => {
    const { project, person } = context.var;
    const { session_id: sessionId, agent_name: agentName } = context.req.valid("json");
    const refusal = undeclared(agentName, project.agent.name);
    if (refusal) return context.json(refusal, 400);
    const warm = sessions.find(sessionId);
    if (!warm?.isWarm || warm.projectId !== project.projectId) {
      return context.json({ message: "That session is taken", code: "session_taken" }, 409);
    }
    const now = new Date().toISOString();
    const claimed = sessions.change(sessionId, { isWarm: false, createdAt: now, updatedAt: now }) ?? warm;
    return context.json(describe(claimed, person));
  });

  routes.use(`${one}/*`, requireSession(sessions));

  routes.get(one, (context) => context.json(describe(context.var.session, context.var.person)));

  routes.patch(one, jsonBody(sessionChanges), (context) => {
    const { session, person } = context.var;
    const { name, metadata } = context.req.valid("json");
    const changed = sessions.change(session.sessionId, {
      customName: name ?? session.customName,
      metadata: { ...session.metadata, ...metadata },
    });
    return context.json(describe(changed ?? session, person));
  });

  routes.delete(one, async (context) => {
    const { session } = context.var;
    await starts.remove(session);
    sessions.remove(session.sessionId);
    return context.json({});
  });

  /** Starts the session and answers when it is ready, or when the caller has waited long enough. */
  routes.post(`${one}/start`, async (context) => {
    const { sessionId } = context.var.session;
    const waitMs = Math.min(Number(context.req.query("wait_ms")) || 0, LONGEST_WAIT_MS);
    const failure = starts.start(context.var.session).then(
      () => undefined,
      (problem: unknown) => (problem instanceof Error ? problem.message : String(problem)),
    );
    const reason = await Promise.race([failure, wait(waitMs, undefined, { ref: false })]);
    const session = sessions.find(sessionId);
    if (!session) return context.json({ message: "There is no such session", code: "session_not_found" }, 404);
    const isReady = starts.statusOf(session) === "running";
    return context.json({
      stage: reason === undefined ? (isReady ? "ready" : "starting") : "failed",
      retriable: true,
      reason,
      sandbox: { external_id: session.computerId },
      opencode_session_id: session.conversationId,
    });
  });

  const startInBackground = (session: Session) =>
    starts.start(session).catch((problem) => console.error(`[platform] session ${session.sessionId}:`, problem));

  routes.post(`${one}/wake`, (context) => {
    void startInBackground(context.var.session);
    return context.json(describe(context.var.session, context.var.person));
  });

  routes.post(`${one}/stop`, async (context) => {
    await starts.stop(context.var.session);
    return context.json(describe(context.var.session, context.var.person));
  });

  routes.post(`${one}/restart`, async (context) => {
    await starts.stop(context.var.session);
    void startInBackground(context.var.session);
    return context.json(describe(context.var.session, context.var.person));
  });

  routes.get(`${one}/transcript`, (context) => {
    const { shape, before, limit, chars } = transcriptQuery.parse(context.req.query());
    const { conversationId } = context.var.session;
    const history = conversationId ? agents.history(conversationId) : [];
    return context.json(
      shape === "sync" ? savedTranscript(history, limit, before) : compactTranscript(history, limit, chars),
    );
  });

  return routes;

  function describe(session: Session, person: InSession["Variables"]["person"]): object {
    return {
      session_id: session.sessionId,
      project_id: session.projectId,
      name: session.title,
      custom_name: session.customName,
      status: starts.statusOf(session),
      created_at: session.createdAt,
      updated_at: session.updatedAt,
      origin: session.origin,
      agent_name: session.agentName,
      metadata: session.metadata,
      opencode_session_id: session.conversationId,
      is_owner: true,
      created_by: person.userId,
      owner_name: person.account.name,
      owner_email: person.email,
    };
  }
}

function undeclared(asked: string | undefined, declared: string): { message: string; code: string } | undefined {
  if (!asked || asked === declared) return undefined;
  return { message: `The agent "${asked}" is not declared in this project`, code: "agent_not_declared" };
}
