import { z } from "zod";
import type { ConnectedServices, ConnectorAccount, ConnectorState } from "@/lib/connectors/connector-state";
import { cloudApi } from "../../platform/cloud-api";
import { optionalFlag, optionalText } from "../../platform/lenient-fields";
import { undefinedIfForbidden } from "../../platform/not-found";
import { type BotRecord, botIdOf } from "../bots/bot-record";
import { hasPendingFlow, removeFinishedFlows } from "./connect-flows";
import { connectorsPath, parseListItems } from "./connector-records";

const connectionSchema = z.object({
  connection_id: z.string().min(1),
  connector_alias: z.string().min(1),
  status: optionalText,
  label: optionalText,
});

const projectConnectorSchema = z.object({
  slug: z.string().min(1),
  status: optionalText,
  secretSet: optionalFlag,
  credentialSource: optionalText,
});

type ProjectConnector = z.infer<typeof projectConnectorSchema>;

/** The prefix of account ids that refer to the credential of a project's own connector. */
export const PROJECT_ACCOUNT = "project:";

/**
 * Collects the connected apps of the given bots, by slug. With `slugs`, lists exactly these apps, connected or not.
 * Throws if the platform cannot be reached, because an empty list would show every app as disconnected.
 */
export async function connectorInventory(
  bots: readonly BotRecord[],
  slugs?: readonly string[],
): Promise<ConnectedServices> {
  const projectIds = bots.map(botIdOf);
  await removeFinishedFlows(projectIds, slugs);
  const accounts = new Map<string, ConnectorAccount[]>(slugs?.map((slug) => [slug, []]));
  const accountsOf = (slug: string) => {
    const known = accounts.get(slug) ?? [];
    accounts.set(slug, known);
    return known;
  };
  for (const { bot, connections, connectors } of await Promise.all(bots.map(readProjectConnectors))) {
    const { name } = bot.project;
    for (const connector of connectors) {
      const known = accountsOf(connector.slug);
      if (isConnected(connector)) known.push({ id: PROJECT_ACCOUNT + botIdOf(bot), alias: name, status: "ACTIVE" });
    }
    for (const { connection_id: id, connector_alias: slug, status, label } of connections) {
      const known = accountsOf(slug);
      if (status !== "active" || known.some((account) => account.id === id)) continue;
      known.push({ id, alias: [label, name].filter(Boolean).join(" · "), status: "ACTIVE" });
    }
  }

  const isSlugPending = (slug: string) => projectIds.some((projectId) => hasPendingFlow(projectId, slug));
  const listed = [...accounts].filter(([slug]) => slugs?.includes(slug) ?? true);
  const services = Object.fromEntries(listed.map(([slug, own]) => [slug, connectorStateOf(own, isSlugPending(slug))]));
  const connected = Object.values(services).filter((state) => state.connected).length;
  console.info(`[orvane connectors] inventory: ${connected} connected across ${bots.length} projects`);
  return services;
}

/**
 * The connection state of an app. A started connection stays pending even if the app has other accounts, so that the UI
 * waits for the new one.
 */
function connectorStateOf(accounts: readonly ConnectorAccount[], pending: boolean): ConnectorState {
  const connected = accounts.length > 0;
  return { connected, pending, status: connected ? "ACTIVE" : pending ? "INITIATED" : "not_connected", accounts };
}

async function readProjectConnectors(bot: BotRecord) {
  const projectId = botIdOf(bot);
  // The platform may reject listing the connectors of a project that has none. Other errors do not mean that nothing is
  // connected.
  const [connections, connectors] = await Promise.all([
    cloudApi.get(`/projects/${encodeURIComponent(projectId)}/connections`).catch(undefinedIfForbidden),
    cloudApi.get(`${connectorsPath(projectId)}/connectors`).catch(undefinedIfForbidden),
  ]);
  return {
    bot,
    connections: parseListItems(connections, "connections", connectionSchema),
    connectors: parseListItems(connectors, "connectors", projectConnectorSchema),
  };
}

function isConnected({ status, secretSet, credentialSource }: ProjectConnector): boolean {
  const hasCredential = !!credentialSource && credentialSource !== "none";
  return status === "connected" || status === "ready" || secretSet === true || hasCredential;
}
