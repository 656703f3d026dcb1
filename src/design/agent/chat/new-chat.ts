import { readDesignDefaults } from "../../settings/design-defaults";
import { type AgentChat, currentChoice } from "./agent-chat";
import { readAutoMode, removeStoredAutoMode, storeAutoMode, storeChoice } from "./choice";
import { storeFolderChat, updateBoardChat } from "./stored-chats";

/** Clears the conversation, unless a turn is running. The next prompt starts a new chat with the user's defaults. */
export function startNewChat(chat: AgentChat): void {
  const { agent, editor, folder } = chat;
  if (agent.get().run) return;
  storeFolderChat(folder, null);
  removeStoredAutoMode(folder);
  agent.set({ session: null, rows: new Map(), reviewed: null });
  editor.set({ marked: new Set() });
  applyDesignDefaults(chat);
}

/**
 * Starts a new chat that the user did not ask for, for example after choosing another model. If auto mode was off, it
 * stays off, so that the agent does not start to run commands without asking.
 */
export function replaceChat(chat: AgentChat): void {
  const { isAuto } = chat.agent.get();
  startNewChat(chat);
  if (!isAuto) setAutoMode(chat, false);
}

/** Sets the choice of an empty chat to the user's defaults. Auto mode only changes if the user has not switched it. */
export function applyDesignDefaults({ agent, folder }: AgentChat): void {
  const { engine, model, thinking, auto } = readDesignDefaults();
  const { choice, session } = agent.get();
  agent.set({
    choice: { engine: engine ?? choice.engine, model, thinking },
    isAuto: readAutoMode(folder) ?? (session === null && auto),
  });
}

/** Changes the engine, model or thinking level. This starts a new chat, unless the conversation is still empty. */
export function pickAgentChoice(chat: AgentChat, engine: string, model: string, thinking: string | null = null): void {
  const { agent } = chat;
  if (agent.get().run) return;
  const current = currentChoice(chat);
  const isSame =
    current?.engine.id === engine &&
    current.model.id === model &&
    (thinking === null || current.thinking?.id === thinking);
  if (agent.get().rows.size > 0 && !isSame) replaceChat(chat);
  agent.set({ choice: { engine, model, thinking } });
  storeChoice(engine, model, thinking);
}

export function setAutoMode({ agent, folder }: AgentChat, isAuto: boolean): void {
  agent.set({ isAuto });
  storeAutoMode(folder, isAuto);
  const { session } = agent.get();
  if (session) updateBoardChat(folder, { ...session, auto: isAuto });
}
