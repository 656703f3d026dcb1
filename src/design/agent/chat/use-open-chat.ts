import { useEffect, useState } from "react";
import { subscribeToSession } from "../../model/session";
import { useDesignSession } from "../../session-context";
import { onDesignDefaults } from "../../settings/design-defaults";
import { type AgentChat, createAgentChat, unsentDrafts } from "./agent-chat";
import { followSelectedBoard } from "./board-chats";
import { followEngines } from "./engines";
import { followRuns } from "./follow-run";
import { applyDesignDefaults } from "./new-chat";
import { notifyTurnEnded } from "./notify-turn-ended";
import { selectionContext } from "./selection-context";
import { storeBoardChats, storeFolderChat } from "./stored-chats";
import { handleAgentEvent } from "./turns";

/** The agent chat of the open design. It listens to the agent while the component is mounted. */
export function useOpenAgentChat(): AgentChat {
  const session = useDesignSession();
  const [chat] = useState(() => createAgentChat(session));
  useEffect(() => openAgentChat(chat), [chat]);
  return chat;
}

export function openAgentChat(chat: AgentChat): () => void {
  const { agent, bridge, editor } = chat;
  const stops = [
    bridge.onAgent?.((event) => handleAgentEvent(chat, event)),
    followRuns(chat),
    followEngines(chat),
    followSelectedBoard(chat),
    subscribeToSession(chat, () => {
      // A removed selection comes back into the prompt once another one has taken its place.
      const { droppedContext } = agent.get();
      if (droppedContext !== null && selectionContext(chat)?.label !== droppedContext)
        agent.set({ droppedContext: null });
    }),
    onDesignDefaults(() => {
      if (agent.get().rows.size === 0 && !agent.get().run) applyDesignDefaults(chat);
    }),
  ];
  bridge.project?.().then(
    (project) => agent.set({ project }),
    () => {}, // without it, only the project's name is missing
  );
  return () => {
    for (const stop of stops) stop?.();
    unsentDrafts.set(chat.folder, agent.get().draft);
    storeChatOfUnfollowedRun(chat);
    editor.set({ marked: new Set(), progress: new Map() });
  };
}

/** The agent works on after its design is closed. Its chat must be there when the user comes back. */
function storeChatOfUnfollowedRun({ agent, bridge, editor, folder }: AgentChat): void {
  const { run } = agent.get();
  const board = editor.get().selection?.board;
  if (!run || run.isEnding) return;
  const stop = bridge.onAgent?.((event) => {
    if (event.type !== "done" || event.request !== run.request) return;
    stop?.();
    notifyTurnEnded(folder, "", event.error);
    if (!event.sessionId) return;
    const chat = { engine: run.engine, id: event.sessionId };
    storeFolderChat(folder, chat);
    if (board) storeBoardChats(folder, [board], chat);
  });
}
