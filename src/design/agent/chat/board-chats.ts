import { ignored } from "@shared/errors/ignored";
import type { AgentChat } from "./agent-chat";
import { replaceChat } from "./new-chat";
import { type AgentRow, hasPendingChanges, rowsOfHistory } from "./rows";
import { isSameChat, readBoardChats } from "./stored-chats";
import { continueChat } from "./turns";

/**
 * Whenever the user selects a board, opens the chat that last worked on it, unless the current chat has changes that
 * can still be undone. Returns the unsubscribe function.
 */
export function followSelectedBoard(chat: AgentChat): () => void {
  const { agent, editor } = chat;
  let board: string | undefined;
  const hasEngines = () => (agent.get().engines ?? []).length > 0;
  let canReadBack = hasEngines();
  function followSelection(): void {
    const selected = editor.get().selection?.board;
    if (selected === board && hasEngines() === canReadBack) return;
    board = selected;
    canReadBack = hasEngines();
    if (board !== undefined) void showBoardChat(chat, board);
  }
  const stops = [editor.subscribe(followSelection), agent.subscribe(followSelection)];
  return () => {
    for (const stop of stops) stop();
  };
}

async function showBoardChat(chat: AgentChat, board: string): Promise<void> {
  const { agent, bridge, editor, folder } = chat;
  const { run, session, rows } = agent.get();
  if (run || !bridge.history || hasPendingChanges(rows)) return;
  const chats = readBoardChats(folder);
  const wanted = chats.get(board);
  if (!wanted) {
    if (!session || ![...chats.values()].some((each) => isSameChat(each, session))) return;
    replaceChat(chat);
    return;
  }
  if (isSameChat(wanted, session) && rows.size > 0) return;
  const reading = bridge.history({ folder, engine: wanted.engine, sessionId: wanted.id });
  const turns = await reading.catch(
    ignored("the current conversation stays, and selecting the board again repeats the request", []),
  );
  const now = agent.get();
  const isCurrent = editor.get().selection?.board === board && now.rows === rows;
  if (turns.length === 0 || !isCurrent || now.run) return;
  const { engine, auto, model = null, thinking = null } = wanted;
  const isOffered = now.engines?.some((each) => each.id === engine);
  // Each chat has its own settings, which replace those of the previous chat.
  agent.set({ isAuto: auto, choice: isOffered ? { engine, model, thinking } : now.choice });
  continueChat(chat, wanted);
  agent.set({ rows: rowsOfHistory(turns), reviewed: null, isExpanded: true });
  editor.set({ marked: new Set() });
}

/**
 * Adds the turns that the chat has taken in code mode since it was last shown here. Those that were added earlier are
 * read again, because the agent may still have been at work on them.
 */
export async function showTurnsOfCode({ agent, bridge, folder }: AgentChat): Promise<void> {
  const { rows, session, run } = agent.get();
  if (!session || run || !bridge.history) return;
  const idPrefix = `code ${session.id} `;
  const isOfCode = ({ id }: AgentRow) => id.startsWith(idPrefix);
  const shown = [...rows.values()];
  const lastOwn = shown.findLastIndex((row) => row.role === "user" && !isOfCode(row));
  const prompt = shown[lastOwn];
  if (prompt?.role !== "user") return;
  const reading = bridge.history({ folder, engine: session.engine, sessionId: session.id });
  const turns = await reading.catch(ignored("the current conversation stays", []));
  const known = turns.findLastIndex(({ role, text }) => role === "user" && text === prompt.text);
  const next = turns.findIndex(({ role }, index) => role === "user" && index > known);
  if (known < 0 || next < 0 || agent.get().rows !== rows) return;
  const kept = shown.filter((row, index) => index < lastOwn || !isOfCode(row));
  const added = [...rowsOfHistory(turns.slice(next)).values()].map((row, index) => ({ ...row, id: idPrefix + index }));
  agent.set({ rows: new Map([...kept, ...added].map((row) => [row.id, row])) });
}
