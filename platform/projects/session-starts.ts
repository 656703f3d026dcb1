import type { Agents } from "../agent/agents";
import type { AgentSettings, BotAtWork, BotRoutines, Profile } from "../agent/settings";
import type { AuditTrail } from "../audit/audit-trail";
import type { Computer, ComputerFiles, Computers } from "../computer/computer";
import type { BotConnectors, CallingThread } from "../connectors/bot-connectors";
import type { BotTemplate, InstalledItem } from "../marketplace/install";
import type { Push } from "../push/service";
import { grantedSkills } from "../skills/catalog";
import type { SkillLibrary } from "../skills/skill-library";
import type { Ledger } from "../usage/ledger";
import type { Workspaces } from "../workspace/workspaces";
import { hasFeature } from "./features";
import { modelOf, modelsOf } from "./models";
import type { Project, ProjectRecords } from "./project-records";
import { type NewSession, type Session, type SessionRecords, sessionOwnerId } from "./session-records";

export type SessionStatus = "running" | "provisioning" | "stopped" | "failed";

/** The services for data that a bot's threads share or that outlives them. */
export interface BotServices {
  readonly ledger: Ledger;
  readonly audit: AuditTrail;
  readonly push: Pick<Push, "notify">;
  readonly workspaces: Workspaces;
  readonly skillLibraryOf: (userId: string) => SkillLibrary;
  readonly botRoutines: (bot: BotAtWork) => BotRoutines;
  readonly botConnectors: (thread: CallingThread) => BotConnectors;
  /** Returns the template for creating a bot from a marketplace item; undefined if the account has no such item. */
  readonly templateOf: (accountOwnerId: string, itemId: string) => BotTemplate | undefined;
  /** Installs an item of the account's marketplace into a workspace. */
  readonly installItem: (accountOwnerId: string, itemId: string, files: ComputerFiles) => Promise<InstalledItem>;
  /** Publishes a folder of a bot's computer as a site. Resolves to its URL. */
  readonly deployFolder: (projectId: string, computerId: string, folder: string) => Promise<string>;
  /** Whether other people can prompt the session's bot in a room. */
  readonly isSharedInRoom: (sessionId: string) => boolean;
  /** Deletes what a removed bot has in all other services, such as its rooms, secrets and sites. */
  readonly eraseBot: (projectId: string) => Promise<void>;
}

/** Creates, starts and stops the sessions' computers and agents. */
export interface SessionStarts {
  /** Creates a session and starts its computer in the background. */
  startSession(wanted: NewSession): Session;
  /** Starts a session's computer, or joins a start in progress; resolves once its agent is reachable. */
  start(session: Session): Promise<void>;
  /** Like `start`, but does not wait; a failure is logged. */
  startUnattended(session: Session): void;
  statusOf(session: Session): SessionStatus;
  stop(session: Session): Promise<void>;
  /**
   * Deletes the session with its computer, its conversation and its audit events. If this is interrupted, the next
   * start of the platform completes it.
   */
  remove(session: Session): Promise<void>;
}

