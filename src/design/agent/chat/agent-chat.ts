import type { DesignEngineInfo } from "@shared/design-agent/engines";
import { createContext, useContext, useMemo, useSyncExternalStore } from "react";
import { z } from "zod";
import { keepInput, readKeptInput } from "@/lib/drafts/kept-input";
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
  rememberedAuto,
  rememberedEngine,
  resolveChoice,
} from "./choice";
import type { PromptImage } from "./prompt-images";
import type { Conversation } from "./rows";
import { type DesignChatSession, readFolderChat } from "./stored-chats";

/** The turn in flight. It lasts until its changes are on the card, a moment after its last event. */
export interface AgentRun {
  /** The page's own id. The shell repeats it in each event. */
  readonly request: string;
  /** The shell's id; null until it is known. */
  readonly id: string | null;
  readonly engine: string;
  readonly startedAt: number;
  /** The design as it would be without the agent's work. */
  readonly before: DesignSnapshot;
  readonly isEnding: boolean;
  /** Set once the user has asked for the end. After a nudge, the next turn carries on. */
  readonly stopping: "stop" | "nudge" | null;
}

export interface AgentState extends Conversation {
  /** Whether the user has the design open. The agent works on without that. */
  readonly isOpen: boolean;
  readonly isExpanded: boolean;
  readonly run: AgentRun | null;
  /** When the running turn last sent an event. */
  readonly lastEventAt: number;
  /** The chat that the next prompt continues. */
  readonly session: DesignChatSession | null;
  /** Null before the shell has answered. */
  readonly engines: readonly DesignEngineInfo[] | null;
  readonly choice: AgentChoice;
  readonly isAuto: boolean;
  /** What the user has typed and attached but not sent. */
  readonly draft: { readonly text: string; readonly images: readonly PromptImage[] };
  /** The label of the selection that the user has removed from the prompt. */
  readonly droppedContext: string | null;
  readonly project: { readonly id: string; readonly name: string } | null;
  /** The boards that the running turn builds. */
  readonly progress: BuildProgress | null;
  /** Where the running agent last changed something. */
  readonly pointer: { readonly board: string; readonly node: string | null } | null;
  /** The turn whose changes the canvas outlines. */
  readonly reviewed: TurnSnapshots | null;
  readonly reviewIndex: number;
}

/** A session with its design agent, so that every action accepts it too. */
export interface AgentChat extends DesignSession {
  readonly agent: WritableStore<AgentState>;
}

export const EMPTY_DRAFT: AgentState["draft"] = { text: "", images: [] };

/** The pictures of unsent prompts, by folder. They are too large for the storage that keeps the text. */
const unsentImages = new Map<string, readonly PromptImage[]>();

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
      ? { engine: rememberedEngine(), model: null, thinking: null }
      : { engine: engine ?? rememberedEngine(), model, thinking },
    // Off stays off: a default that was switched on later does not hold for a chat that began without it.
    isAuto: rememberedAuto(session.folder) ?? (!continued && auto),
    draft: { text: readKeptInput(draftId, z.string()) ?? "", images: unsentImages.get(session.folder) ?? [] },
    droppedContext: null,
    project: null,
    progress: null,
    pointer: null,
    reviewed: null,
    reviewIndex: 0,
  });
  let { draft } = agent.get();
  agent.subscribe(() => {
    if (draft === agent.get().draft) return;
    draft = agent.get().draft;
    keepInput(draftId, draft.text || undefined);
    unsentImages.set(session.folder, draft.images);
  });
  return { ...session, agent };
}

export function currentChoice({ agent }: AgentChat): ResolvedChoice | null {
  const { engines, choice } = agent.get();
  return resolveChoice(engines, choice, REMEMBERED_CHOICES);
}

/** What the next turn runs on; null before the engines are known. */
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

/** `select` must return stored objects or primitives, never a new object. */
export function useAgentState<Value>(select: (state: AgentState) => Value): Value {
  const { agent } = useAgentChat();
  return useSyncExternalStore(agent.subscribe, () => select(agent.get()));
}
