import type { PromptRequest } from "@shared/runtime/protocol";
import type { RuntimeAnswer } from "@/orvane/sdk/runtime/runtime-client";
import { pause, untilStopped } from "@/orvane/sdk/until-stopped";
import { botIdOf } from "../../bots/bot-record";
import { readBotPrefs } from "../../preferences/bot-preferences";
import { threadModel } from "../../preferences/thread-preferences";
import { rememberSentText } from "../../projection/sent-texts";
import { type LiveThread, lastRuntimeModelId } from "../../threads/live-threads";
import { type RuntimeModelRef, runtimeModelRef } from "../../wording/model-names";
import { wakeThreadComputer } from "../computer/wake-computer";
import { syncLiveHistory } from "../history-sync";
import { exchange } from "./refusals";
import type { SendTracker } from "./send-trackers";
import { UnsentMessage } from "./unsent-message";

/** What goes to the agent. The note is for the agent alone. */
export interface MessageContent {
  readonly text: string;
  readonly note: string | undefined;
  readonly images: PromptRequest["parts"];
}

const TRIED_FOR_MS = 150_000;
const TRIES_AGAIN_AFTER_MS = 3000;
/** A gateway that answers sooner has not passed the message on. */
const EARLY_MS = 20_000;

/**
 * Gives a message to the thread's agent, exactly once: what has certainly not arrived is sent again while the computer
 * wakes or the connection is down, and what may have arrived is looked for first. Fails with the reason when the agent
 * refuses it or cannot be reached for long.
 */
export async function deliverPrompt(live: LiveThread, content: MessageContent, send: SendTracker): Promise<void> {
  const deadline = Date.now() + TRIED_FOR_MS;
  for (;;) {
    send.signal.throwIfAborted();
    const startedAt = Date.now();
    const answer = await exchange(live, () => promptRuntime(live, content));
    if (!answer.error) return;
    const { response, error } = answer;
    const isEarly = isGatewayError(answer) && Date.now() - startedAt <= EARLY_MS;
    // The agent's own refusal is worth one look; what was lost between the two is looked for until somebody knows.
    const lookUntil = response && response.status < 502 ? 0 : deadline;
    if (!isEarly && (await hasArrived(live, send, lookUntil))) return;
    if (response && !isEarly) throw new UnsentMessage("agent", refusalText(error.message, response.status));

    const reason = response ? `the computer answered ${response.status} (${error.message})` : error.message;
    const outcome = response ? "so it was not delivered. Send it again." : "so it was not delivered"; // a hint follows
    if (Date.now() > deadline) throw new Error(`${reason}, ${outcome}`);
    console.info(`[orvane bots] ${live.threadId}: ${reason} — waking it and sending again`);
    await untilStopped(wakeThreadComputer(live.bot, live.threadId), send.signal);
    await pause(TRIES_AGAIN_AFTER_MS, send.signal);
  }
}

async function promptRuntime(
  live: LiveThread,
  { text, note, images }: MessageContent,
): Promise<RuntimeAnswer<unknown>> {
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

/** The person's choice for the thread, else what has answered in it so far, else the bot's own. */
function modelOf({ bot, threadId }: LiveThread): RuntimeModelRef | undefined {
  const chosen = readBotPrefs(botIdOf(bot)).threadModels?.[threadId]?.model;
  const [, providerID, modelID] = /^([^/]+)\/(.+)$/.exec((!chosen && lastRuntimeModelId(threadId)) || "") ?? [];
  if (providerID && modelID) return { providerID, modelID };
  const model = threadModel(bot, threadId);
  return model ? runtimeModelRef(model) : undefined;
}

/** Whether the agent has the message although it did not say so. Until it can be asked, nobody knows. */
export async function hasArrived(
  live: LiveThread,
  send: SendTracker,
  deadline = Date.now() + TRIED_FOR_MS,
): Promise<boolean> {
  const isPending = () => live.conversation.sent.some(({ row }) => row.id === send.rowId);
  while (isPending()) {
    const isRead = await syncLiveHistory(live).then(
      () => true,
      () => false,
    );
    if (isRead || Date.now() > deadline || send.signal.aborted) return !isPending();
    await pause(TRIES_AGAIN_AFTER_MS, send.signal);
  }
  return true;
}

/** Some statuses say what to do, where the agent's words do not. */
function refusalText(message: string, status: number): string {
  return [401, 402, 429].includes(status) && !message.includes(String(status)) ? `${message} (${status})` : message;
}

function isGatewayError({ response }: RuntimeAnswer<unknown>): boolean {
  return response?.status === 502 || response?.status === 503;
}
