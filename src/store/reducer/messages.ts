import type { MessageCard } from "@/lib/records/card";
import type { ChatMessage, OptionsMessage } from "@/lib/records/message";
import type { AppState, StoredBot } from "../app-state";
import { type Changes, changeItem, updateBotInState, withMascotMotion, withoutKey } from "./changes";
import { settleOptimisticActivity, startOptimisticActivity } from "./optimistic-activity";
import { changeGroupMessages, hasSendId, optimisticUserMessage, removeOptimistic } from "./transcript";

export const messageChanges = {
  /** Optimistically adds the message and marks the bot as working. */
  send(state, { botId, threadId, text, sendId = "", replyToId }) {
    const sent = updateBotInState(state, botId, (bot) => {
      const answered = { ...bot, messages: withoutOpenQuestion(bot.messages) };
      if (bot.threadId !== threadId || bot.messages.some((message) => hasSendId(message, sendId))) return answered;
      const steered = (bot.busy && canQueueMessages(state, bot)) || undefined;
      const copy = optimisticUserMessage({ text, sendId, replyToId, steered, parentId: bot.activeLeafId });
      const shown = { ...answered, messages: [...answered.messages, copy], activeLeafId: copy.id };
      return startOptimisticActivity(shown);
    });
    return withMascotMotion({ ...sent, markedUnreadId: null }, botId, "working");
  },

  optimisticMessageRemoved: (state, { sendId }) => ({
    ...state,
    bots: state.bots.map((bot) => {
      const changed = removeOptimistic(bot, sendId);
      return changed === bot ? bot : settleOptimisticActivity(changed);
    }),
    groups: state.groups.map((group) => changeGroupMessages(group, (thread) => removeOptimistic(thread, sendId))),
  }),

  editMessage: (state, { botId }) => withMascotMotion(state, botId, "working"),

  answerCard(state, { botId, groupId, messageId, answer }) {
    const place = { botId, groupId, messageId };
    const requestId = findCard(state, place)?.requestId;
    const isDismissed = !groupId && !requestId;
    const answered = changeCard(state, place, () => ({ answered: answer, ...(isDismissed && { dismissed: true }) }));
    const decided = requestId ? withDecision(answered, requestId, "answer") : answered;
    return groupId ? decided : withMascotMotion(decided, botId, "working");
  },

  dismissCard: (state, place) => changeCard(state, place, () => ({ dismissed: true })),

  cardReopened: (state, place) => changeCard(state, place, () => ({ answered: undefined, dismissed: undefined })),

  /** Later decisions on the same request are ignored. */
  decideRequest: (state, { requestId, behavior }) => withDecision(state, requestId, behavior),

  requestReopened: (state, { requestId }) => ({
    ...state,
    decidedRequests: withoutKey(state.decidedRequests, requestId),
  }),
} satisfies Changes;

function withDecision(state: AppState, requestId: string, decision: "allow" | "deny" | "answer"): AppState {
  return { ...state, decidedRequests: { [requestId]: decision, ...state.decidedRequests } };
}

interface CardLocation {
  readonly botId: string;
  readonly groupId?: string;
  readonly messageId: string;
}

/** Finds a card in the shown thread of a bot or group. */
export function findCard(state: AppState, { botId, groupId, messageId }: CardLocation): MessageCard | undefined {
  const owner = groupId ? state.groups.find(({ id }) => id === groupId) : state.bots.find(({ id }) => id === botId);
  const message = owner?.messages?.find(({ id }) => id === messageId);
  return message?.kind === "options" ? message.card : undefined;
}

/** The first open card without a request. Such a card only suggests replies, so any message dismisses it. */
export function openQuestionCard(messages: readonly ChatMessage[]): OptionsMessage | undefined {
  return messages.find(isOpenQuestion);
}

function withoutOpenQuestion(messages: readonly ChatMessage[]): readonly ChatMessage[] {
  return changeItem(messages, isOpenQuestion, (message) => withCard(message, () => ({ dismissed: true })));
}

function isOpenQuestion(message: ChatMessage): message is OptionsMessage {
  return message.kind === "options" && !message.card.requestId && !message.card.dismissed;
}

type CardAnswerFields = Pick<MessageCard, "answered" | "dismissed">;

function changeCard(state: AppState, place: CardLocation, fields: (card: MessageCard) => CardAnswerFields): AppState {
  const change = (messages: readonly ChatMessage[]) =>
    changeItem(
      messages,
      ({ id }) => id === place.messageId,
      (message) => withCard(message, fields),
    );
  if (!place.groupId)
    return updateBotInState(state, place.botId, (bot) => ({ ...bot, messages: change(bot.messages) }));
  const groups = changeItem(
    state.groups,
    ({ id }) => id === place.groupId,
    (group) => changeGroupMessages(group, (thread) => ({ ...thread, messages: change(thread.messages) })),
  );
  return { ...state, groups };
}

function withCard(message: ChatMessage, fields: (card: MessageCard) => CardAnswerFields): ChatMessage {
  return message.kind === "options" ? { ...message, card: { ...message.card, ...fields(message.card) } } : message;
}

function canQueueMessages(state: AppState, bot: StoredBot): boolean {
  const engine = state.instances.find(({ instanceId }) => instanceId === bot.modelSelection.instanceId);
  return engine?.capabilities.queueing === true;
}
