import { statusOf } from "@shared/errors/status";
import type { PromptRequest } from "@shared/runtime/protocol";
import { isRecord } from "@shared/values/is-record";
import { abortable, pause } from "@/orvane/sdk/abortable";
import type { RuntimeResult } from "@/orvane/sdk/runtime/runtime-client";
import { botIdOf } from "../../bots/bot-record";
import { type RuntimeModelRef, runtimeModelRef } from "../../display-text/model-names";
import { readBotPrefs } from "../../preferences/bot-preferences";
import { lastThreadModel, threadModel } from "../../preferences/thread-preferences";
import { rememberSentText } from "../../projection/sent-texts";
import type { LiveThread } from "../../threads/live-threads";
import { wakeThreadComputer } from "../computer/wake-computer";
import { HISTORY_WAIT_MS, syncLiveHistory } from "../history-sync";
import { openLiveThread } from "../live-stream";
import { sendPrompt } from "./prompt-rejections";
import type { SendTracker } from "./send-trackers";
import { UnsentMessage } from "./unsent-message";

/** The content of a prompt. `note` is sent to the agent but hidden from the user. */
export interface MessageContent {
  readonly text: string;
  readonly note: string | undefined;
  readonly images: PromptRequest["parts"];
}

const WAKE_RETRY_DEADLINE_MS = 150_000;
const WAKE_RETRY_PAUSE_MS = 3000;
/** A gateway error that arrives within this time proves that the message was not forwarded to the agent. */
const EARLY_MS = 20_000;

/**
 * Delivers a message to the agent exactly once. Retries while the computer wakes or the connection is down; if an
 * attempt may have arrived, checks the history before resending. Throws if the agent rejects the message or stays
 * unreachable.
 */
export async function promptWithWakeRetry(live: LiveThread, content: MessageContent, send: SendTracker): Promise<void> {
  const deadline = Date.now() + WAKE_RETRY_DEADLINE_MS;
  for (;;) {
    send.signal.throwIfAborted();
    const startedAt = Date.now();
    const result = await sendPrompt(live, () => promptRuntime(live, content));
    if (!result.error) return;
    const { response, error } = result;
    const isEarly = isGatewayStatus(response?.status) && Date.now() - startedAt <= EARLY_MS;
    // If the agent itself rejected the prompt, check the history once. After a network or gateway error, keep checking
    // for a while. That time starts now, because this computer may have been asleep since the prompt was sent.
    const checkUntil = response && response.status < 502 ? 0 : Date.now() + WAKE_RETRY_DEADLINE_MS;
    if (!isEarly && (await checkMessageArrived(live, send, checkUntil))) return;
    if (response && !isEarly) throw new UnsentMessage("agent", rejectionText(error.message, response.status));

    const reason = response
      ? `the computer answered ${response.status} (${error.message}) before this message reached it`
      : error.message;
    // For a network error, `turnErrorText` adds a hint that tells the user what to do.
    const outcome = response ? "so it was not delivered. Send it again." : "so it was not delivered";
    if (Date.now() > deadline) throw new Error(`${reason}, ${outcome}`);
    console.info(`[orvane bots] ${live.threadId}: ${reason} — waking it and sending again`);
    await wakeForRetry(live, send);
  }
}

async function promptRuntime(
  live: LiveThread,
  { text, note, images }: MessageContent,
): Promise<RuntimeResult<unknown>> {
  const { bot, threadId, handle } = live;
  const { opencodeSessionId: sessionID } = await handle.ensureReady();
  const model = modelOf(live);
  const agent = bot.agent?.name;
  rememberSentText(threadId, text);
  return handle.runtime.prompt({
    sessionID,
    parts: [
      ...(note ? [{ type: "text" as const, text: note, synthetic: true }] : []),
      { type: "text", text },
      ...images,
    ],
    ...(model && { model }),
    ...(agent && { agent }),
  });
}

/** The model that the user chose for the thread, else the one last used in it, else the bot's. */
function modelOf({ bot, threadId }: LiveThread): RuntimeModelRef | undefined {
  const chosen = readBotPrefs(botIdOf(bot)).threadModels?.[threadId]?.model;
  const [, providerID, modelID] = /^([^/]+)\/(.+)$/.exec((!chosen && lastThreadModel(threadId)) || "") ?? [];
  if (providerID && modelID) return { providerID, modelID };
  const model = threadModel(bot, threadId);
  return model ? runtimeModelRef(model) : undefined;
}

/**
 * Checks in the history whether an unacknowledged message arrived. Retries until a fetch succeeds or the deadline
 * passes, waking the computer each time: it is asleep after a restart of the platform.
 */
export async function checkMessageArrived(
  live: LiveThread,
  send: SendTracker,
  deadline = Date.now() + WAKE_RETRY_DEADLINE_MS,
): Promise<boolean> {
  while (isPending(live, send)) {
    const isSynced = await syncLiveHistory(live).then(
      () => true,
      () => false,
    );
    if (isSynced || Date.now() > deadline || send.signal.aborted) return !isPending(live, send);
    await wakeForRetry(live, send);
  }
  return true;
}

/** Whether the agent has not echoed the message yet. */
export function isPending({ conversation }: LiveThread, send: SendTracker): boolean {
  return conversation.sent.some(({ row }) => row.id === send.rowId);
}

/**
 * Wakes the computer and subscribes to its agent. Retries while the connection or the computer is down. With `isNew`,
 * it does not wait for a history that loads slowly. The subscription then follows in the background.
 */
export async function connectToAgent(live: LiveThread, send: SendTracker, { isNew = false } = {}): Promise<void> {
  const deadline = Date.now() + WAKE_RETRY_DEADLINE_MS;
  for (;;) {
    await wakeThreadComputer(live.bot, live.threadId);
    send.signal.throwIfAborted(); // If the computer was stopped meanwhile, opening the thread would start it again.
    try {
      const opening = openLiveThread(live.bot, live.threadId);
      await (isNew ? Promise.race([opening, pause(HISTORY_WAIT_MS, send.signal)]) : opening);
      return;
    } catch (error) {
      if (!isUnreachable(error) || Date.now() > deadline) throw error;
      await pause(WAKE_RETRY_PAUSE_MS, send.signal);
    }
  }
}

/** Whether a history sync got no response, or one from the gateway instead of the agent. */
function isUnreachable(error: unknown): boolean {
  const cause = error instanceof Error ? error.cause : undefined;
  return isRecord(cause) && "status" in cause && (cause.status === undefined || isGatewayStatus(statusOf(cause)));
}

async function wakeForRetry({ bot, threadId }: LiveThread, send: SendTracker): Promise<void> {
  await abortable(wakeThreadComputer(bot, threadId), send.signal);
  await pause(WAKE_RETRY_PAUSE_MS, send.signal);
}

/** Appends 401, 402 or 429 to the message, because the hint shown to the user is chosen from the status in the text. */
export function rejectionText(message: string, status = 0): string {
  return [401, 402, 429].includes(status) && !message.includes(String(status)) ? `${message} (${status})` : message;
}

function isGatewayStatus(status: number | undefined): boolean {
  return status === 502 || status === 503;
}
