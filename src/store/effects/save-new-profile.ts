import { statusOf } from "@shared/errors/status";
import type { Bot } from "@/lib/records/bot";
import { request } from "./request";

const PROFILE_SAVE_TRIES = 3;
const PROFILE_RETRY_MS = 2000;

/** Saves the profile of a bot that was just created. Retries, because its configuration may not be writable at once. */
export async function saveNewProfile(botId: string, profile: object): Promise<{ readonly bot: Bot }> {
  for (let tries = 1; ; tries++) {
    try {
      return await request("PATCH", ["bots", botId], profile);
    } catch (error) {
      if (tries === PROFILE_SAVE_TRIES || statusOf(error) !== 502) throw error;
      await new Promise((resolve) => setTimeout(resolve, PROFILE_RETRY_MS));
    }
  }
}
