import { showBoard, showPage } from "../../actions/boards";
import { select, showHint } from "../../actions/editor";
import { revealSelection } from "../../actions/viewport";
import { isSameDesign } from "../../model/document/snapshot";
import { pageOfBoard } from "../../model/pages";
import { boardTree, currentPage } from "../../model/session";
import { boardNameIn } from "../review/boards";
import type { ReviewChange } from "../review/review-changes";
import type { TurnChange } from "../review/turn-changes";
import { undoOneChange } from "../review/undo-change";
import { cantUndoTurnMessage, rememberUndoneChange, type TurnSnapshots, undoAgentTurn } from "../review/undo-turn";
import type { AgentChat } from "./agent-chat";
import { appendRow, type ChangesRow, replaceRow, withoutRow } from "./rows";

/**
 * Keeps or undoes the changes of a turn. If they cannot be undone, the chat shows the reason, and the user can still
 * choose.
 */
export function settleTurnChanges(chat: AgentChat, rowId: string, status: "kept" | "undone"): void {
  const { agent, document } = chat;
  const { rows } = agent.get();
  const row = rows.get(rowId);
  const current = document.get().snapshot;
  if (row?.role !== "changes" || !current) return;
  const refusalId = `${rowId}-refusal`;
  const otherRows = withoutRow(rows, refusalId);
  if (status === "undone") {
    const undone = undoAgentTurn(current, row.turn);
    if (!undone.ok) {
      const text = cantUndoTurnMessage(undone.changedSince);
      agent.set({ rows: appendRow(otherRows, { role: "error", text }, refusalId), isExpanded: true });
      showHint(chat, text); // The new row is out of view if the user has scrolled up to an earlier turn.
      return;
    }
    document.restore(undone.snapshot);
    const { snapshot } = document.get();
    if (snapshot && snapshot !== current) followUndoSteps(chat, rowId, { before: snapshot, after: current });
    if (row.isPartial) showHint(chat, "Undone, except for earlier changes of this turn");
    const [repaired] = [...undone.snapshot.errors.keys()].filter((id) => !document.get().snapshot?.errors.has(id));
    if (repaired !== undefined) {
      showHint(chat, `"${boardNameIn([current], repaired)}" stays repaired: its broken file can't be brought back`);
    }
  }
  agent.set({ rows: otherRows });
  setTurnStatus(chat, row, status);
}

/**
 * Keeps a turn's card up to date while the user undoes and redoes the turn with the keyboard. `turn` has the designs
 * without and with the turn's changes.
 */
export function followUndoSteps(chat: AgentChat, rowId: string, turn: TurnSnapshots): void {
  const { agent, document } = chat;
  const stop = document.subscribe(() => {
    const row = agent.get().rows.get(rowId);
    const { snapshot } = document.get();
    if (row?.role !== "changes" || !snapshot) return stop(); // The user has started another chat.
    if (row.status === "pending" && isSameDesign(snapshot, turn.before)) setTurnStatus(chat, row, "undone");
    if (row.status === "undone" && isSameDesign(snapshot, turn.after)) setTurnStatus(chat, row, "pending");
  });
}

/**
 * Sets the status of a turn's card. Also shows or clears the outlines of the turn's changes, unless those of a later
 * turn are shown.
 */
function setTurnStatus(chat: AgentChat, row: ChangesRow, status: ChangesRow["status"]): void {
  const { agent, editor } = chat;
  const { rows, reviewed } = agent.get();
  agent.set({ rows: replaceRow(rows, { ...row, status }) });
  const isPending = status === "pending";
  const isLastPending = isPending && lastPendingTurn(chat)?.id === row.id;
  if (reviewed && reviewed !== row.turn && !isLastPending) return;
  agent.set({ reviewed: isPending ? row.turn : null });
  editor.set({ marked: new Set(isPending ? boardsToReview(row.changes) : []) });
}

/** Returns the ids of the boards that a turn has added or changed. */
export function boardsToReview(changes: readonly TurnChange[]): string[] {
  return changes.flatMap(({ id, kind }) => (id && kind !== "removed" ? [id] : []));
}

export function keepOrUndoLastTurn(chat: AgentChat, status: "kept" | "undone"): void {
  const last = lastPendingTurn(chat);
  if (last) settleTurnChanges(chat, last.id, status);
}

function lastPendingTurn({ agent }: AgentChat) {
  return [...agent.get().rows.values()].findLast((row) => row.role === "changes" && row.status === "pending");
}

/** Selects a board and moves the view so that the conversation does not cover it. */
export function showBoardUncovered(chat: AgentChat, boardId: string): void {
  chat.agent.set({ isExpanded: false });
  showBoard(chat, boardId);
}

/** Selects a changed layer or board and moves the view so that the conversation does not cover it. */
export function showChange(chat: AgentChat, changes: readonly ReviewChange[], index: number): void {
  chat.agent.set({ reviewIndex: index, isExpanded: false });
  const change = changes[index];
  const { snapshot } = chat.document.get();
  const page = change && snapshot && pageOfBoard(snapshot.manifest, change.board);
  if (!change || !page) return;
  if (page !== currentPage(chat)) showPage(chat, page.id);
  const isLayer =
    change.node !== null && change.kind !== "removed" && change.node !== boardTree(chat, change.board)?.id;
  const selection = { board: change.board, nodes: isLayer && change.node !== null ? [change.node] : [] };
  select(chat, selection);
  revealSelection(chat, selection);
}

export function undoChange(chat: AgentChat, change: ReviewChange): void {
  const { agent, document } = chat;
  const current = document.get().snapshot;
  const { reviewed } = agent.get();
  if (!current || !reviewed) return;
  const undone = undoOneChange(current, reviewed, change);
  if (!undone.ok) {
    showHint(chat, cantUndoTurnMessage(undone.changedSince).replace("this turn", "that change"));
    return;
  }
  document.restore(undone.snapshot);
  const now = document.get().snapshot;
  if (now) rememberUndoneChange(reviewed, current, now);
  const row = [...agent.get().rows.values()].find((each) => each.role === "changes" && each.turn === reviewed);
  const isLastChange = row?.role === "changes" && row.status === "undone";
  if (now && isLastChange) followUndoSteps(chat, row.id, { before: now, after: current });
  showHint(chat, `Undid: ${change.node === null ? change.boardName : `${change.boardName} › ${change.name}`}`);
}
