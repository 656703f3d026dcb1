import { setTimeout as wait } from "node:timers/promises";
import { reasonOf } from "@shared/errors/reason";
import { type Context, Hono, type MiddlewareHandler } from "hono";
import { z } from "zod";
import type { User } from "../accounts/users";
import type { Agents } from "../agent/agents";
import { describeAuditEvent } from "../audit/audit-trail";
import { jsonBody } from "../server/json-body";
import { describeSession } from "./describe-session";
import { type InProject, requireAgent } from "./project-routes";
import { type Session, type SessionRecords, sessionOwnerId } from "./session-records";
import type { BotServices, SessionStarts } from "./session-starts";
import { compactTranscript, savedTranscript } from "./transcripts";

interface InSession {
  Variables: InProject["Variables"] & { session: Session };
}

const MAX_WAIT_MS = 30_000;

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

/**
 * Middleware that loads the session named in the path. Warm sessions and those of other projects or users yield 404.
 */
function requireSession(sessions: SessionRecords): MiddlewareHandler<InSession> {
  return async (context, next) => {
    const session = sessions.find(context.req.param("sessionId") ?? "");
    const { project, user } = context.var;
    const isKnown =
      session?.projectId === project.projectId && !session.isWarm && sessionOwnerId(session, project) === user.userId;
    if (!isKnown) return context.json({ message: "There is no such session", code: "session_not_found" }, 404);
    context.set("session", session);
    return next();
  };
}

export function sessionRoutes(
  sessions: SessionRecords,
  starts: SessionStarts,
  agents: Agents,
  { audit, isSharedInRoom }: Pick<BotServices, "audit" | "isSharedInRoom">,
): Hono<InSession> {
  const routes = new Hono<InSession>();
  const all = "/projects/:projectId/sessions";
  const one = `${all}/:sessionId` as const;

  routes.get(all, (context) => {
    const { project, user } = context.var;
    const visible = sessions
      .ofProject(project.projectId)
      .filter((session) => !session.isWarm && sessionOwnerId(session, project) === user.userId);
    return context.json(visible.map((session) => describeWithStatus(session, user)));
  });

  routes.post(all, jsonBody(newSession), (context) => {
    const { project, user } = context.var;
    const { name, agent_name: agentName = "", initial_prompt, metadata } = context.req.valid("json");
    const session = starts.startSession({
      projectId: project.projectId,
      ownerId: user.userId,
      agentName: requireAgent(project, agentName || project.agent.name).name,
      customName: name ?? null,
      initialPrompt: initial_prompt ?? null,
      metadata,
    });
    return context.json(describeWithStatus(session, user), 201);
  });

  routes.use(`${one}/*`, requireSession(sessions));

  routes.get(one, (context) => context.json(describeWithStatus(context.var.session, context.var.user)));

  routes.patch(one, jsonBody(sessionChanges), (context) => {
    const { session, user } = context.var;
    const { name, metadata } = context.req.valid("json");
    const changed = sessions.change(session.sessionId, (current) => ({
      customName: name ?? current.customName,
      metadata: { ...current.metadata, ...metadata },
    }));
    return context.json(describeWithStatus(changed ?? session, user));
  });

  routes.delete(one, async (context) => {
    await starts.remove(context.var.session);
    return context.json({});
  });

  /** Starts the session and responds when it is ready, or after `wait_ms`. */
  routes.post(`${one}/start`, async (context) => {
    const { sessionId } = context.var.session;
    const waitMs = Math.min(Number(context.req.query("wait_ms")) || 0, MAX_WAIT_MS);
    const failure = starts.start(context.var.session).then(() => undefined, reasonOf);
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

  /** Responds immediately; clients see the session's status change in the list. */
  const startInBackground = (context: Context<InSession>) => {
    const { session, user } = context.var;
    starts.startUnattended(session);
    return context.json(describeWithStatus(sessions.find(session.sessionId) ?? session, user));
  };

  routes.post(`${one}/wake`, startInBackground);

  routes.post(`${one}/stop`, async (context) => {
    await starts.stop(context.var.session);
    return context.json(describeWithStatus(context.var.session, context.var.user));
  });

  routes.post(`${one}/restart`, async (context) => {
    await starts.stop(context.var.session);
    return startInBackground(context);
  });

  routes.get(`${one}/transcript`, (context) => {
    const { shape, before, limit, chars } = transcriptQuery.parse(context.req.query());
    const { conversationId } = context.var.session;
    const history = conversationId ? agents.history(conversationId) : [];
    return context.json(
      shape === "sync" ? savedTranscript(history, limit, before) : compactTranscript(history, limit, chars),
    );
  });

  routes.get(`${one}/audit`, (context) => {
    const { session, project } = context.var;
    const { limit } = transcriptQuery.parse(context.req.query());
    const events = audit.ofThread(session, session.conversationId ? agents.history(session.conversationId) : []);
    return context.json({
      audit_access: true,
      events: events.slice(0, limit).map((event) => describeAuditEvent(event, project.name)),
    });
  });

  return routes;

  function describeWithStatus(session: Session, user: User): object {
    // Any thread can be added to a room later. Clients then warn that others can ask about what is written in it.
    const metadata = isSharedInRoom(session.sessionId) ? { cloud_room: true, ...session.metadata } : session.metadata;
    return describeSession({ ...session, metadata }, starts.statusOf(session), user);
  }
}
