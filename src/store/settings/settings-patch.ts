import type { Bot } from "@/lib/records/bot";
import type { ComputerPlace, ExecutionTarget } from "@/lib/records/computer";
import type { Task } from "@/lib/records/task";

/** Told to the backend beside a change, and no part of the record. */
interface Consent {
  /** The person has read what full access means. */
  readonly confirmFullAccess?: boolean;
  /** The person knows that the bot will act on their own computer unasked. */
  readonly acknowledgeLocalAuto?: boolean;
}

/** A change to a bot's settings. */
export type BotPatch = Partial<
  Omit<Bot, "id" | "threadId" | "tasks" | "projects" | "messages" | "activeLeafId" | "hasMore" | "computer" | "section">
> &
  Consent & {
    /** Null takes the bot out of its team. */
    readonly section?: string | null;
    /** Null takes the computer away. */
    readonly computer?: ComputerPlace | null;
  };

/** A change to a thread's settings. Null clears a field. */
export type ThreadPatch = Partial<
  Pick<Task, "title" | "modelSelection" | "approvalMode" | "autoApprove" | "pinnedMessageId" | "unread">
> &
  Consent & {
    readonly projectId?: string | null;
    readonly archivedAt?: number | null;
    readonly surface?: ComputerPlace | null;
    readonly execution?: ExecutionTarget;
    /** The bot's later threads begin with the same. */
    readonly updateBotDefault?: boolean;
    /** The thread asks again before it acts, and forgets which tools it need not ask about. */
    readonly resetApprovalToAsk?: boolean;
  };

/** What the screens show of a change before the backend has taken it. */
export function shownBotFields(patch: BotPatch): Partial<Bot> {
  const { acknowledgeLocalAuto: _known, confirmFullAccess: _confirmed, computer, section, ...fields } = patch;
  return {
    ...fields,
    ...(computer !== undefined && { computer: computer ?? undefined }),
    ...(section !== undefined && { section: section ?? undefined }),
  };
}

export function shownThreadFields(patch: ThreadPatch): Partial<Task> {
  const {
    confirmFullAccess: _confirmed,
    acknowledgeLocalAuto: _known,
    updateBotDefault: _default,
    resetApprovalToAsk,
    projectId,
    archivedAt,
    surface,
    execution,
    ...fields
  } = patch;
  return {
    ...fields,
    ...(projectId !== undefined && { projectId: projectId ?? undefined }),
    ...(archivedAt !== undefined && { archivedAt: archivedAt ?? undefined }),
    ...(surface !== undefined && { surface: surface ?? undefined }),
    ...(execution && { execution: execution.target === "computer" ? execution : undefined }),
    ...(resetApprovalToAsk && { approvalMode: "ask", autoApprove: false, alwaysAllow: [] }),
  };
}
