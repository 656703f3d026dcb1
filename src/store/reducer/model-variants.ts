import type { RuntimeEvent } from "@/lib/records/runtime-event";
import { taskView } from "@/lib/threads/task-view";
import { type AppState, type ModelVariantSession, ownsThread } from "../app-state";
import type { Changes } from "./changes";

/** Tracks the model variants that an engine reports during a turn. They apply only to that engine and model. */
export const modelVariantChanges = {
  modelVariantRuntime(state, { event }) {
    const known = state.modelVariantSessions[event.threadId];
    const session = sessionAfterEvent(state, event, known);
    if (session === known || !session) return state;
    return { ...state, modelVariantSessions: { ...state.modelVariantSessions, [event.threadId]: session } };
  },
} satisfies Changes;

/** Drops the entries whose thread no longer uses that engine and model. */
export function pruneModelVariantSessions(state: AppState): AppState {
  const known = Object.entries(state.modelVariantSessions);
  const current = known.filter(([threadId, session]) => {
    const selection = selectionOf(state, threadId);
    return selection?.instanceId === session.instanceId && selection.model === session.model;
  });
  return current.length === known.length ? state : { ...state, modelVariantSessions: Object.fromEntries(current) };
}

function sessionAfterEvent(
  state: AppState,
  event: RuntimeEvent,
  known: ModelVariantSession | undefined,
): ModelVariantSession | undefined {
  if (event.type !== "turn.started" && event.type !== "turn.completed" && event.type !== "session.model-variants") {
    return known;
  }
  const { turnId, createdAt } = event;
  const selection = selectionOf(state, event.threadId);
  if (!turnId || !selection || selection.instanceId !== event.providerInstanceId) return known;
  const engine = state.instances.find(({ instanceId }) => instanceId === selection.instanceId);
  if (!engine?.capabilities.modelVariants) return known;

  const { instanceId, model } = selection;
  if (event.type === "turn.started") {
    const isLate = known && (known.turnId === turnId || Date.parse(known.startedAt) > Date.parse(createdAt));
    return isLate ? known : { instanceId, model, turnId, startedAt: createdAt, acceptingUpdates: true };
  }
  const isOpen =
    known?.acceptingUpdates && known.turnId === turnId && known.instanceId === instanceId && known.model === model;
  if (!isOpen) return known;
  if (event.type === "turn.completed") return { ...known, acceptingUpdates: false };
  return event.model === model ? { ...known, variants: event.variants } : known;
}

function selectionOf(state: AppState, threadId: string) {
  const bot = state.bots.find((candidate) => ownsThread(candidate, threadId));
  return bot && taskView(bot, threadId).modelSelection;
}
