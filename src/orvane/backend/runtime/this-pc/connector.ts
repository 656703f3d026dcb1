import { COMPUTER_CONNECTOR_SLUG } from "@shared/this-pc/connector";
import { z } from "zod";
import { cloudApi } from "../../platform/cloud-api";
import { undefinedIfNotFound } from "../../platform/not-found";
import { loadBotAgent } from "../bots/agent";
import { type BotRecord, botIdOf } from "../bots/bot-record";
import { connectorsPath } from "../connectors/connector-records";

const configSchema = z.object({ tunnelIds: z.array(z.string()).catch([]) }).catch({ tunnelIds: [] });

const agentsSchema = z.object({
  config: z.object({
    agents: z.array(
      z.object({
        name: z.string().catch(""),
        scope: z
          .object({ connectors: z.union([z.literal("all"), z.array(z.string())]).catch([]) })
          .catch({ connectors: [] }),
      }),
    ),
  }),
});

const DECLARATION_TIMEOUT = { timeoutMs: 90_000 };

/** The platform's API path of the connector that gives a project's bot access to the user's computers. */
export function computerConnectorPath(projectId: string): string {
  return `${connectorsPath(projectId)}/connectors/${COMPUTER_CONNECTOR_SLUG}`;
}

/** Adds a computer to those that the project's bot can access. */
export async function registerComputerConnector(projectId: string, tunnelId: string): Promise<void> {
  const { tunnelIds } = configSchema.parse(
    await undefinedIfNotFound(cloudApi.get(`${computerConnectorPath(projectId)}/config`)),
  );
  if (tunnelIds.includes(tunnelId)) return;
  const declaration = {
    slug: COMPUTER_CONNECTOR_SLUG,
    name: "My Computer",
    provider: "computer",
    tunnel_ids: [...new Set([...tunnelIds, tunnelId])],
    authorization_strategy: "project",
  };
  await cloudApi.post(`${connectorsPath(projectId)}/connectors`, declaration, DECLARATION_TIMEOUT);
  console.info(`[orvane computer] project ${projectId}: connector ${COMPUTER_CONNECTOR_SLUG} now lists ${tunnelId}`);
}

/** Allows the bot's agent to use the connector. */
export async function allowComputerConnector(bot: BotRecord): Promise<void> {
  const { name } = await loadBotAgent(bot);
  if (!name) return;
  const projectId = botIdOf(bot);
  const detail = agentsSchema.parse(await cloudApi.get(`/projects/${projectId}/detail`));
  const connectors = detail.config.agents.find((agent) => agent.name === name)?.scope.connectors ?? [];
  if (connectors === "all" || connectors.includes(COMPUTER_CONNECTOR_SLUG)) return;
  await cloudApi.put(`/projects/${projectId}/agents/${encodeURIComponent(name)}/scope`, {
    connectors: [...new Set([...connectors, COMPUTER_CONNECTOR_SLUG])],
  });
  console.info(`[orvane computer] project ${bot.project.name}: agent ${name} may now use ${COMPUTER_CONNECTOR_SLUG}`);
}
