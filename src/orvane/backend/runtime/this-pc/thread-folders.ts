import type { ComputerExecution } from "@/lib/records/computer";
import { type BotRecord, botIdOf } from "../bots/bot-record";
import { listBots } from "../bots/registry";
import { readBotPrefs } from "../preferences/bot-preferences";
import { saveThreadPreference, threadExecutionTarget } from "../preferences/thread-preferences";
import { localComputerBridge, parseComputerState, sameFolderLoose } from "./local-computer";

/** The folders that a thread may use, starting with its working folder. */
export function threadFoldersOf({
  workingDirectory = "",
  additionalFolders = [],
}: ComputerExecution): readonly string[] {
  return [workingDirectory, ...additionalFolders].filter((folder) => folder !== "");
}

/** Sends the worker the folders of all threads that run on this computer. */
async function pushThreadFolders(): Promise<void> {
  const bridge = localComputerBridge();
  if (!bridge) return;
  const { deviceId } = parseComputerState(await bridge.status());
  const targets = listBots().flatMap((bot) => Object.entries(readBotPrefs(botIdOf(bot)).threadExecution ?? {}));
  const folders = targets.flatMap(([threadId, target]) =>
    target?.target === "computer" && (!target.deviceId || target.deviceId === deviceId)
      ? [[threadId, threadFoldersOf(target)] as const]
      : [],
  );
  await bridge.setThreadFolders(Object.fromEntries(folders.filter(([, own]) => own.length > 0)));
}

/** Like `pushThreadFolders`, but never rejects. */
export async function syncThreadFolders(): Promise<void> {
  await pushThreadFolders().catch((error) => console.warn("[orvane computer] per-thread folders not synced:", error));
}

/** Adds folders that the user has allowed for a thread. Does nothing if the thread works in the cloud. */
export function addAllowedThreadFolders(
  bot: BotRecord,
  threadId: string,
  allowed: readonly string[],
  platform: string,
): void {
  const target = threadExecutionTarget(bot, threadId);
  if (target.target !== "computer") return;
  const known = threadFoldersOf(target);
  const added = allowed.filter((folder) => !known.some((other) => sameFolderLoose(folder, other, platform)));
  if (added.length === 0) return;
  const additionalFolders = [...(target.additionalFolders ?? []), ...added];
  saveThreadPreference(bot, "threadExecution", threadId, { ...target, additionalFolders });
}
