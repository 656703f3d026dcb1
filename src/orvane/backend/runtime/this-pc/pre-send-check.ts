import type { LocalComputerBridge } from "@shared/bridge/local-computer";
import { ignored } from "@shared/errors/ignored";
import type { ComputerExecution } from "@/lib/records/computer";
import { pause } from "@/orvane/sdk/abortable";
import type { BotRecord } from "../bots/bot-record";
import { UnsentMessage } from "../turns/send/unsent-message";
import { ensureAskPolicy } from "./ask-policy";
import { announceUntilSeen, isComputerOnline } from "./liveness";
import { type ComputerState, localComputerBridge, parseComputerState, waitForConnected } from "./local-computer";
import { prepareThreadFolders } from "./prepare-folder";
import { ensureMirrored } from "./session-execution";
import { syncThreadFolders } from "./thread-folders";

const CONNECT_MS = 8000;

/** This computer's state; undefined if the thread runs on another of the user's computers. */
type CheckedComputer = ComputerState | undefined;

/**
 * Checks that a bot can work on its thread's computer, and resumes this computer if the user had stopped it. Otherwise
 * throws an `UnsentMessage` that tells the user what to do.
 */
export async function checkComputerBeforeSend(
  bot: BotRecord,
  threadId: string,
  target: ComputerExecution,
): Promise<CheckedComputer> {
  await ensureMirrored(bot, threadId, target);
  const bridge = localComputerBridge();
  if (!bridge) return offlineComputerCheck(target);
  let state = parseComputerState(await bridge.status());
  const { deviceId } = state;
  const isElsewhere = target.deviceId !== "" && target.deviceId !== deviceId;
  if (!state.paired || !deviceId) {
    // The thread works on another computer. While that one is online, this one need not be connected.
    if (isElsewhere && (await isComputerOnline(target.deviceId)) !== false) return undefined;
    throwUnsent(
      "not-paired",
      "This computer isn't connected to Orvane yet. Choose This PC above the message box to connect it.",
    );
  }
  if (isElsewhere) return offlineComputerCheck(target);
  const { workingDirectory: folder } = target;
  if (!folder) {
    throwUnsent(
      "no-folder",
      "This thread is set to This PC but has no folder, so nothing was sent. Use Choose folder above the message box, then send again.",
    );
  }
  await checkFolder(bridge, folder);
  if (state.connection !== "connected") {
    await bridge.reconnect();
    state = await waitForConnected(bridge, CONNECT_MS);
    if (state.connection !== "connected") {
      throwUnsent(
        "offline",
        `${state.deviceName} is offline (${state.connection}). Nothing was sent; check your connection and send again.`,
      );
    }
  }
  if (await prepareThreadFolders(bot, { ...target, deviceId })) {
    await bridge.reconnect();
    state = await waitForConnected(bridge, CONNECT_MS);
  }
  await syncThreadFolders();
  await ensureAskPolicy(bot);
  if (state.halted) state = parseComputerState(await bridge.resume());
  announceUntilSeen(bridge, deviceId).catch(ignored("the liveness watch goes on checking"));
  return state;
}

/** Checks whether a folder is approved. Retries once, because it may have been shared a moment ago. */
async function checkFolder(bridge: LocalComputerBridge, folder: string): Promise<void> {
  let { exists, approved } = await bridge.checkFolder(folder);
  if (!approved) {
    await pause(1000);
    ({ exists, approved } = await bridge.checkFolder(folder));
  }
  if (!exists)
    throwUnsent("folder-missing", `The folder ${folder} no longer exists on this computer. Choose another one.`);
  if (!approved) {
    throwUnsent(
      "no-folder",
      `${folder} isn't shared with Orvane on this computer. Choose it again above the message box.`,
    );
  }
}

/**
 * Throws if another computer is offline. One whose state is unknown counts as online, because the bot will report a
 * problem.
 */
async function offlineComputerCheck({ deviceId, deviceName }: ComputerExecution): Promise<undefined> {
  const name = deviceName || "That computer";
  if (!deviceId) {
    throwUnsent(
      "other-computer",
      `This thread works on ${name}. Open it in Orvane Zoravar there, or move this thread to Cloud.`,
    );
  }
  if ((await isComputerOnline(deviceId)) === false) {
    throwUnsent(
      "offline",
      `${name} is offline (asleep, or Orvane Zoravar is closed there), so nothing was sent. Wake it, or move this thread to Cloud.`,
    );
  }
}

function throwUnsent(reason: string, message: string): never {
  throw new UnsentMessage("computer", message, reason);
}
