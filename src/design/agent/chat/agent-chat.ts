import type { DesignEngineInfo } from "@shared/design-agent/engines";
import { createContext, useContext, useMemo, useSyncExternalStore } from "react";
import { z } from "zod";
import { keepInput, readKeptInput } from "@/lib/drafts/kept-input";
import { persistUnsentPictures, readUnsentPictures } from "@/lib/drafts/unsent-pictures";
import type { BuildProgress } from "../../model/board-build-states";
import type { DesignSnapshot } from "../../model/document/snapshot";
import type { DesignSession } from "../../model/session";
import { createStore, type WritableStore } from "../../model/store";
import { readDesignDefaults } from "../../settings/design-defaults";
import type { TurnSnapshots } from "../review/undo-turn";
import {
  type AgentChoice,
  REMEMBERED_CHOICES,
  type ResolvedChoice,
  readAutoMode,
  readStoredEngine,
  resolveChoice,
} from "./choice";
import { MAX_ATTACHMENTS, type PromptImage, toPromptImage } from "./prompt-images";
import type { Conversation } from "./rows";
import { type DesignChatSession, readFolderChat } from "./stored-chats";

/** The running turn. It ends slightly after its last event, when its changes are listed in the chat. */
export interface AgentRun {
  /** The page's own id for the turn. The shell repeats it in each event. */
  readonly request: string;
  /** The shell's id for the turn; null until the shell has returned it. */
  readonly id: string | null;
  readonly engine: string;
  /** The board that was selected when the prompt was sent; undefined if none was, or if it is unknown. */
  readonly board?: string | undefined;
  readonly startedAt: number;
  /** The design as it would be without the agent's changes. */
  readonly before: DesignSnapshot;
  /** Whether the agent may have changed the design earlier in the turn, so that `before` includes those changes. */
  readonly isPartial?: boolean;
  readonly isEnding: boolean;
  /** Set once the user has asked to end the turn. After a "nudge", another turn continues the work. */
  readonly stopping: "stop" | "nudge" | null;
}

export interface AgentState extends Conversation {
  /** Whether the user has the design open. The agent also works while it is closed. */
  readonly isOpen: boolean;
  readonly isExpanded: boolean;
  readonly run: AgentRun | null;
  /** The time at which the running turn last sent an event. */
  readonly lastEventAt: number;
  /** The chat that the next prompt continues. */
  readonly session: DesignChatSession | null;
  /** The available engines; null until the shell has listed them. */
  readonly engines: readonly DesignEngineInfo[] | null;
  readonly choice: AgentChoice;
  readonly isAuto: boolean;
  /** The text and images that the user has entered but not sent. */
  readonly draft: { readonly text: string; readonly images: readonly PromptImage[] };
  /** The `detail` of the selection that the user removed from the prompt. */
  readonly droppedContext: string | null;
  readonly project: { readonly id: string; readonly name: string } | null;
  /** The progress of the boards that the running turn builds. */
  readonly progress: BuildProgress | null;
  /** The layer or board that the running agent changed last. */
  readonly pointer: { readonly board: string; readonly node: string | null } | null;
  /** The turn whose changes are outlined on the canvas. */
  readonly reviewed: TurnSnapshots | null;
  readonly reviewIndex: number;
}

/**
 * A design session together with its agent chat. It extends `DesignSession`, so that every editing action accepts it.
 */
export interface AgentChat extends DesignSession {
  readonly agent: WritableStore<AgentState>;
}

export const EMPTY_DRAFT: AgentState["draft"] = { text: "", images: [] };

const IMAGE_DATABASE = "orvanebot.design-pictures";

export function createAgentChat(session: DesignSession): AgentChat {
  const continued = readFolderChat(session.folder);
  const { engine, model, thinking, auto } = readDesignDefaults();
  const draftId = `design prompt ${session.folder}`;
  const agent = createStore<AgentState>({
    rows: new Map(),
    reply: null,
    isOpen: false,
    isExpanded: false,
    run: null,
    lastEventAt: 0,
    session: continued,
    engines: null,
    choice: continued
      ? { engine: continued.engine, model: continued.model ?? null, thinking: continued.thinking ?? null }
      : { engine: engine ?? readStoredEngine(), model, thinking },
    // A chat that began without auto mode stays without it, even if the user's default was switched on later.
    isAuto: readAutoMode(session.folder) ?? (!continued && auto),
    draft: { text: readKeptInput(draftId, z.string()) ?? "", images: [] },
    droppedContext: null,
    project: null,
    progress: null,
    pointer: null,
    reviewed: null,
    reviewIndex: 0,
  });
  let { draft } = agent.get();
  agent.subscribe(() => {
    const previous = draft;
    draft = agent.get().draft;
    if (draft.text !== previous.text) keepInput(draftId, draft.text || undefined);
    if (draft.images !== previous.images) void persistUnsentPictures(IMAGE_DATABASE, session.folder, draft.images);
  });
  void readUnsentPictures(IMAGE_DATABASE, session.folder).then((pictures) => {
    if (pictures.length === 0) return;
    const restored = pictures.map((picture) => toPromptImage(picture, "Image"));
    const { draft: current } = agent.get();
    agent.set({ draft: { ...current, images: [...restored, ...current.images].slice(0, MAX_ATTACHMENTS) } });
  });
  return { ...session, agent };
}

export function currentChoice({ agent }: AgentChat): ResolvedChoice | null {
  const { engines, choice } = agent.get();
  return resolveChoice(engines, choice, REMEMBERED_CHOICES);
}

/** The engine, model and thinking level of the next turn; null before the engines are known. */
export function useCurrentChoice(): ResolvedChoice | null {
  const chat = useAgentChat();
  const engines = useAgentState((state) => state.engines);
  const choice = useAgentState((state) => state.choice);
  // biome-ignore lint/correctness/useExhaustiveDependencies: both are read from the chat
  return useMemo(() => currentChoice(chat), [chat, engines, choice]);
}

export const AgentChatContext = createContext<AgentChat | null>(null);

export function useAgentChat(): AgentChat {
  const chat = useContext(AgentChatContext);
  if (!chat) throw new Error("useAgentChat needs an AgentChatContext");
  return chat;
}

/**
 * Subscribes a component to the agent's state. `select` must return stored objects or primitives, never a new object.
 */
export function useAgentState<Value>(select: (state: AgentState) => Value): Value {
  const { agent } = useAgentChat();
  return useSyncExternalStore(agent.subscribe, () => select(agent.get()));
}
