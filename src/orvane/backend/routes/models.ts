import { ignored } from "@shared/errors/ignored";
import { isSubscriptionModel } from "@/lib/models/model-kinds";
import type { BotModels } from "@/lib/records/engine-instance";
import { readClaudeAuthStatus } from "@/orvane/sdk/runtime/runtime-health";
import { jsonResponse } from "../router/responses";
import { registerGet } from "../router/router";
import { botIdOf, findSession } from "../runtime/bots/bot-record";
import { getDefaultModel } from "../runtime/bots/default-model";
import { loadModelPicker, updateDefaultModel } from "../runtime/bots/model-picker";
import { requireBot } from "../runtime/bots/registry";
import { getLiveRecord } from "../runtime/threads/live-threads";

/** Route that lists a bot's models, and whether the user's own Claude subscription can run in one of its threads. */
export function registerModelRoutes(): void {
  registerGet("/api/bots/:id/models", async ({ params, url }) => {
    const bot = requireBot(params.id);
    const { options, defaultModel = null } = await loadModelPicker(botIdOf(bot));
    // The default model is still unknown if the first load of the models failed, or if there was no bot.
    if (defaultModel && getDefaultModel() === null) updateDefaultModel(defaultModel);
    const session = findSession(bot, url.searchParams.get("threadId") || (bot.activeThreadId ?? ""));
    const connected = options.some(({ id }) => isSubscriptionModel(id));
    const ownSession = session?.is_owner !== false;
    const canCheck = connected && ownSession && session?.status === "running";
    const signedIn = canCheck ? await isEngineLoginReady(session.session_id) : null;
    return jsonResponse({
      models: { default: defaultModel, options },
      claude: { connected, ownSession, signedIn },
    } satisfies BotModels);
  });
}

/**
 * Whether the thread's computer is signed in to Claude; null if unknown. Checks only a thread with an open stream, so
 * that listing models never wakes a computer.
 */
async function isEngineLoginReady(threadId: string): Promise<boolean | null> {
  const live = getLiveRecord(threadId);
  if (!live?.stream) return null;
  const status = live.handle.ensureReady().then(({ runtimeUrl }) => readClaudeAuthStatus(runtimeUrl));
  return status.then(
    ({ login }) => login?.engineReady === true,
    ignored("the menu then does not say whether the user is signed in", null),
  );
}
