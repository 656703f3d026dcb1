import type { RuntimeEvent } from "@/lib/records/runtime-event";
import type { StreamFrame } from "@/lib/records/stream-frame";
import { playReplySound } from "@/lib/sound/reply-sound";
import type { AppAction } from "../actions";
import { openThreadId } from "../app-state";
import type { StoreAccess } from "../effects/effect";
import { markBotReadIfVisible, markGroupReadIfVisible } from "../effects/read-state";
import { notifyBotReply } from "./notify-bot-reply";
import { readReplyAloud } from "./reply-reader";

/** Every frame except those that manage the connection. */
export type DataFrame = Exclude<StreamFrame, { kind: "hello" | "ping" }>;

export function handleFrame(frame: DataFrame, store: StoreAccess): void {
  switch (frame.kind) {
    case "runtime":
      handleRuntimeEvent(frame.event, store);
      return;
    case "notify":
      void notifyBotReply(frame.notification, store);
      return;
    case "bot.deleted":
      store.botSettings.dropChanges(frame.botId);
  }
  const action = actionFor(frame, store);
  if (action) store.applyAction(action);
  const queueId = frame.kind === "message" && frame.message.kind === "text" && frame.message.queueId;
  if (queueId) store.applyAction({ type: "consumePendingQueued", threadId: frame.threadId, queueId });
}

/** Returns undefined for unknown frame kinds, which a newer backend may send. */
function actionFor(
  frame: Exclude<DataFrame, { kind: "runtime" | "notify" }>,
  store: StoreAccess,
): AppAction | undefined {
  switch (frame.kind) {
    case "bot":
      return {
        type: "botPatched",
        bot: markBotReadIfVisible(frame.bot, openThreadId(store.state()), store),
        isLive: true,
      };
    case "bot.deleted":
      return { type: "deleteBot", botId: frame.botId };
    case "message":
      return { type: "messageAdded", threadId: frame.threadId, message: frame.message };
    case "message.patch":
      return { type: "messagePatched", threadId: frame.threadId, message: frame.message };
    case "thread":
      return { type: "threadActive", threadId: frame.threadId, activeLeafId: frame.activeLeafId };
    case "group":
      return { type: "groupPatched", group: markGroupReadIfVisible(frame.group, store) };
    case "group.deleted":
      return { type: "groupDeleted", groupId: frame.groupId };
    case "computer": {
      const { botId, threadId, state } = frame;
      return { type: "provisioning", botId, threadId, on: state === "provisioning" };
    }
    case "computer-ask":
      return { type: "computerAsk", ask: frame.ask };
    case "computer-ask.done":
      return { type: "computerAskDone", id: frame.id };
    case "computer-control": {
      const { botId, held, helpReason } = frame;
      return { type: "computerControl", botId, held, helpReason };
    }
    case "screen": {
      const { botId, threadId, png, mime = "image/png" } = frame;
      return { type: "screenFrame", botId, threadId, png, mime };
    }
    case "config": {
      const { kind: _kind, anthropic: _anthropic, openaiCompat: _compat, fleet: _fleet, ...config } = frame;
      return { type: "configStatus", config };
    }
    case "sections":
      return { type: "sections", sections: frame.sections };
    case "routine":
      return { type: "routinePatched", routine: frame.routine };
    case "routine.deleted":
      return { type: "routineDeleted", routineId: frame.routineId };
    case "routine.run":
      return { type: "routineRunPatched", run: frame.run };
    case "webhook":
      return { type: "webhookPatched", webhook: frame.webhook };
    case "webhook.deleted":
      return { type: "webhookDeleted", webhookId: frame.webhookId };
    case "webhook.attempt":
      return { type: "webhookAttempted", attempt: frame.attempt };
    case "bot.queued":
      return { type: "botQueues", queues: frame.queues };
  }
}

function handleRuntimeEvent(event: RuntimeEvent, store: StoreAccess): void {
  if (event.type === "content.delta") return; // Message frames contain the same text.
  store.applyAction({ type: "modelVariantRuntime", event });
  if (event.type !== "turn.completed") return;
  if (event.ok) readReplyAloud(store.state(), event.threadId);
  playReplySound();
}
