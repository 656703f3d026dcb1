import { ignored } from "@shared/errors/ignored";
import { capitalize } from "@shared/values/capitalize";
import { APP_CONFIG } from "@/lib/settings/app-config";
import { cloudApi } from "../../platform/cloud-api";
import { type BotRecord, botIdOf } from "../bots/bot-record";
import { connectorsPath } from "./connector-records";

const FLOW_LIFETIME_MS = 15 * 60_000;

/** A connection that the user has started in this page and that the platform has not reported as finished. */
interface ConnectFlow {
  readonly projectId: string;
  readonly slug: string;
  readonly startedAt: number;
}

/** The latest connection attempt for each app and project, by `flowKey`. */
const flows = new Map<string, ConnectFlow>();

export interface ConnectRequest {
  readonly slug: string;
  /** The app's display name; derived from the slug by default. */
  readonly name: string;
  /** Distinguishes several accounts of the same app. */
  readonly alias: string;
}

/** Starts connecting an app to a bot. Returns the URL of the page on which the user finishes it. */
export async function startConnectFlow(bot: BotRecord, { slug, name, alias }: ConnectRequest): Promise<string> {
  const projectId = botIdOf(bot);
  const connectors = `${connectorsPath(projectId)}/connectors`;
  const declaration = {
    slug,
    name: name || displayNameFromSlug(slug),
    provider: "pipedream",
    app: slug,
    account: "default",
    authorization_strategy: "project",
    create_only: true,
  };
  await cloudApi
    .post(connectors, declaration)
    .catch((error) => console.info(`[orvane connectors] ${slug} was not declared:`, error));
  const response = await cloudApi.post<{ connectUrl?: unknown; connect_link_url?: unknown } | undefined>(
    `${connectors}/${encodeURIComponent(slug)}/connect`,
    alias ? { alias } : {},
  );
  const flow = { projectId, slug, startedAt: Date.now() };
  flows.set(flowKey(flow), flow);
  const address = [response?.connectUrl, response?.connect_link_url].find((url) => typeof url === "string" && url);
  if (typeof address === "string") return address;
  return `${APP_CONFIG.webUrl}/projects/${projectId}/connectors?connect=${encodeURIComponent(slug)}`;
}

/** Checks with the platform which of these projects' flows are finished, and removes the finished and expired ones. */
export async function removeFinishedFlows(projectIds: readonly string[], slugs?: readonly string[]): Promise<void> {
  const concerned = [...flows.values()].filter(
    ({ projectId, slug }) => projectIds.includes(projectId) && (slugs?.includes(slug) ?? true),
  );
  await Promise.all(
    concerned.map(async (flow) => {
      const isExpired = Date.now() - flow.startedAt > FLOW_LIFETIME_MS;
      if (!isExpired && !(await isFinished(flow))) return;
      // The user may have started another flow for the same app meanwhile.
      if (flows.get(flowKey(flow)) === flow) flows.delete(flowKey(flow));
    }),
  );
}

export function hasPendingFlow(projectId: string, slug: string): boolean {
  return flows.has(flowKey({ projectId, slug }));
}

export function forgetFlow(projectId: string, slug: string): void {
  flows.delete(flowKey({ projectId, slug }));
}

async function isFinished({ projectId, slug }: ConnectFlow): Promise<boolean> {
  const path = `${connectorsPath(projectId)}/connectors/${encodeURIComponent(slug)}/connect/finalize`;
  const response = await cloudApi
    .post<{ connected?: unknown } | undefined>(path)
    .catch(ignored("the next status request asks again"));
  return response?.connected === true;
}

function flowKey({ projectId, slug }: Pick<ConnectFlow, "projectId" | "slug">): string {
  return `${projectId}:${slug}`;
}

function displayNameFromSlug(slug: string): string {
  return slug.replace(/[-_]+/g, " ").split(" ").map(capitalize).join(" ");
}
