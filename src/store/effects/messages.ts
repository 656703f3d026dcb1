import { ignored } from "@shared/errors/ignored";
import { type CardAnswer, cardAnswer, dismissedCardAnswer, typedApprovalAnswer } from "@/lib/approvals/card-answer";
import { reviewedPreviewSha } from "@/lib/approvals/reviewed-preview";
import type { Bot } from "@/lib/records/bot";
import type { MessageCard } from "@/lib/records/card";
import { type AppState, ownsThread } from "../app-state";
import { findCard, openQuestionCard } from "../reducer/messages";
import { ensureSettingsSaved } from "../settings/settings-gate";
import { deliverMessage, steerQueuedMessage, stopWork } from "./deliver";
import type { Effects } from "./effect";
import { request } from "./request";

export const messageEffects = {
  async send({ botId, threadId, text, sendId = "", replyToId, onSent }, store, before) {
    const bots = before.bots.filter(({ id }) => id === botId);
    const question = openQuestionCard(bots[0]?.messages ?? []);
    const reached = store.resolveThreadId(botId, threadId);
    reached.catch(ignored("handled below, where `reached` is awaited"));
    try {
      await deliverMessage(store, { to: botId, sendId, text }, async () => {
        const sentTo = await reached;
        await ensureSettingsSaved(store, bots, sentTo);
        return request("POST", ["bots", botId, "messages"], { text, replyToId, threadId: sentTo, sendId });
      });
    } catch (error) {
      if (question) store.applyAction({ type: "cardReopened", botId, messageId: question.id });
      throw error;
    }
    onSent?.();
    if (question) await persistCard(botId, question.id, { dismissed: true });
  },

  async editMessage({ botId, threadId, messageId, text, onSent }, store, before) {
    const bots = before.bots.filter(({ id }) => id === botId);
    await ensureSettingsSaved(store, bots, threadId);
    await request("POST", ["bots", botId, "messages", messageId, "edit"], { text, threadId });
    onSent?.();
  },

  async interrupt({ botId, threadId }, store) {
    const reached = store.resolveThreadId(botId, threadId);
    reached.catch(ignored("handled below, where `reached` is awaited"));
    const stopTurn = async () => {
      const stopped = await reached;
      await request("POST", ["bots", botId, "interrupt"], stopped ? { threadId: stopped } : undefined);
    };
    await stopWork(store, botId, stopTurn, threadId !== undefined && threadId !== "");
  },

  async answerCard(place, store, before) {
    const { botId, threadId, groupId, messageId, answer, onSent } = place;
    const card = findCard(before, place);
    const reopenCard = () => store.applyAction({ type: "cardReopened", botId, messageId, groupId });
    if (card?.requestId) {
      try {
        await ensureSettingsSaved(store, groupId ? [] : before.bots.filter(({ id }) => id === botId), threadId);
        await postRequestAnswer(threadOf(before, place), card.requestId, requestAnswerFor(card, answer));
      } catch (error) {
        reopenCard();
        store.applyAction({ type: "requestReopened", requestId: card.requestId }); // also if another thread is shown by now
        throw error;
      }
      onSent?.();
    } else if (card && !groupId) {
      store.dispatch({ type: "send", botId, threadId, text: answer, onSent, onError: reopenCard });
      await persistCard(botId, messageId, { answered: answer, dismissed: true });
    }
  },

  async dismissCard(place, store, before) {
    const { botId, groupId, messageId } = place;
    const card = findCard(before, place);
    if (!card) return;
    if (!card.requestId) {
      if (!groupId) await persistCard(botId, messageId, { dismissed: true });
      return;
    }
    try {
      await postRequestAnswer(threadOf(before, place), card.requestId, dismissedCardAnswer(card));
    } catch (error) {
      store.applyAction({ type: "cardReopened", botId, messageId, groupId }); // the bot is still waiting for an answer
      throw error;
    }
  },

  async decideRequest({ threadId, requestId, onSent, ...action }, store, before) {
    const { behavior, message, answers, reviewedSha256, always } = action;
    if (before.decidedRequests[requestId]) return;
    try {
      await ensureSettingsSaved(store, workersOf(before, threadId), threadId);
      await postRequestAnswer(threadId, requestId, { behavior, message, answers, reviewedSha256, always });
    } catch (error) {
      store.applyAction({ type: "requestReopened", requestId });
      throw error;
    }
    onSent?.();
  },

  async cancelQueued({ botId, threadId, queueId }, store) {
    await request("DELETE", ["bots", botId, "queue", queueId], { threadId });
    store.applyAction({ type: "cancelQueued", botId, threadId, queueId });
  },

  async steerQueued({ botId, threadId, queueId, onSettled }, store) {
    await steerQueuedMessage(store, ["bots", botId, "queue", queueId], threadId);
    onSettled?.();
  },
} satisfies Effects;

interface RequestAnswer {
  readonly behavior: CardAnswer["behavior"];
  readonly message?: string;
  readonly answers?: readonly (readonly string[])[];
  readonly reviewedSha256?: string;
  readonly always?: boolean;
}

async function postRequestAnswer(threadId: string, requestId: string, answer: RequestAnswer): Promise<void> {
  await request("POST", ["threads", threadId, "respond"], { requestId, ...answer });
}

function requestAnswerFor(card: MessageCard, answer: string): RequestAnswer {
  const skill = card.tool ? card.skillRequest : undefined;
  if (!skill) return cardAnswer(card, answer);
  const behavior = typedApprovalAnswer(answer);
  return { behavior, reviewedSha256: behavior === "allow" ? reviewedPreviewSha(skill) : undefined };
}

/** Persists the state of a card without a request. */
async function persistCard(botId: string, messageId: string, fields: Partial<MessageCard>): Promise<void> {
  await request("POST", ["bots", botId, "cards", messageId], fields).catch(
    ignored("no turn depends on it, and the card only shows its choices again after a reload"),
  );
}

function threadOf(
  { bots, groups }: AppState,
  { botId, groupId, threadId }: { readonly botId: string; readonly groupId?: string; readonly threadId?: string },
): string {
  const owner = groupId ? groups.find(({ id }) => id === groupId) : bots.find(({ id }) => id === botId);
  return threadId || (owner?.threadId ?? "");
}

/** The bots that work in a thread: its owner, or the members of its group. */
function workersOf({ bots, groups }: AppState, threadId: string): readonly Bot[] {
  const memberIds = groups.filter((group) => ownsThread(group, threadId)).flatMap((group) => group.memberIds);
  return bots.filter((bot) => ownsThread(bot, threadId) || memberIds.includes(bot.id));
}
