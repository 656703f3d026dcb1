import type { PermissionCard } from "@shared/design-agent/permission-card";
import type { DesignAgentEvent, DesignAgentStep, DesignHistoryTurn } from "@shared/design-agent/turns";
import { z } from "zod";
import { memoizeByIdentity } from "@/lib/cache/memoize-by-identity";
import type { TurnChange } from "../review/turn-changes";
import type { TurnSnapshots } from "../review/undo-turn";

/*
 * The rows of a conversation, as pure operations. Unchanged rows keep their object, so that they are not rendered
 * again.
 */

export interface UserRow {
  readonly role: "user";
  readonly id: string;
  readonly text: string;
  /** The label of the selection that was sent with the prompt, such as a layer's name. */
  readonly chip: string | null;
  /** The attached images, as data URLs. */
  readonly images: readonly string[];
}

export interface ReplyRow {
  readonly role: "agent";
  readonly id: string;
  readonly text: string;
  readonly steps: readonly DesignAgentStep[];
  /** Whether the reply's turn is still running. */
  readonly live: boolean;
}

/** The answers that the user has entered but not sent, in the order of the questions. */
export const unsentAnswers = z
  .array(z.object({ chosen: z.array(z.string()).readonly(), typed: z.string() }).readonly())
  .readonly();

/** The user's answer to one question: the chosen options and the typed text. */
export type QuestionAnswer = z.infer<typeof unsentAnswers>[number];

export interface PermissionRow {
  readonly role: "permission";
  readonly id: string;
  readonly runId: string;
  readonly requestId: string;
  readonly card: PermissionCard;
  /** The state of the request. "closed" means that it was answered elsewhere or withdrawn. */
  readonly status: "pending" | "closed" | "allowed" | "denied";
  /** The label of the option that the user chose. */
  readonly answer: string | null;
  /** The answers that the user has sent, in the order of the questions. */
  readonly answers?: readonly QuestionAnswer[];
}

export interface ErrorRow {
  readonly role: "error";
  readonly id: string;
  readonly text: string;
  /** A prompt that asks the agent to repair a board after this error. */
  readonly fix?: { readonly board: string; readonly prompt: string };
}

export interface ChangesRow {
  readonly role: "changes";
  readonly id: string;
  readonly changes: readonly TurnChange[];
  readonly turn: TurnSnapshots;
  /** Whether changes from the start of the turn can be missing. The card says so, because undoing leaves them. */
  readonly isPartial?: boolean;
  readonly status: "pending" | "kept" | "undone";
}

export type AgentRow = UserRow | ReplyRow | PermissionRow | ErrorRow | ChangesRow;

/** The rows by id, in the order of the conversation. */
export type AgentRows = ReadonlyMap<string, AgentRow>;

export interface Conversation {
  readonly rows: AgentRows;
  /**
   * The growing reply of the running turn. Until the turn ends, `rows` contains only a placeholder for it, so that
   * adding a piece of text costs the same in a long chat as in a short one.
   */
  readonly reply: ReplyRow | null;
}

type NewRow<Row> = Row extends AgentRow ? Omit<Row, "id"> : never;

export function newRowId(): string {
  return Math.random().toString(36).slice(2);
}

export function appendRow(rows: AgentRows, row: NewRow<AgentRow>, id = newRowId()): AgentRows {
  return new Map(rows).set(id, { ...row, id } as AgentRow);
}

export function replaceRow(rows: AgentRows, row: AgentRow): AgentRows {
  return rows.has(row.id) ? new Map(rows).set(row.id, row) : rows;
}

export function withoutRow(rows: AgentRows, id: string): AgentRows {
  return new Map([...rows].filter(([key]) => key !== id));
}

