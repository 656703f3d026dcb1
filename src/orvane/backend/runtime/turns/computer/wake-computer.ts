import { ignored } from "@shared/errors/ignored";
import { statusOf } from "@shared/errors/status";
import { z } from "zod";
import { cloudApi } from "../../../platform/cloud-api";
import { type BotRecord, botIdOf, findSession } from "../../bots/bot-record";
import { sessionStatus } from "../../bots/platform-records";
import { liveRecordFor } from "../../threads/live-threads";
import { setComputerStatus, showComputerStarting } from "./show-starting";

const WAKE_DEADLINE_MS = 180_000;
const START_STEP_MS = 30_000;
const PAUSE_MS = 1000;

const sessionSchema = z.object({ status: sessionStatus });

/**
 * Wakes a thread's computer if the platform reports it as not running. Returns "ready" or the last stage reached;
 * undefined if the status is unknown. Throws only if the platform refuses because the credits are used up: retrying
 * would not help. The next request to the computer surfaces other errors.
 */
export async function wakeThreadComputer(bot: BotRecord, threadId: string): Promise<string | undefined> {
  if (!findSession(bot, threadId)) return undefined;
  const status = await readComputerStatus(bot, threadId);
  if (status === undefined) return undefined;
  if (status === "running") {
    setComputerStatus(bot, threadId, status);
    return "ready";
  }
  console.info(`[orvane bots] ${bot.project.name}/${threadId}: the computer is ${status} — waking it before the send`);
  const settle = showComputerStarting(bot, threadId);
  const result = await startComputer(bot, threadId).catch((error: unknown) => error);
  const stage = String(result);
  const outcome = stage === "ready" ? "the computer is awake" : `the wake did not finish (${stage}); sending anyway`;
  console.info(`[orvane bots] ${bot.project.name}/${threadId}: ${outcome}`);
  settle(stage === "ready");
  if (statusOf(result) === 402) throw result;
  return stage;
}

/** Fetches the current status of a thread's computer; undefined if the request fails. */
export async function readComputerStatus(bot: BotRecord, threadId: string): Promise<string | undefined> {
  const session = await cloudApi
    .get(`/projects/${botIdOf(bot)}/sessions/${threadId}`)
    .catch(ignored("the status is then unknown"));
  return sessionSchema.safeParse(session).data?.status;
}

/** Starts the computer and polls until it settles or times out. Returns the last stage reached. */
async function startComputer(bot: BotRecord, threadId: string): Promise<string> {
  const { handle } = liveRecordFor(bot, threadId);
  const deadline = Date.now() + WAKE_DEADLINE_MS;
  let stage = "unknown";
  for (let left = WAKE_DEADLINE_MS; left > 0; left = deadline - Date.now()) {
    const response = await handle.start(Math.min(START_STEP_MS, left));
    stage = response?.stage ?? stage;
    const isUnderWay = !response || (response.retriable && ["provisioning", "starting"].includes(response.stage));
    if (!isUnderWay) return stage;
    await new Promise((resolve) => setTimeout(resolve, Math.min(PAUSE_MS, left)));
  }
  return stage;
}
