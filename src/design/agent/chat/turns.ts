import {
  BUSY_IN_CODE,
  type DesignAgentEvent,
  type DesignPromptInput,
  MAX_PROMPT_LENGTH,
} from "@shared/design-agent/turns";
import { ignored } from "@shared/errors/ignored";
import { bridgeErrorText } from "@/lib/bridge/bridge-error";
import { showError } from "@/lib/notices/notices";
import { showHint } from "../../actions/editor";
import type { DesignSnapshot } from "../../model/document/snapshot";
import { selectedBoard } from "../../model/session";
import { turnChanges } from "../review/turn-changes";
import { type AgentChat, type AgentRun, currentChoice, EMPTY_DRAFT } from "./agent-chat";
import { storeAutoMode } from "./choice";
import { notifyIfAway, notifyTurnEnded, notifyWhileWaiting } from "./notify-user";
import { MAX_ATTACHMENTS, type PromptImage } from "./prompt-images";
import {
  appendRow,
  applyEvent,
  type Conversation,
  isWaitingForUser,
  markRowsFinished,
  newRowId,
  rowsOfHistory,
  withoutRow,
} from "./rows";
import { boardReference, selectionContext } from "./selection-context";
import { boardsToReview, followUndoSteps } from "./settle-turn";
import { type DesignChatSession, storeBoardChats, storeFolderChat } from "./stored-chats";

export interface Prompt {
  readonly text: string;
  readonly images?: readonly PromptImage[];
  /** The label that the chat shows with the prompt. If set, the agent is not told about the selection. */
  readonly chip?: string;
  /** The design that "Undo all" restores, if it differs from the current one. */
  readonly before?: DesignSnapshot;
}

export const AGENT_BUSY = "Wait until the agent is ready";
/** The time in milliseconds to wait for the file watcher to report the agent's last save. */
const LAST_SAVE_MS = 700;
const NUDGE_PROMPT =
  "Keep going from where you stopped. Save each board as soon as it is done, one board at a time, and tell me when they are all built.";

/**
 * Sends the typed prompt. If the turn cannot start, the prompt is put back into the field, before any text that was
 * typed meanwhile.
 */
export async function sendDraft(chat: AgentChat): Promise<void> {
  const { draft } = chat.agent.get();
  const text = draft.text.trim();
  if (!text) return;
  if (!canSend(chat)) return showHint(chat, AGENT_BUSY);
  chat.agent.set({ draft: EMPTY_DRAFT });
  if (await startTurn(chat, { text, images: draft.images })) return;
  const { draft: next } = chat.agent.get();
  const images = [...draft.images, ...next.images].slice(0, MAX_ATTACHMENTS);
  chat.agent.set({ draft: { text: next.text ? `${draft.text}\n${next.text}` : draft.text, images } });
}

/**
 * Starts a turn and resolves to whether it started. If not, the reason is shown in the chat, or in a notice if the chat
 * is closed.
 */
export async function startTurn(chat: AgentChat, prompt: Prompt): Promise<boolean> {
  const failure = await sendPrompt(chat, prompt);
  if (failure) notifyIfAway(chat, { title: "The design agent could not start", text: failure, isError: true });
  return failure === null;
}

export function canSend(chat: AgentChat): boolean {
  return Boolean(chat.bridge.prompt && !chat.agent.get().run && currentChoice(chat) && chat.document.get().snapshot);
}

/**
 * Sends a prompt. Resolves to null once the turn is running, or to the reason why it cannot start. Unless the agent is
 * busy, the chat shows that reason too.
 */
