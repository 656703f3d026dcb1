import type { ComputerExecution } from "@/lib/records/computer";
import { type BotRecord, botIdOf } from "../bots/bot-record";
import { ensureAskPolicy } from "./ask-policy";
import { allowComputerConnector, registerComputerConnector } from "./connector";
import { ensureFolderPermissions, ensureZoravarCapability } from "./folder-permissions";
import { folderKey, localComputerBridge, readComputerState } from "./local-computer";
import { syncThreadFolders, threadFoldersOf } from "./thread-folders";

/** The completed preparations since the page loaded, by bot, tunnel and folder. */
const prepared = new Set<string>();
const preparing = new Map<string, Promise<boolean>>();

/**
 * Gives a bot access to a folder on this computer: sets the permissions, adds the connector and lets the agent use it.
 * Returns whether permissions changed, in which case the worker must reconnect.
 */
async function prepareComputerFolder(bot: BotRecord, tunnelId: string, folder: string): Promise<boolean> {
  const state = await readComputerState();
  const platform = state?.platform ?? "";
  const key = [botIdOf(bot), tunnelId, folderKey(folder, platform)].join("|");
  if (prepared.has(key)) return false;
  const running = preparing.get(key);
  if (running) return running;
  const prepareFolder = async () => {
    const hasNewPermissions = await ensureFolderPermissions(tunnelId, folder, platform);
    const hasNewCapability = state?.zoravarSupported === true && (await ensureZoravarCapability(tunnelId));
    await registerComputerConnector(botIdOf(bot), tunnelId);
    await allowComputerConnector(bot);
    await ensureAskPolicy(bot);
    prepared.add(key);
    return hasNewPermissions || hasNewCapability;
  };
  const preparation = prepareFolder().finally(() => preparing.delete(key));
  preparing.set(key, preparation);
  return preparation;
}

/** Prepares all folders of a thread, one after another. Returns whether permissions changed. */
export async function prepareThreadFolders(bot: BotRecord, target: ComputerExecution): Promise<boolean> {
  let hasChanged = false;
  for (const folder of threadFoldersOf(target)) {
    if (await prepareComputerFolder(bot, target.deviceId, folder)) hasChanged = true;
  }
  return hasChanged;
}

/** Sets up a thread that the user has just moved to this computer. */
export async function prepareComputerThread(bot: BotRecord, target: ComputerExecution): Promise<void> {
  const bridge = localComputerBridge();
  const { deviceId, deviceName, workingDirectory } = target;
  if (!bridge || !deviceId || !workingDirectory) return;
  await syncThreadFolders();
  if (await prepareThreadFolders(bot, target)) await bridge.reconnect();
  console.info(`[orvane computer] ${bot.project.name}: ready on ${deviceName} in ${workingDirectory}`);
}