export function sessionStarts(
  projects: ProjectRecords,
  sessions: SessionRecords,
  computers: Computers,
  agents: Agents,
  {
    ledger,
    audit,
    push,
    workspaces,
    skillLibraryOf,
    botRoutines,
    botConnectors,
    deployFolder,
    installItem,
    isSharedInRoom,
  }: BotServices,
  /** Returns false if the session's bot was deleted, or if its owner has left the bot's account. */
  isSessionAccessible: (sessionId: string) => boolean,
): SessionStarts {
  /** Why each stopped session is not running: its last start failed, or it was stopped. */
  const ends = new Map<string, "failed" | "stopped">();
  for (const session of sessions.all()) {
    if (!session.isDeleted) resume(session);
    else remove(session).catch((error) => console.error("[platform] A deleted thread's data remains:", error));
  }
  return { startSession, start, startUnattended, statusOf, stop, remove };

  function startSession(wanted: NewSession): Session {
    const session = sessions.add(wanted);
    startUnattended(session);
    return sessions.find(session.sessionId) ?? session;
  }

  async function start({ sessionId }: Session): Promise<void> {
    const session = sessions.find(sessionId);
    if (!session) return;
    // Check the access before the start: the owner can use a running computer without another check.
    if (!isSessionAccessible(sessionId)) throw new Error("You no longer have access to this bot");
    const computer = findOrCreateComputer(session);
    openConversation(session, computer);
    ends.delete(sessionId);
    try {
      await Promise.all([computer.wake(), workspaces.refresh(computer)]);
      // The computer may have stopped during the refresh, for example because the session's owner was removed from the
      // account.
      if (computer.state !== "running") throw new Error("The computer was put to sleep again");
    } catch (error) {
      if (!ends.has(sessionId)) ends.set(sessionId, "failed");
      throw error;
    }
    sendInitialPrompt(sessionId);
  }

  function statusOf(session: Session): SessionStatus {
    const state = findComputer(session)?.state;
    if (state === "running") return "running";
    if (state === "waking") return "provisioning";
    return ends.get(session.sessionId) ?? "stopped";
  }

  async function stop(session: Session): Promise<void> {
    ends.set(session.sessionId, "stopped");
    await findComputer(session)?.sleep();
  }

  async function remove(session: Session): Promise<void> {
    const { sessionId, conversationId, computerId } = session;
    sessions.markDeleted(sessionId);
    const computer = findComputer(session);
    // Remove the agent first: a sync or commit during the deletion of files would record them as deleted by the bot.
    if (conversationId) await agents.remove(conversationId);
    audit.removeThread(sessionId);
    await computer?.sleep();
    if (computer) await workspaces.release(computer);
    // If an earlier deletion was interrupted, files can remain although the computer has gone.
    if (computerId) await computers.remove(computerId);
    sessions.remove(sessionId);
  }

  /** After a platform restart, reopens the session's conversation and delivers any pending initial prompt. */
  function resume(session: Session): void {
    const computer = findComputer(session);
    if (computer) openConversation(session, computer);
    if (session.initialPrompt !== null) startUnattended(session);
  }

  function startUnattended(session: Session): void {
    start(session).catch((error) => {
      if (ends.get(session.sessionId) === "stopped") return;
      console.error(`[platform] session ${session.sessionId} did not start:`, error);
    });
  }

  function findComputer({ computerId }: Session): Computer | undefined {
    return computerId ? computers.byId(computerId) : undefined;
  }

  function findOrCreateComputer(session: Session): Computer {
    const known = findComputer(session);
    if (known) return known;
    const computer = computers.create(ownerOf(session), session.projectId);
    sessions.change(session.sessionId, () => ({ computerId: computer.id }));
    return computer;
  }

  function openConversation({ sessionId, projectId, conversationId }: Session, computer: Computer): void {
    const opened = agents.open(conversationId ?? undefined, {
      computerId: computer.id,
      settings: () => settingsForTurn(sessionId),
      workspace: () => workspaces.forTurn(computer),
      onTitle: (title) => void sessions.change(sessionId, () => ({ title })),
      onReply: (reply) => {
        const project = projects.find(projectId);
        if (project) ledger.add({ personId: project.ownerId, projectId, projectName: project.name, sessionId }, reply);
      },
      onTurnEnd: () => notifyTurnEnd(sessionId),
      onRevert: (hidden) => audit.keepMessages(sessionId, hidden),
    });
    if (opened !== conversationId) sessions.change(sessionId, () => ({ conversationId: opened }));
  }

  /**
   * Sends a notification that a turn has ended. Room sessions are excluded, because the room sends its own
   * notification.
   */
  function notifyTurnEnd(sessionId: string): void {
    const session = sessions.find(sessionId);
    const project = session && projects.find(session.projectId);
    if (!project || session.metadata.room_thread || session.metadata.cloud_room) return;
    const title = [project.name, session.customName ?? session.title].filter(Boolean).join(": ");
    push.notify([sessionOwnerId(session, project)], title, { projectId: project.projectId, sessionId });
  }

  /**
   * Returns the agent's settings for a session. Also updates the session's `updatedAt`, because each turn starts with
   * this call.
   */
  function settingsForTurn(sessionId: string): AgentSettings {
    const session = sessions.change(sessionId, () => ({ updatedAt: new Date().toISOString() }));
    const project = session && projects.find(session.projectId);
    // Check the access before the turn, which wakes the computer.
    if (!session || !project || !isSessionAccessible(sessionId)) throw new Error(`Session ${sessionId} has gone`);
    const { projectId } = project;
    const ownerId = sessionOwnerId(session, project);
    const profile = () => profileOf(projects.find(projectId) ?? project);
    // A routine runs in the thread in which the user asks for it, because it may need the files there. A room's threads
    // are excluded, because the room would not show the results.
    const isOwnThread = session.origin === "user" && !session.metadata.room_thread && !session.metadata.cloud_room;
    const resultsThreadId = isOwnThread ? sessionId : undefined;
    const routines = botRoutines({ projectId, ownerId, agentName: project.agent.name, resultsThreadId });
    const library = skillLibraryOf(ownerId);
    // Threads outside the room have the owner's personal secrets and skills. The room's other members must not be able
    // to start work there through the bot, or to change those skills.
    const requireNotShared = (action: string) => {
      if (!isSharedInRoom(sessionId)) return;
      throw new Error(`In a room with other people, I can't ${action}. Ask me in a thread of your own`);
    };
    return {
      botName: project.name,
      get blurb() {
        return profile().blurb;
      },
      get instructions() {
        return profile().instructions;
      },
      changeProfile: (profile) => changeProfile(projectId, profile),
      skills: grantedSkills(project.agent.skills),
      routines: {
        ...routines,
        create(routine) {
          requireNotShared("start work in other threads");
          return routines.create(routine);
        },
      },
      connectors: botConnectors({ projectId, ownerId, sessionId }),
      deployFolder: (folder) => deployFolder(projectId, session.computerId ?? "", folder),
      installItem: (itemId) => installItem(project.ownerId, itemId, findOrCreateComputer(session).files),
      skillLibrary: {
        ...library,
        save(skill) {
          requireNotShared("save a skill");
          return library.save(skill);
        },
        remove(name) {
          requireNotShared("delete a skill");
          library.remove(name);
        },
      },
      agentName: project.agent.name,
      model: modelOf(project),
      models: modelsOf(project),
      showsPages: hasFeature(project, "live_mockups"),
      colleagues: projects
        .ofUser(project.ownerId)
        .filter((colleague) => colleague.projectId !== projectId)
        .map((colleague) => ({
          name: colleague.name,
          async handOver(text: string) {
            requireNotShared("start work in other threads");
            delegate(project, colleague, text, ownerId);
          },
        })),
    };
  }

  function changeProfile(projectId: string, { blurb: description, instructions: prompt }: Profile): Profile {
    const before = projects.find(projectId);
    if (!before) throw new Error(`There is no project ${projectId}`);
    projects.change(projectId, ({ agent }) => ({ agent: { ...agent, description, prompt } }), "agent");
    return profileOf(before);
  }

  function delegate(from: Project, { projectId, agent }: Project, text: string, ownerId: string): void {
    const metadata = { handed_over_by: from.name };
    startSession({ projectId, ownerId, agentName: agent.name, initialPrompt: text, metadata });
  }

  function sendInitialPrompt(sessionId: string): void {
    const { initialPrompt, conversationId } = sessions.find(sessionId) ?? {};
    if (!initialPrompt || !conversationId) return;
    agents.prompt(conversationId, initialPrompt);
    sessions.change(sessionId, () => ({ initialPrompt: null }));
  }

  function ownerOf(session: Session): string {
    const { projectId } = session;
    const project = projects.find(projectId);
    if (!project) throw new Error(`There is no project ${projectId}`);
    return sessionOwnerId(session, project);
  }
}

function profileOf({ agent }: Project): Profile {
  return { blurb: agent.description, instructions: agent.prompt };
}
