import { ignored } from "@shared/errors/ignored";
import type { AgentChat } from "./agent-chat";
import { replaceChat } from "./new-chat";
import { hasPendingChanges, rowsOfHistory } from "./rows";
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
    ignored("the conversation on show stays, and selecting the board reads it again", []),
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
