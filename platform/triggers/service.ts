import { Hono } from "hono";
import type { SignedIn } from "../accounts/signed-in";
import type { Users } from "../accounts/users";
import type { BotAtWork, BotRoutines } from "../agent/settings";
import type { Outbox } from "../outbox/outbox";
import type { Platform, Service } from "../platform";
import type { Projects } from "../projects/service";
import { openEncryption } from "../records/encryption";
import { agentAccess } from "./agent-access";
import { openTriggers } from "./bot-triggers";
import { openTriggerRecords, type Trigger } from "./trigger-records";
import { triggerRoutes, webhookRenewalRoutes } from "./trigger-routes";
import { openTriggerRuns } from "./trigger-runs";
import { WEBHOOK_PATH, webhookAddresses } from "./webhook-address";

export interface TriggerService extends Service {
  botRoutines(bot: BotAtWork): BotRoutines;
}

/**
 * The service for routines and webhooks. Routines run while the platform does: due times that pass while it is stopped
 * are skipped, except that an overdue one-time routine runs at the next start.
 */
export function openTriggerService(
  { records, folder, address }: Platform,
  projects: Projects,
  users: Pick<Users, "byId">,
  outbox: Pick<Outbox, "send">,
): TriggerService {
  const stored = openTriggerRecords(records);
  const runs = openTriggerRuns(stored.triggers, stored.runs, projects);
  const triggers = openTriggers(stored.triggers, runs, projects, openEncryption(folder));
  const webhookUrl = (key: string) => `${address}/v1${WEBHOOK_PATH}/${key}`;
  return {
    api: new Hono<SignedIn>()
      .route("/", triggerRoutes(triggers, runs, webhookUrl, mailFormerOwner))
      .route("/", webhookRenewalRoutes(triggers, mailAddress)),
    openApi: webhookAddresses(triggers, runs),
    botRoutines: (bot) => agentAccess(triggers, bot, webhookUrl),
    countKnownAddresses: (ownerId) => triggers.webhooksOfAccount(ownerId).length,
    removeMember: async () => runs.switchOffAbandoned(),
    eraseBot(projectId) {
      for (const trigger of triggers.ofProject(projectId)) triggers.remove(trigger);
    },
    stop: runs.stop,
  };

  /** Notifies the former owner of a routine: it now reports to the user who has changed it. */
  function mailFormerOwner({ name, ownerId, projectId }: Trigger, takenBy: string): void {
    const [owner, taker] = [users.byId(ownerId), users.byId(takenBy)];
    if (!owner || !taker || !projects.isBotAccessibleTo(projectId, ownerId)) return;
    outbox.send({
      to: owner.email,
      subject: `${taker.email} has changed your routine "${name}"`,
      text: "It now runs as them, and its results appear in their threads. To get results of your own, create another routine.",
      code: null,
    });
  }

  /** Mails a webhook's new address to its owner: only they may see it, and another person may have renewed it. */
  function mailAddress({ name, ownerId, projectId, slug }: Trigger): void {
    const trigger = triggers.find(projectId, slug);
    const key = trigger && triggers.webhookKeyOf(trigger);
    const owner = users.byId(ownerId);
    if (!key || !owner) return;
    outbox.send({
      to: owner.email,
      subject: `Your webhook "${name}" has a new address`,
      text: "The old address has stopped working. Give the new one to whatever sends to this webhook.",
      link: webhookUrl(key),
      code: null,
    });
  }
}
