import type { LinkedFile } from "@shared/rooms/linked-files";
import type { User } from "../accounts/users";
import type { Computers } from "../computer/computer";
import type { ProjectRecords } from "./project-records";
import { type SessionRecords, sessionOwnerId } from "./session-records";
import type { SessionStarts, SessionStatus } from "./session-starts";

interface WantedSeat {
  readonly projectId: string;
  /** The id of an existing session to use. It is ignored unless it is the user's own session of this bot. */
  readonly sessionId?: string;
  readonly name: string;
  readonly roomThreadId: string;
}

/** The sessions in which bots work for a room. Each belongs to one user. */
export interface RoomSeats {
  /** Also false if the bot was deleted. */
  canUseBot(user: User, projectId: string): boolean;
  isOwnSession(user: User, projectId: string, sessionId: string): boolean;
  /**
   * Returns the session id of the bot's seat, and creates the session if necessary. Throws if the user has no such bot.
   */
  open(user: User, wanted: WantedSeat): string;
  /** Starts the seat's computer and returns the id of its conversation. */
  start(sessionId: string): Promise<string>;
  /** Returns the conversation id of the seat; undefined before its first start. */
  conversationOf(sessionId: string): string | undefined;
  /** Returns the state of the seat's computer. */
  statusOf(sessionId: string): SessionStatus;
  /** Copies files from one seat's computer to another's. Returns those that could be copied. */
  copyFiles(files: readonly LinkedFile[], fromSessionId: string, toSessionId: string): Promise<readonly LinkedFile[]>;
}

export function openRoomSeats(
  projects: ProjectRecords,
  sessions: SessionRecords,
  starts: SessionStarts,
  computers: Pick<Computers, "byId">,
  isBotAccessibleTo: (projectId: string, userId: string) => boolean,
): RoomSeats {
  // Look the user up each time, because they may lose access during a round.
  const canUseBot = ({ userId }: User, projectId: string) => isBotAccessibleTo(projectId, userId);
  const isOwnSession = (user: User, projectId: string, sessionId: string) => {
    const [session, project] = [sessions.find(sessionId), projects.find(projectId)];
    if (!session || !project || session.isWarm) return false;
    return session.projectId === projectId && sessionOwnerId(session, project) === user.userId;
  };
  return {
    canUseBot,
    isOwnSession,
    open(user, { projectId, sessionId, name, roomThreadId }) {
      const project = projects.find(projectId);
      if (!project || !canUseBot(user, projectId)) throw new Error("This bot no longer exists");
      if (sessionId && isOwnSession(user, projectId, sessionId)) return sessionId;
      const { sessionId: created } = starts.startSession({
        projectId,
        ownerId: user.userId,
        agentName: project.agent.name,
        customName: name,
        metadata: { room_thread: roomThreadId },
      });
      return created;
    },
    async start(sessionId) {
      const session = sessions.find(sessionId);
      if (session) await starts.start(session);
      const conversationId = sessions.find(sessionId)?.conversationId;
      if (!conversationId) throw new Error("Its session was deleted");
      return conversationId;
    },
    conversationOf: (sessionId) => sessions.find(sessionId)?.conversationId ?? undefined,
    statusOf(sessionId) {
      const session = sessions.find(sessionId);
      return session ? starts.statusOf(session) : "stopped";
    },
    async copyFiles(files, fromSessionId, toSessionId) {
      const [source, target] = [fromSessionId, toSessionId].map(
        (sessionId) => computers.byId(sessions.find(sessionId)?.computerId ?? "")?.files,
      );
      const copied: LinkedFile[] = [];
      if (!source || !target) return copied;
      for (const file of files) {
        try {
          await target.write(file.copyPath, await source.read(file.path));
          copied.push(file);
        } catch (error) {
          console.warn(`[rooms] ${file.path} was not copied to another bot:`, error);
        }
      }
      return copied;
    },
  };
}
