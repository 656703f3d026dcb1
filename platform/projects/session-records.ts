import { z } from "zod";
import type { OpenCollection } from "../records/collection";
import type { Project } from "./project-records";

const sessionSchema = z.object({
  sessionId: z.string(),
  projectId: z.string(),
  /** The only user who can access the thread. If missing, that is the project's owner. */
  ownerId: z.string().optional(),
  /** The title that the agent derives from the first message; empty until then. */
  title: z.string(),
  /** The name set by the user. */
  customName: z.string().nullable(),
  agentName: z.string(),
  origin: z.enum(["user", "trigger", "schedule", "system"]),
  metadata: z.record(z.string(), z.unknown()),
  /** True for a session started ahead of use; it is hidden until a new thread claims it. */
  isWarm: z.boolean(),
  /** The first prompt, cleared once it has been delivered to the agent. */
  initialPrompt: z.string().nullable(),
  computerId: z.string().nullable(),
  /** The session id in the agent runtime. */
  conversationId: z.string().nullable(),
  /** Set while the thread's data is being deleted, which a restart can interrupt. */
  isDeleted: z.boolean().optional(),
  createdAt: z.string(),
  updatedAt: z.string(),
});

/** One thread of a bot. */
export type Session = z.infer<typeof sessionSchema>;

export type NewSession = Pick<Session, "projectId" | "agentName"> &
  Partial<Pick<Session, "sessionId" | "ownerId" | "customName" | "origin" | "metadata" | "isWarm" | "initialPrompt">>;

export function sessionOwnerId(session: Session, project: Project): string {
  return session.ownerId ?? project.ownerId;
}

/** Unless stated otherwise, these methods ignore deleted sessions. */
export interface SessionRecords {
  /** Returns all sessions, including deleted ones whose data still exists. */
  all(): Session[];
  ofProject(projectId: string): Session[];
  find(sessionId: string): Session | undefined;
  add(wanted: NewSession): Session;
  /** Returns undefined if the session no longer exists. */
  change(sessionId: string, changes: (current: Session) => Partial<Session>): Session | undefined;
  markDeleted(sessionId: string): void;
  /** Removes the record. Call this after the session's data was deleted. */
  remove(sessionId: string): void;
}

export function openSessionRecords(records: OpenCollection): SessionRecords {
  const sessions = records("sessions", sessionSchema);
  /** An index of session ids: listing a user's projects would otherwise scan all sessions once per project. */
  const byProject = new Map<string, Set<string>>();
  for (const session of sessions.values()) index(session);
  const find = (sessionId: string) => {
    const session = sessions.get(sessionId);
    return session?.isDeleted ? undefined : session;
  };
  return {
    all: () => sessions.values(),
    ofProject: (projectId) => [...(byProject.get(projectId) ?? [])].flatMap((sessionId) => find(sessionId) ?? []),
    find,
    add(wanted) {
      const now = new Date().toISOString();
      const session: Session = {
        sessionId: crypto.randomUUID(),
        title: "",
        customName: null,
        origin: "user",
        metadata: {},
        isWarm: false,
        initialPrompt: null,
        computerId: null,
        conversationId: null,
        createdAt: now,
        updatedAt: now,
        ...wanted,
      };
      sessions.put(session.sessionId, session);
      index(session);
      return session;
    },
    change(sessionId, changes) {
      const session = find(sessionId);
      if (!session) return undefined;
      const changed = { ...session, ...changes(session) };
      sessions.put(sessionId, changed);
      return changed;
    },
    markDeleted(sessionId) {
      const session = find(sessionId);
      if (session) sessions.put(sessionId, { ...session, isDeleted: true });
    },
    remove(sessionId) {
      const session = sessions.get(sessionId);
      if (!session) return;
      sessions.remove(sessionId);
      byProject.get(session.projectId)?.delete(sessionId);
    },
  };

  function index({ projectId, sessionId }: Session): void {
    const known = byProject.get(projectId) ?? new Set();
    byProject.set(projectId, known.add(sessionId));
  }
}
