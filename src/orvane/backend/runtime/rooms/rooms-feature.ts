import { statusOf } from "@shared/errors/status";
import { setProjectFeature } from "@/orvane/sdk/platform/projects";
import { failureText } from "../../platform/failure-text";
import { configurePlatformSdk } from "../../platform/platform-sdk";
import { botIdOf } from "../bots/bot-record";
import { copyExperimentalFlags } from "../bots/projects";
import { findBot } from "../bots/registry";

interface FailedBot {
  readonly id: string;
  readonly name: string;
  readonly error: string;
  /** Whether the failure is due to a missing right to change this bot's settings. */
  readonly forbidden: boolean;
}

/** Enables cloud rooms for each bot. A failure for one bot does not affect the others. */
export async function enableRooms(
  botIds: readonly string[],
): Promise<{ readonly enabled: readonly string[]; readonly failed: readonly FailedBot[] }> {
  configurePlatformSdk();
  const enabled: string[] = [];
  const failed: FailedBot[] = [];
  for (const id of botIds) {
    try {
      await setProjectFeature(id, "agent_rooms", true);
      const bot = findBot(id);
      if (bot) copyExperimentalFlags(bot, { experimental: { ...bot.project.experimental, agent_rooms: true } });
      enabled.push(id);
    } catch (error) {
      failed.push({ id, name: botDisplayName(id), error: failureText(error), forbidden: statusOf(error) === 403 });
    }
  }
  return { enabled, failed };
}

/** The bots that are known to have cloud rooms disabled. */
export function botsLackingRooms(botIds: readonly string[]): readonly { readonly id: string; readonly name: string }[] {
  return [...new Set(botIds)].flatMap((id) => {
    const bot = findBot(id);
    const flags = bot?.project.experimental;
    return flags && flags.agent_rooms !== true ? { id: botIdOf(bot), name: botDisplayName(id) } : [];
  });
}

export function botDisplayName(botId: string): string {
  return findBot(botId)?.project.name || "A bot";
}