export async function sendPrompt(chat: AgentChat, prompt: Prompt): Promise<string | null> {
  const { agent, bridge, document, folder } = chat;
  const { text, images = [], chip } = prompt;
  const { snapshot } = document.get();
  const choice = currentChoice(chat);
  if (!text || !bridge.prompt || !choice || !snapshot || agent.get().run) return AGENT_BUSY;

  const { rows, session, isAuto, droppedContext } = agent.get();
  const selected = chip === undefined ? selectionContext(chat) : null;
  const context = selected?.detail === droppedContext ? null : selected;
  const board = selectedBoard(chat);
  const rowId = newRowId();
  const pictures = images.map(({ preview }) => preview);
  const row = { role: "user", text, chip: chip ?? context?.label ?? null, images: pictures } as const;
  const input: Omit<DesignPromptInput, "request" | "sessionId"> = {
    folder,
    agent: choice.engine.id,
    model: choice.model.id,
    thinking: choice.thinking?.id ?? null,
    prompt: context ? `${text}\n\n(Selected in Orvane Design: ${context.detail})` : text,
    images: images.map(({ data, mimeType }) => ({ data, mimeType })),
    title: board?.name ?? null,
    auto: isAuto && choice.engine.canAuto === true,
  };
  const continued = session?.engine === choice.engine.id ? session : null;

  const start = async (sessionId: string | null): Promise<void> => {
    const request = newRowId();
    const startedAt = Date.now();
    const engine = choice.engine.id;
    // Read the design again: the user may have edited it since an earlier attempt.
    const before = prompt.before ?? document.get().snapshot ?? snapshot;
    agent.set({
      run: { request, id: null, engine, board: board?.id, startedAt, before, isEnding: false, stopping: null },
      lastEventAt: startedAt,
    });
    await document.flush(); // Save first, because the agent reads the files.
    const response = await bridge.prompt?.({ ...input, request, sessionId });
    if (response) setRunId(chat, request, response.runId);
  };
  agent.set({ rows: appendRow(rows, row, rowId), isExpanded: true });
  try {
    if (input.prompt.length > MAX_PROMPT_LENGTH) {
      const limit = `A prompt can have up to ${MAX_PROMPT_LENGTH.toLocaleString("en")} characters`;
      const isTextTooLong = text.length > MAX_PROMPT_LENGTH;
      const nextStep = isTextTooLong ? ". Shorten it first." : ", with the names of the selected layers. Select fewer.";
      throw new Error(limit + nextStep);
    }
    try {
      await start(continued?.id ?? null);
    } catch (error) {
      const isBusy = bridgeErrorText(error) === BUSY_IN_CODE;
      if (!continued || isBusy || agent.get().run?.stopping) throw error;
      await start(null);
    }
    return null;
  } catch (error) {
    const failure = bridgeErrorText(error);
    const kept = withoutRow(markRowsFinished(getConversation(chat)).rows, rowId);
    agent.set({ run: null, reply: null, rows: appendRow(kept, { role: "error", text: failure }) });
    void resumeTurn(chat); // The shell may have rejected this turn because an earlier one is still running.
    return failure;
  }
}

/**
 * Takes over a turn that was started before the page was reloaded. It may have ended meanwhile. Undoing it only covers
 * changes from now on, because the design before the turn is unknown.
 */
export async function resumeTurn(chat: AgentChat): Promise<void> {
  const { agent, bridge, document, folder } = chat;
  const reason = "if a turn is still running, the shell rejects the next prompt, and this is called again";
  const turn = await bridge.lastTurn?.(folder).catch(ignored(reason));
  const before = document.get().snapshot;
  const { rows, run } = agent.get();
  if (!turn || !before || run) return;
  const { request, runId, engine, startedAt, prompt, sessionId } = turn;
  const isPartial = turn.events.some(({ type }) => type === "step");
  const rowId = newRowId();
  agent.set({
    run: { request, id: runId, engine, startedAt, before, isPartial, isEnding: false, stopping: null },
    rows: appendRow(rows, { role: "user", text: prompt, chip: null, images: [] }, rowId),
    isExpanded: true,
  });
  for (const event of turn.events) handleAgentEvent(chat, event);
  if (!sessionId || rows.size > 0) return;

  const reading = bridge.history?.({ folder, engine, sessionId });
  const history = (await reading?.catch(ignored("only the conversation before the turn is missing"))) ?? [];
  const earlier = rowsOfHistory(
    history.slice(
      0,
      history.findLastIndex(({ role }) => role === "user"),
    ),
  );
  const latest = agent.get().rows;
  if (latest.has(rowId)) agent.set({ rows: new Map([...earlier, ...latest]) });
}

/**
 * Calls the listener as soon as a turn is running, which can be long before `sendPrompt` resolves. Returns the
 * unsubscribe function.
 */
export function onTurnStart({ agent }: AgentChat, onStart: () => void): () => void {
  const stop = agent.subscribe(() => {
    if (!agent.get().run?.id) return;
    stop();
    onStart();
  });
  return stop;
}

/** Applies an event of the running turn. Events of other turns are ignored. */
export function handleAgentEvent(chat: AgentChat, event: DesignAgentEvent): void {
  const { agent } = chat;
  const { run } = agent.get();
  if (!run || run.isEnding) return;
  if (run.id === null ? event.request !== run.request : event.runId !== run.id) return;
  setRunId(chat, run.request, event.runId);
  agent.set({ lastEventAt: Date.now(), ...applyEvent(getConversation(chat), event) });
  if (event.type === "session") keepNewChat(chat, run, event.sessionId);
  if (event.type === "permission") agent.set({ isExpanded: true });
  if (event.type === "permission" || event.type === "permission-resolved") notifyWhileWaiting(chat);
  if (event.type === "done") void endTurn(chat, run, event);
}

/** Stores the chat of a running turn, so that it can be continued if the app ends before the turn. */
function keepNewChat(chat: AgentChat, { engine, board }: AgentRun, id: string): void {
  continueChat(chat, { engine, id });
  const { session, isAuto } = chat.agent.get();
  if (session && board !== undefined) storeBoardChats(chat.folder, [board], { ...session, auto: isAuto });
}

