import { registerPost, registerPut } from "../router/router";
import { botIdOf } from "../runtime/bots/bot-record";
import { loadBot } from "../runtime/bots/load-bots";
import { readBotPrefs, saveBotPrefs } from "../runtime/preferences/bot-preferences";
import { saveThreadPreference } from "../runtime/preferences/thread-preferences";
import { changedBotResponse } from "./changed-bot";

/** Routes for the list of tools that a bot may use without asking for approval. */
export function registerAlwaysAllowRoutes(): void {
  registerPut("/api/bots/:id/always-allow", async ({ params, body }) => {
    const bot = await loadBot(params.id);
    const { alwaysAllow } = await body();
    const keys = Array.isArray(alwaysAllow) ? alwaysAllow : [];
    saveBotPrefs(botIdOf(bot), { alwaysAllow: keys.filter((key) => typeof key === "string") });
    return changedBotResponse(bot);
  });

  registerPost("/api/bots/:id/always-allow", async ({ params, body }) => {
    const bot = await loadBot(params.id);
    const { allowKey: key, threadId } = await body();
    if (typeof key !== "string") return changedBotResponse(bot);
    const { alwaysAllow = [], threadApprovals } = readBotPrefs(botIdOf(bot));
    saveBotPrefs(botIdOf(bot), { alwaysAllow: addUnique(alwaysAllow, key) });
    // A thread whose approvals were reset has its own list, which overrides the bot's, so add the key there too.
    const own = typeof threadId === "string" ? threadApprovals?.[threadId] : undefined;
    if (typeof threadId === "string" && own?.alwaysAllow) {
      saveThreadPreference(bot, "threadApprovals", threadId, { ...own, alwaysAllow: addUnique(own.alwaysAllow, key) });
    }
    return changedBotResponse(bot);
  });
}

function addUnique(keys: readonly string[], key: string): string[] {
  return [...new Set([...keys, key])];
}
