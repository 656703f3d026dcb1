import { Hono } from "hono";
import type { SignedIn } from "../accounts/signed-in";
import type { BotAtWork, BotRoutines } from "../agent/settings";
import type { Platform, Service } from "../platform";
import type { Projects } from "../projects/service";
import { openEncryption } from "../records/encryption";
import { agentAccess } from "./agent-access";
import { openTriggers } from "./bot-triggers";
import { openTriggerRecords } from "./trigger-records";
import { triggerRoutes, webhookRenewal } from "./trigger-routes";
import { openTriggerRuns } from "./trigger-runs";
import { WEBHOOK_PATH, webhookAddresses } from "./webhook-address";

export interface TriggerService extends Service {
  botRoutines(bot: BotAtWork): BotRoutines;
}

/**
 * The service for routines and webhooks. Routines run while the platform does: due times that pass while it is stopped
 * are skipped, except that an overdue one-time routine runs at the next start.
 */
export function openTriggerService({ records, folder, address }: Platform, projects: Projects): TriggerService {
  const stored = openTriggerRecords(records);
  const runs = openTriggerRuns(stored.triggers, stored.runs, projects);
  const triggers = openTriggers(stored.triggers, runs, projects, openEncryption(folder));
  const webhookUrl = (key: string) => `${address}/v1${WEBHOOK_PATH}/${key}`;
  return {
    api: new Hono<SignedIn>()
      .route("/", triggerRoutes(triggers, runs, webhookUrl))
      .route("/", webhookRenewal(triggers)),
    openApi: webhookAddresses(triggers, runs),
    botRoutines: (bot) => agentAccess(triggers, bot, webhookUrl),
    countKnownAddresses: (ownerId) => triggers.webhooksOfAccount(ownerId).length,
    removeMember: async () => runs.switchOffAbandoned(),
    stop: runs.stop,
  };
}
