import { Hono, type MiddlewareHandler } from "hono";
import { belongsToAccount } from "../accounts/memberships";
import type { SignedIn } from "../accounts/signed-in";
import type { User, Users } from "../accounts/users";
import type { Agents } from "../agent/agents";
import type { Computers } from "../computer/computer";
import type { ConnectorGrant } from "../connectors/bot-connectors";
import type { Platform, Service } from "../platform";
import { commitRoutes } from "./commit-routes";
import { openProjectRecords, type Project } from "./project-records";
import { type InProject, projectRoutes, requireProject } from "./project-routes";
import { openRoomSeats, type RoomSeats } from "./room-seats";
import { type NewSession, openSessionRecords, type Session, sessionOwnerId } from "./session-records";
import { sessionRoutes } from "./session-routes";
import { type BotServices, sessionStarts } from "./session-starts";
import { type UnattendedRuns, unattendedRuns } from "./unattended-runs";
import { warmSessionRoutes } from "./warm-session-routes";

/** A session with the data of its project that other services need. */
export interface Thread extends Pick<Session, "projectId" | "computerId" | "conversationId" | "title"> {
  readonly ownerId: string;
  readonly botName: string;
}

export interface Projects extends Service {
  /** Returns undefined if the thread or its bot was deleted, or if its owner has left the bot's account. */
  findThread(sessionId: string): Thread | undefined;
  /** Returns the metadata that clients have stored for a thread. */
  metadataOf(sessionId: string): Readonly<Record<string, unknown>>;
  /** Returns the id of the user's own thread of this bot whose id starts with `idPrefix`. */
  findOwnThread(projectId: string, user: User, idPrefix: string): string | undefined;
  /** The access check, for routes that name a `:projectId` outside `/projects`. */
  readonly requireProject: MiddlewareHandler<InProject>;
  /** Whether the user may use this bot: the bot exists and the user belongs to its account. */
  isBotAccessibleTo(projectId: string, userId: string): boolean;
  readonly unattended: UnattendedRuns;
  /** Creates a thread, starts its computer in the background and returns its id. */
  startThread(thread: NewSession): string;
  /** Returns undefined unless the project is in an account that the user belongs to. */
  findForUser(projectId: string, user: User): Project | undefined;
  /** Returns the bot's name; undefined if there is no such bot. */
  nameOf(projectId: string): string | undefined;
  /** Returns the connectors that the bot may use; none for a deleted bot. */
  connectorGrantOf(projectId: string): ConnectorGrant;
  /** Returns the owner of the bot's account, also for a deleted bot. */
  ownerIdOf(projectId: string): string | undefined;
  readonly roomSeats: RoomSeats;
}

/**
 * The service for bots and their threads. Its access check also covers the routes that later services mount below
 * `/projects/:projectId`.
 */
export function openProjects(
  { records }: Platform,
  computers: Computers,
  agents: Agents,
  services: BotServices,
  users: Pick<Users, "byId">,
): Projects {
  const projects = openProjectRecords(records, services.audit);
  const sessions = openSessionRecords(records);
  const isSessionAccessible = (sessionId: string) => findThread(sessionId) !== undefined;
  const starts = sessionStarts(projects, sessions, computers, agents, services, isSessionAccessible);
  const api = new Hono<SignedIn>();
  api.route("/", projectRoutes(projects, sessions, starts, services));
  api.route("/", warmSessionRoutes(sessions, starts));
  api.route("/", sessionRoutes(sessions, starts, agents, services));
  api.route("/", commitRoutes(services.workspaces));
  return {
    api,
    findThread,
    metadataOf: (sessionId) => sessions.find(sessionId)?.metadata ?? {},
    findOwnThread(projectId, { userId }, idPrefix) {
      const project = projects.find(projectId);
      return sessions
        .ofProject(projectId)
        .filter((session) => !session.isWarm && project && sessionOwnerId(session, project) === userId)
        .find(({ sessionId }) => sessionId.startsWith(idPrefix))?.sessionId;
    },
    isBotAccessibleTo,
    unattended: unattendedRuns(sessions, starts, agents, isSessionAccessible),
    startThread: (thread) => starts.startSession(thread).sessionId,
    requireProject: requireProject(projects),
    findForUser(projectId, user) {
      const project = projects.find(projectId);
      return project && belongsToAccount(user, project.ownerId) ? project : undefined;
    },
    nameOf(projectId) {
      const project = projects.find(projectId);
      return project?.isArchived ? undefined : project?.name;
    },
    connectorGrantOf(projectId) {
      const project = projects.find(projectId);
      return !project || project.isArchived ? "none" : project.agent.connectors;
    },
    ownerIdOf: (projectId) => projects.find(projectId)?.ownerId,
    roomSeats: openRoomSeats(projects, sessions, starts, computers, isBotAccessibleTo),
    // Putting the computers to sleep suffices: a sleeping computer serves no requests, and only people with access to
    // the project can wake it.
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
      await Promise.all(
        projects
          .all()
          .map(({ projectId, ownerId }) =>
            services.workspaces.erase(projectId, ownerId === userId ? undefined : userId),
          ),
      );
      return projectIds;
    },
  };

  function isBotAccessibleTo(projectId: string, userId: string): boolean {
    const project = projects.find(projectId);
    const user = users.byId(userId);
    return Boolean(project && !project.isArchived && user && belongsToAccount(user, project.ownerId));
  }

  function findThread(sessionId: string): Thread | undefined {
    const session = sessions.find(sessionId);
    const project = session && projects.find(session.projectId);
    if (!session || !project || project.isArchived) return undefined;
    const { projectId, computerId, conversationId, customName, title } = session;
    const ownerId = sessionOwnerId(session, project);
    const owner = users.byId(ownerId);
    if (!owner || !belongsToAccount(owner, project.ownerId)) return undefined;
    return { projectId, computerId, conversationId, title: customName ?? title, ownerId, botName: project.name };
  }
}
