import { showBoard, showPage } from "../../actions/boards";
import { select, showHint } from "../../actions/editor";
import { revealSelection } from "../../actions/viewport";
import type { DesignSnapshot } from "../../model/document/snapshot";
import { pageOfBoard } from "../../model/pages";
import { boardTree, currentPage } from "../../model/session";
import { boardNameIn } from "../review/boards";
import type { ReviewChange } from "../review/review-changes";
import { undoOneChange } from "../review/undo-change";
import { cantUndoTurnMessage, rememberUndoneChange, undoAgentTurn } from "../review/undo-turn";
import type { AgentChat } from "./agent-chat";
import { appendRow, type ChangesRow, replaceRow, withoutRow } from "./rows";

/**
 * Keeps or undoes the changes of a turn. If they cannot be undone, the chat shows the reason, and the user can still
 * choose.
 */
export function settleTurnChanges(chat: AgentChat, rowId: string, status: "kept" | "undone"): void {
  const { agent, document, editor } = chat;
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
      return;
    }
    document.restore(undone.snapshot);
    if (document.get().snapshot !== current) offerAgainWhenBack(chat, row, current);
    const [repaired] = [...undone.snapshot.errors.keys()].filter((id) => !document.get().snapshot?.errors.has(id));
    if (repaired !== undefined) {
      showHint(chat, `"${boardNameIn([current], repaired)}" stays repaired: its broken file can't be brought back`);
    }
  }
  agent.set({ rows: replaceRow(otherRows, { ...row, status }) });
  if (agent.get().reviewed !== row.turn) return; // an earlier turn: the changes of the last one are still to be reviewed
  agent.set({ reviewed: null });
  editor.set({ marked: new Set() });
}

/** Offers to keep or undo the changes of a turn again if the user brings them back with Ctrl+Z. */
function offerAgainWhenBack({ agent, document, editor }: AgentChat, row: ChangesRow, undone: DesignSnapshot): void {
  const { reviewed } = agent.get();
  const { marked } = editor.get();
  const stop = document.subscribe(() => {
    if (document.get().snapshot !== undone) return;
    stop();
    const { rows } = agent.get();
    if (!rows.has(row.id)) return; // The user has started another chat.
    agent.set({ rows: replaceRow(rows, row), reviewed });
    editor.set({ marked });
  });
}

export function keepOrUndoLastTurn(chat: AgentChat, status: "kept" | "undone"): void {
  const last = [...chat.agent.get().rows.values()].findLast(
    (row) => row.role === "changes" && row.status === "pending",
  );
  if (last) settleTurnChanges(chat, last.id, status);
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
  showHint(chat, `Undid: ${change.node === null ? change.boardName : `${change.boardName} › ${change.name}`}`);
}
