import type { LocalComputerBridge } from "@shared/bridge/local-computer";
import type { BotRecord } from "../bots/bot-record";
import { askToShareFolder } from "./permission-asks";

export type ShareResult =
  | { readonly status: "missing" | "denied" }
  | { readonly status: "approved"; readonly path: string; readonly asked: boolean };

/** Approves a folder on this computer for a bot, after asking the user. */
export async function shareFolder(bridge: LocalComputerBridge, bot: BotRecord, given: string): Promise<ShareResult> {
  const { path: folder, exists, approved } = await bridge.checkFolder(given);
  if (!exists) return { status: "missing" };
  if (approved) return { status: "approved", path: folder, asked: false };
  if ((await askToShareFolder(bot, folder)) !== "allow") return { status: "denied" };
  const allowed = await bridge.allowFolder(folder);
  return allowed ? { status: "approved", path: allowed.path, asked: true } : { status: "denied" };
}
