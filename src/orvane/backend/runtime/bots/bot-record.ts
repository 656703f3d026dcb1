import type { ChatMessage } from "@/lib/records/message";
import type { ThreadUsage } from "@/lib/records/task";
import type { KeptRow } from "../threads/conversation";
import type { CloudProject, CloudSession } from "./platform-records";
import { SharedList } from "./shared-list";

/**
 * The backend's live record of a bot and its threads. It lives until the page reloads or the bot leaves the platform's
 * list. The modules of this folder change it; others go through their operations, which also tell the interface.
 */
export interface BotRecord {
  project: CloudProject;
  /** Newest first. The private seats of rooms are among them, hidden sessions are not. */
  sessions: readonly CloudSession[];
  readonly sessionList: SharedList<CloudSession>;
  activeThreadId: string | null;
  /** Null until it has been read. */
  agent: BotAgent | null;
  /** The rows of each thread whose history has been read. An empty list stands for a thread without messages. */
  readonly messages: Map<string, readonly ChatMessage[]>;
  /** Rows that the backend had added to threads earlier, until the threads' messages are read. */
  readonly keptRows: Map<string, readonly KeptRow[]>;
  /** Threads whose rows the live turn engine keeps: reading their history leaves them alone. */
  readonly live: Set<string>;
  /** Threads in which a turn runs. */
  readonly busy: Set<string>;
  /** Threads in which a request waits for the person. */
  readonly waiting: Set<string>;
  readonly usage: Map<string, ThreadUsage>;
  /** What the thread's session said of its last change when the rows were read, so that older rows are read again. */
  readonly readAt: Map<string, string>;
  /** Why the history of a thread could not be read. Such a thread must not pass for an empty one. */
  readonly unreadable: Map<string, string>;
}

/** The agent that answers for a bot. All texts are empty for a project that declares none. */
export interface BotAgent {
  readonly name: string;
  readonly description: string;
  /** The standing instructions. */
  readonly prompt: string;
  readonly model: string | null;
}

export function createBotRecord(project: CloudProject): BotRecord {
  return {
    project,
    sessions: [],
    sessionList: new SharedList(),
    activeThreadId: null,
    agent: null,
    messages: new Map(),
    keptRows: new Map(),
    live: new Set(),
    busy: new Set(),
    waiting: new Set(),
    usage: new Map(),
    readAt: new Map(),
    unreadable: new Map(),
  };
}

export function botIdOf(bot: BotRecord): string {
  return bot.project.project_id;
}

export function findSession(bot: BotRecord, threadId: string): CloudSession | undefined {
  return bot.sessions.find((session) => session.session_id === threadId);
}
