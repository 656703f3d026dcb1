import { Hono, type MiddlewareHandler } from "hono";
import type { SignedIn } from "../accounts/signed-in";
import type { Agents } from "../agent/agents";
import type { Computers } from "../computer/computer";
import type { Platform, Service } from "../platform";
import type { Ledger } from "../usage/ledger";
import { openProjectRecords } from "./project-records";
import { type InProject, projectRoutes, requireProject } from "./project-routes";
import { openSessionRecords } from "./session-records";
import { sessionRoutes } from "./session-routes";
import { sessionStarts } from "./session-starts";
import { warmSessionRoutes } from "./warm-session-routes";

export interface Projects extends Service {
  /** The access check, for routes that name a `:projectId` outside `/projects`. */
  readonly requireProject: MiddlewareHandler<InProject>;
}

/**
 * The service for bots and their threads. Its access check also covers the routes that later services mount below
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
    requireProject: requireProject(projects),
    // A sleeping computer answers nobody, and only someone with access to its project can wake it.
    async removeMember(userId, ownerId) {
      const inAccount = projects.ofUser(ownerId).flatMap(({ projectId }) => sessions.ofProject(projectId));
      await Promise.all(inAccount.filter((session) => session.ownerId === userId).map(starts.stop));
    },
    async eraseUser(userId) {
      const projectIds = projects
        .all()
        .filter(({ ownerId }) => ownerId === userId)
        .map(({ projectId }) => projectId);
      const erased = sessions
        .all()
        .filter(({ ownerId, projectId }) => ownerId === userId || projectIds.includes(projectId));
      await Promise.all(erased.map(starts.remove));
      return projectIds;
    },
  };
}
