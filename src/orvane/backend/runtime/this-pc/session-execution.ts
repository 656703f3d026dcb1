import { parseSessionExecution, type SessionExecution } from "@shared/this-pc/session-execution";
import type { ExecutionTarget } from "@/lib/records/computer";
import { cloudApi } from "../../platform/cloud-api";
import { emitBotFrame, onSessionsLoaded } from "../bots/bot-events";
import { type BotRecord, botIdOf, findSession } from "../bots/bot-record";
import { updateSessionLocally } from "../bots/thread-sessions";
import { readBotPrefs } from "../preferences/bot-preferences";
import { saveThreadPreference } from "../preferences/thread-preferences";
import { forgetComputerNotes } from "./noted-threads";
import { syncThreadFolders } from "./thread-folders";

/** The latest write of each thread's execution target, which resolves to whether it succeeded. */
const writes = new Map<string, Promise<boolean>>();
/** The ids of threads whose latest write is still running. */
const writing = new Set<string>();

/**
 * Syncs the threads' execution targets with the platform, which shares them with the user's other devices. Returns a
 * function that stops it.
 */
export function shareExecutionTargets(): () => void {
  return onSessionsLoaded((bot) => {
    adoptSessionExecution(bot);
  });
}

/**
 * Writes a thread's execution target to the platform. Returns false on failure; the next load of the bot's sessions
 * retries it.
 */
export function mirrorExecutionTarget(bot: BotRecord, threadId: string, target: ExecutionTarget): Promise<boolean> {
  const execution = toSessionExecution(target);
  updateSessionLocally(bot, threadId, { metadata: { ...findSession(bot, threadId)?.metadata, execution } });
  const earlier = writes.get(threadId) ?? Promise.resolve(true);
  const write = earlier.then(async () => {
    try {
      await cloudApi.patch(`/projects/${botIdOf(bot)}/sessions/${threadId}`, { metadata: { execution } });
      return true;
    } catch (error) {
      console.warn(`[orvane execution] mirror ${threadId} failed (retried on the next load):`, error);
      return false;
    } finally {
      if (writes.get(threadId) === write) writing.delete(threadId);
    }
  });
  writes.set(threadId, write);
  writing.add(threadId);
  return write;
}

/**
 * Makes sure that the platform has the thread's execution target. Without it, the platform rejects the bot's calls to
 * the user's computer.
 */
export async function ensureMirrored(bot: BotRecord, threadId: string, target: ExecutionTarget): Promise<void> {
  if ((await writes.get(threadId)) === false) await mirrorExecutionTarget(bot, threadId, target);
}

function toSessionExecution(target: ExecutionTarget): SessionExecution {
  const common = { setAt: new Date(target.setAt ?? Date.now()).toISOString(), source: "zoravar" } as const;
  if (target.target === "cloud" || !target.deviceId) return { target: "cloud", ...common };
  return { target: "computer", tunnelId: target.deviceId, computerName: target.deviceName || "This PC", ...common };
}

/**
 * Adopts a move to the cloud that the user made on the web, and writes targets that the platform lacks. A newer target
 * from another desktop is neither adopted nor overwritten.
 */
function adoptSessionExecution(bot: BotRecord): void {
  const local = readBotPrefs(botIdOf(bot)).threadExecution ?? {};
  const adopted: Record<string, ExecutionTarget> = {};
  for (const { session_id: threadId, metadata } of bot.sessions) {
    const target = local[threadId];
    if (!target) continue;
    const remote = parseSessionExecution(metadata);
    const remoteAt = remote && Date.parse(remote.setAt);
    const localAt = target.setAt ?? 0;
    const isMovedOnWeb = remote?.target === "cloud" && remote.source === "web" && (remoteAt ?? 0) > localAt;
    if (target.target === "computer" && isMovedOnWeb) {
      if (bot.busy.has(threadId)) continue;
      adopted[threadId] = { target: "cloud", ...(remoteAt !== undefined && { setAt: remoteAt }) };
      forgetComputerNotes(threadId);
      console.info(`[orvane execution] ${bot.project.name}/${threadId}: switched to cloud on the web`);
    } else if (!sameExecution(remote, target) && (remoteAt ?? -1) < localAt && !writing.has(threadId)) {
      void mirrorExecutionTarget(bot, threadId, target);
    }
  }
  if (Object.keys(adopted).length === 0) return;
  for (const [threadId, target] of Object.entries(adopted)) {
    saveThreadPreference(bot, "threadExecution", threadId, target);
  }
  void syncThreadFolders();
  emitBotFrame(bot);
}

function sameExecution(remote: SessionExecution | undefined, target: ExecutionTarget): boolean {
  if (target.target === "cloud") return remote?.target === "cloud";
  return remote?.target === "computer" && remote.tunnelId === target.deviceId;
}
