import { Hono } from "hono";
import type { SignedIn } from "../accounts/signed-in";
import type { Agents } from "../agent/agents";
import type { Computers } from "../computer/computer";
import type { Platform, Service } from "../platform";
import type { Ledger } from "../usage/ledger";
import { openProjectRecords } from "./project-records";
import { projectRoutes } from "./project-routes";
import { openSessionRecords, type Session } from "./session-records";
import { sessionRoutes } from "./session-routes";
import { sessionStarts } from "./session-starts";
import { warmSessionRoutes } from "./warm-session-routes";

/** A session, with what other services need to know of its project. */
export interface Thread extends Pick<Session, "projectId" | "computerId" | "conversationId" | "title"> {
  readonly ownerId: string;
  readonly botName: string;
}

export interface Projects extends Service {
  /** Undefined if the thread or its bot was deleted. */
  findThread(sessionId: string): Thread | undefined;
}

/**
 * The service for bots and their threads. Its owner check also covers the routes that later services mount below
 * `/projects/:projectId`.
 */
export function openProjects({ records }: Platform, computers: Computers, agents: Agents, ledger: Ledger): Projects {
  const projects = openProjectRecords(records);
  const sessions = openSessionRecords(records);
  const starts = sessionStarts(projects, sessions, computers, agents, ledger);
  const api = new Hono<SignedIn>();
  api.route("/", projectRoutes(projects, sessions, starts));
  api.route("/", warmSessionRoutes(sessions, starts));
  api.route("/", sessionRoutes(sessions, starts, agents));
  return {
    api,
    findThread(sessionId) {
      const session = sessions.find(sessionId);
      const project = session && projects.find(session.projectId);
      if (!session || !project || project.isArchived) return undefined;
      const { projectId, computerId, conversationId, customName, title } = session;
      const { ownerId, name: botName } = project;
      return { projectId, computerId, conversationId, title: customName ?? title, ownerId, botName };
    },
  };
}