function getConversation({ agent }: AgentChat): Conversation {
  const { rows, reply } = agent.get();
  return { rows, reply };
}

function setRunId(chat: AgentChat, request: string, id: string): void {
  const { run } = chat.agent.get();
  if (run?.request !== request || run.id !== null) return;
  chat.agent.set({ run: { ...run, id } });
  if (run.stopping) void requestStop(chat, id);
}

interface TurnEnd {
  readonly runId: string;
  readonly sessionId: string | null;
  readonly error: string | null;
}

async function endTurn(chat: AgentChat, { request, engine }: AgentRun, end: TurnEnd): Promise<void> {
  const { agent, bridge, document, folder } = chat;
  const { runId, sessionId, error } = end;
  notifyTurnEnded(chat, agent.get().reply?.text ?? "", error);
  if (sessionId) continueChat(chat, { engine, id: sessionId });
  bridge.turnSeen?.(runId).catch(ignored("after a reload, the end of the turn is shown again"));
  updateRun(chat, (run) => ({ ...run, isEnding: true }));
  agent.set(markRowsFinished(getConversation(chat)));

  await new Promise((resolve) => setTimeout(resolve, LAST_SAVE_MS));
  await document.reload(); // The file watcher may report the last save late on a busy machine.
  const { run, session, isAuto } = agent.get();
  const after = document.get().snapshot;
  if (run?.request !== request || !after) return;

  const turn = { before: run.before, after };
  const changes = turnChanges(turn);
  const boards = boardsToReview(changes);
  let { rows } = agent.get();
  if (error !== null && error !== "Stopped") rows = appendRow(rows, { role: "error", text: error });
  for (const id of boards) {
    const failure = after.errors.get(id);
    if (failure === undefined) continue;
    const name =
      after.manifest.pages.flatMap(({ artboards }) => artboards).find((board) => board.id === id)?.name ?? id;
    const prompt = `The ${boardReference({ id, name })} doesn't load: ${failure}. Fix that file so it is valid JSON in Design's node format, keeping everything you built.`;
    rows = appendRow(rows, { role: "error", text: `"${name}" doesn't load: ${failure}`, fix: { board: id, prompt } });
  }
  const cardId = newRowId();
  if (changes.length > 0) {
    const { isPartial = false } = run;
    rows = appendRow(rows, { role: "changes", changes, turn, isPartial, status: "pending" }, cardId);
  }

  // Use the board that was selected at the start of the turn, because the one selected now may have a chat of its own.
  if (session) storeBoardChats(folder, run.board ? [run.board, ...boards] : boards, { ...session, auto: isAuto });
  chat.editor.set({ marked: new Set(boards) });
  agent.set({ rows, reviewed: changes.length > 0 ? turn : null, reviewIndex: 0, run: null });
  followUndoSteps(chat, cardId, turn);
  if (run.stopping === "nudge") void startTurn(chat, { text: NUDGE_PROMPT });
}

/** Makes this the chat that the next prompt in the folder continues, with the current model and thinking level. */
export function continueChat(chat: AgentChat, { engine, id }: Pick<DesignChatSession, "engine" | "id">): void {
  const { agent, folder } = chat;
  const choice = currentChoice(chat);
  const isUsed = choice?.engine.id === engine;
  const session = { engine, id, ...(isUsed && { model: choice.model.id, thinking: choice.thinking?.id }) };
  agent.set({ session });
  storeFolderChat(folder, session);
  storeAutoMode(folder, agent.get().isAuto);
}

/**
 * Ends the running turn, if necessary after waiting for its id. After a "nudge", the agent is then asked to continue.
 */
export function stopTurn(chat: AgentChat, stopping: "stop" | "nudge" = "stop"): void {
  const { run } = chat.agent.get();
  if (!run || run.isEnding) return;
  updateRun(chat, () => ({ ...run, stopping }));
  if (run.id !== null) void requestStop(chat, run.id);
}

/** Asks the shell to stop a turn. If that fails, the user can try again. */
async function requestStop(chat: AgentChat, id: string): Promise<void> {
  try {
    if (await chat.bridge.stop?.(id)) return;
  } catch (error) {
    showError(bridgeErrorText(error), { title: "The design agent could not be stopped" });
  }
  updateRun(chat, (run) => (run.id === id ? { ...run, stopping: null } : run));
}

function updateRun({ agent }: AgentChat, update: (run: AgentRun) => AgentRun): void {
  const { run } = agent.get();
  if (run) agent.set({ run: update(run) });
}

/**
 * Returns how long the running turn has been silent, in milliseconds. While the agent waits for the user's answer, it
 * is 0.
 */
export function silenceDuration({ agent }: AgentChat, now: number): number {
  const { run, rows, lastEventAt, progress } = agent.get();
  if (!run || run.isEnding || isWaitingForUser(rows)) return 0;
  return now - Math.max(run.startedAt, lastEventAt, progress?.lastChange ?? 0);
}
