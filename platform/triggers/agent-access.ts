import type { BotAtWork, BotRoutines } from "../agent/settings";
import type { Triggers } from "./bot-triggers";
import { nextRunOf } from "./trigger-records";

const MINUTE_MS = 60_000;
const SLUG_WORDS_MAX = 40;

/** Returns the bot's access to its routines and webhooks. The bot acts on behalf of the owner of its current thread. */
export function agentAccess(
  triggers: Triggers,
  { resultsThreadId, ...bot }: BotAtWork,
  webhookUrl: (key: string) => string,
): BotRoutines {
  return {
    list: () =>
      triggers.ofProject(bot.projectId).map((trigger) => ({
        name: trigger.name,
        nextRunAt: nextRunOf(trigger),
        lastRun: trigger.lastRun && { ...trigger.lastRun, startedAt: Date.parse(trigger.lastRun.startedAt) },
      })),
    create({ name, prompt = "", cron, inMinutes }) {
      const isWebhook = !cron && inMinutes === undefined;
      const trigger = triggers.add({
        ...bot,
        slug: newSlug(name),
        createdBy: "agent",
        name,
        prompt,
        type: isWebhook ? "webhook" : "cron",
        pinnedSessionId: (!isWebhook && resultsThreadId) || null,
        cron: cron ?? null,
        runAt: inMinutes === undefined ? null : new Date(Date.now() + inMinutes * MINUTE_MS).toISOString(),
        timeZone: Intl.DateTimeFormat().resolvedOptions().timeZone,
      });
      const key = triggers.webhookKeyOf(trigger);
      return { slug: trigger.slug, address: key && webhookUrl(key) };
    },
    remove(slug) {
      const trigger = triggers.find(bot.projectId, slug);
      // Allow only triggers that the bot created: approval rules may let it run this without asking, and it must not
      // delete the user's own.
      if (trigger?.createdBy !== "agent") throw new Error(`There is no routine "${slug}" that I created`);
      triggers.remove(trigger);
    },
  };
}

function newSlug(name: string): string {
  const words = name.toLowerCase().replace(/[^a-z0-9]+/g, "-");
  const start = words.slice(0, SLUG_WORDS_MAX).replace(/^-+|-+$/g, "") || "routine";
  return `${start}-${crypto.randomUUID().slice(0, 4)}`;
}
