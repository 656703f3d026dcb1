import type { ChatMessage } from "@/lib/records/message";
import type { ThreadUsage } from "@/lib/records/task";
import type { SavedLocalRow } from "../threads/conversation";
import type { CloudProject, CloudSession } from "./platform-records";
import { SharedList } from "./shared-list";

/**
 * The backend's mutable state for a bot and its threads. It lives until the page reloads or the platform stops listing
 * the bot. Code outside this folder should change it through this folder's functions, which also notify the UI.
 */
export interface BotRecord {
  project: CloudProject;
  /** The bot's sessions, newest first. Includes those for rooms, but not hidden (system) ones. */
  sessions: readonly CloudSession[];
  readonly sessionList: SharedList<CloudSession>;
  activeThreadId: string | null;
  /** The agent's configuration; null until loaded. */
  agent: BotAgent | null;
  /** The rows of each thread whose history is loaded. An empty list means that the thread has no messages. */
  readonly messages: Map<string, readonly ChatMessage[]>;
  /**
   * Rows that only this device has, such as cards, from before a reload or before the thread was closed. They are held
   * here until the thread's history is loaded.
   */
  readonly keptRows: Map<string, readonly SavedLocalRow[]>;
  /** The rows of versions that edits had replaced before the page loaded, by thread id. */
  readonly replacedRows: ReadonlyMap<string, readonly ChatMessage[]>;
  /** The ids of threads whose rows the live turn engine maintains. History loading skips them. */
  readonly live: Set<string>;
  /** The ids of threads with a running turn. */
  readonly busy: Set<string>;
  /** The ids of threads that wait for the user to respond to a request. */
  readonly waiting: Set<string>;
  readonly usage: Map<string, ThreadUsage>;
  /** Each session's `updated_at` at the time its rows were loaded, used to detect stale rows. */
  readonly readAt: Map<string, string>;
  /** The error message for each thread whose history failed to load, so that it is not shown as empty. */
  readonly unreadable: Map<string, string>;
}

/** A bot's agent configuration. All strings are empty if the project declares no agent. */
export interface BotAgent {
  readonly name: string;
  readonly description: string;
  /** The system prompt, shown to the user as the bot's soul. */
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
    replacedRows: new Map(),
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
