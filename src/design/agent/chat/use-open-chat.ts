import { ignored } from "@shared/errors/ignored";
import { useEffect } from "react";
import { type DesignSession, subscribeToSession } from "../../model/session";
import { useDesignSession } from "../../session-context";
import { subscribeToDesignDefaults } from "../../settings/design-defaults";
import { type AgentChat, createAgentChat } from "./agent-chat";
import { followSelectedBoard, showTurnsOfCode } from "./board-chats";
import { keepEnginesCurrent } from "./engines";
import { applyDesignDefaults } from "./new-chat";
import { closeAgentNotice, isChatVisible, notifyWhileWaiting } from "./notify-user";
import { selectionContext } from "./selection-context";
import { trackRuns } from "./track-run";
import { resumeTurn } from "./turns";

const chats = new WeakMap<DesignSession, AgentChat>();

/**
 * Returns the agent chat of a design. It exists as long as the session, so that a turn continues while the design is
 * closed.
 */
export function getAgentChat(session: DesignSession): AgentChat {
  const known = chats.get(session);
  if (known) return known;
  const chat = createAgentChat(session);
  trackRuns(chat);
  chats.set(session, chat);
  return chat;
}

export function useOpenAgentChat(): AgentChat {
  const chat = getAgentChat(useDesignSession());
  useEffect(() => openAgentChat(chat), [chat]);
  return chat;
}

/** Keeps the chat up to date with the editor while its design is open. Returns the function that stops this. */
export function openAgentChat(chat: AgentChat): () => void {
  const { agent, bridge, folder } = chat;
  agent.set({ isOpen: true });
  closeAgentNotice(folder);
  const stops = [
    keepEnginesCurrent(chat),
    followSelectedBoard(chat),
    subscribeToSession(chat, () => {
      if (isChatVisible(chat)) closeAgentNotice(folder);
      // A selection that the user removed from the prompt is added again once another one has been selected in between.
      const { droppedContext } = agent.get();
      if (droppedContext !== null && selectionContext(chat)?.detail !== droppedContext)
        agent.set({ droppedContext: null });
    }),
    subscribeToDesignDefaults(() => {
      const { rows, run, session } = agent.get();
      if (rows.size === 0 && !run && !session) applyDesignDefaults(chat);
    }),
  ];
  void resumeTurn(chat);
  void showTurnsOfCode(chat);
  bridge.project?.().then((project) => agent.set({ project }), ignored("only the project's name is missing"));
  return () => {
    for (const stop of stops) stop();
    agent.set({ isOpen: false });
    notifyWhileWaiting(chat);
  };
}