/** Applies an event of a running turn. Permission requests and steps with an id can be applied repeatedly. */
export function applyEvent(conversation: Conversation, event: DesignAgentEvent): Conversation {
  const { rows } = conversation;
  switch (event.type) {
    case "text":
      return updateReply(conversation, (reply) => {
        const separator = event.delta || !reply.text ? "" : "\n\n";
        return { ...reply, text: reply.text + separator + event.text };
      });
    case "step": {
      const { id, label, kind, status } = event;
      const step = { id, label, kind, status };
      return updateReply(conversation, (reply) => {
        const known = id === undefined ? -1 : reply.steps.findIndex((each) => each.id === id);
        return { ...reply, steps: known < 0 ? [...reply.steps, step] : reply.steps.with(known, step) };
      });
    }
    case "permission": {
      const { runId, requestId, card } = event;
      if (findPermission(rows, requestId)) return conversation;
      const row = { role: "permission", runId, requestId, card, status: "pending", answer: null } as const;
      return { ...conversation, rows: appendRow(rows, row) };
    }
    case "permission-resolved": {
      const row = findPermission(rows, event.requestId);
      if (row?.status !== "pending") return conversation;
      return { ...conversation, rows: replaceRow(rows, { ...row, status: "closed" }) };
    }
    case "started":
    case "session":
    case "done":
      return conversation;
  }
}

function updateReply({ rows, reply }: Conversation, update: (reply: ReplyRow) => ReplyRow): Conversation {
  if (reply) return { rows, reply: update(reply) };
  const started: ReplyRow = { role: "agent", id: newRowId(), text: "", steps: [], live: true };
  return { rows: new Map(rows).set(started.id, started), reply: update(started) };
}

/** Marks everything in the conversation as finished, because nothing runs or waits once a turn has ended. */
export function markRowsFinished({ rows, reply }: Conversation): Conversation {
  const settled = [...rows].map(([id, row]): [string, AgentRow] => {
    if (row.role === "permission" && row.status === "pending") return [id, { ...row, status: "closed" }];
    return [id, reply?.id === id ? markReplyFinished(reply) : row];
  });
  return { rows: new Map(settled), reply: null };
}

function markReplyFinished(reply: ReplyRow): ReplyRow {
  const steps = reply.steps.map((step) =>
    step.status === "running" ? { ...step, status: "completed" as const } : step,
  );
  return { ...reply, live: false, steps };
}

export function rowsOfHistory(turns: readonly DesignHistoryTurn[]): AgentRows {
  return turns.reduce<AgentRows>((rows, turn) => {
    if (turn.role === "user") return appendRow(rows, { role: "user", text: turn.text, chip: null, images: [] });
    return appendRow(rows, { role: "agent", text: turn.text, steps: turn.steps, live: false });
  }, new Map());
}

function findPermission(rows: AgentRows, requestId: string): PermissionRow | undefined {
  for (const row of rows.values()) if (row.role === "permission" && row.requestId === requestId) return row;
  return undefined;
}

export function pendingRequests(rows: AgentRows): readonly PermissionRow[] {
  return [...rows.values()].flatMap((row) => (row.role === "permission" && row.status === "pending" ? row : []));
}

export const isWaitingForUser = memoizeByIdentity((rows: AgentRows): boolean => pendingRequests(rows).length > 0);

/** Whether there are changes that the user has neither kept nor undone. */
export function hasPendingChanges(rows: AgentRows): boolean {
  return [...rows.values()].some((row) => row.role === "changes" && row.status === "pending");
}

/** Describes the current step of the running turn in a few words. */
export function statusText({ rows, reply, run }: Conversation & { run: { isEnding: boolean } | null }): string {
  if (run?.isEnding) return "Checking for changes…";
  if (isWaitingForUser(rows)) return "Waiting for you";
  const steps = reply?.steps ?? [];
  const running = steps.findLast(({ status }) => status === "running");
  if (running) return `${running.label}…`;
  return reply ? "Thinking…" : "Starting…";
}

const TITLE_LENGTH = 48;

export const chatTitle = memoizeByIdentity((rows: AgentRows): string => {
  const first = [...rows.values()].find((row) => row.role === "user");
  return first?.role === "user" ? first.text.slice(0, TITLE_LENGTH) : "New chat";
});
