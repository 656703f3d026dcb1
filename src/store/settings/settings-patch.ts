import type { Bot } from "@/lib/records/bot";
import type { ComputerPlace, ExecutionTarget } from "@/lib/records/computer";
import type { Task } from "@/lib/records/task";

/** Confirmations that accompany a patch but are not part of the record. */
interface Consent {
  /** The user has confirmed the Full access warning. */
  readonly confirmFullAccess?: boolean;
  /** The user accepts that the bot will act on their own computer without asking. */
  readonly acknowledgeLocalAuto?: boolean;
  /** The user lets the bot contact the bots of other teams. */
  readonly acknowledgePeerScope?: boolean;
}

/**
 * The saved text that a change is based on. The backend refuses the change if another person has changed the text
 * since.
 */
interface Base {
  readonly soulBefore?: string;
}

export type BotPatch = Partial<
  Omit<Bot, "id" | "threadId" | "tasks" | "projects" | "messages" | "activeLeafId" | "hasMore" | "computer" | "section">
> &
  Consent &
  Base & {
    /** The bot's team. Null removes it from its team. */
    readonly section?: string | null;
    /** The bot's computer. Null clears it. */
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
    /** Also makes the change the default for the bot's future threads. */
    readonly updateBotDefault?: boolean;
    /** Resets the approval level to "ask" and clears the always-allowed tools. */
    readonly resetApprovalToAsk?: boolean;
  };

/** The bot fields that a patch sets optimistically. */
export function botPatchFields(patch: BotPatch): Partial<Bot> {
  const {
    acknowledgeLocalAuto: _known,
    acknowledgePeerScope: _allowed,
    confirmFullAccess: _confirmed,
    soulBefore: _base,
    computer,
    section,
    ...fields
  } = patch;
  return {
    ...fields,
    ...(computer !== undefined && { computer: computer ?? undefined }),
    ...(section !== undefined && { section: section ?? undefined }),
  };
}

export function taskPatchFields(patch: ThreadPatch): Partial<Task> {
  const {
    confirmFullAccess: _confirmed,
    acknowledgeLocalAuto: _known,
    acknowledgePeerScope: _allowed,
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
