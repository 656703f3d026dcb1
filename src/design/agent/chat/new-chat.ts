import { readDesignDefaults } from "../../settings/design-defaults";
import { type AgentChat, currentChoice } from "./agent-chat";
import { forgetAuto, rememberAuto, rememberChoice } from "./choice";
import { storeFolderChat } from "./stored-chats";

/** Clears the conversation. The next prompt starts a new chat with the user's defaults. */
export function startNewChat(chat: AgentChat): void {
  const { agent, editor, folder } = chat;
  if (agent.get().run) return;
  storeFolderChat(folder, null);
  forgetAuto(folder);
  agent.set({ session: null, rows: new Map(), reviewed: null });
  editor.set({ marked: new Set() });
  applyDesignDefaults(chat);
}

export function applyDesignDefaults({ agent }: AgentChat): void {
  const { engine, model, thinking, auto } = readDesignDefaults();
  agent.set({ choice: { engine: engine ?? agent.get().choice.engine, model, thinking }, isAuto: auto });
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
  if (agent.get().rows.size > 0 && !isSame) startNewChat(chat);
  agent.set({ choice: { engine, model, thinking } });
  rememberChoice(engine, model, thinking);
}

export function switchAuto({ agent, folder }: AgentChat, isAuto: boolean): void {
  agent.set({ isAuto });
  rememberAuto(folder, isAuto);
}
