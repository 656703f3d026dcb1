import { type MessageKey, translate } from "@/lib/language/translate";
/** A web app that a bot has published, without a reference to that bot. */
export interface AppSummary {
  readonly slug: string;
  readonly name: string;
  /** The status of the latest deployment; null if the app was never deployed. */
  readonly status: string | null;
  readonly url: string | null;
  /** Why the latest deployment failed; null if it did not. */
  readonly error: string | null;
  /** The start of the latest deployment as an ISO 8601 time. */
  readonly deployedAt: string | null;
}

export interface DeployedApp extends AppSummary {
  readonly botId: string;
  readonly botName: string;
}

export type DeploymentTone = "live" | "working" | "failed" | "stopped" | "idle";

export interface DeploymentBadge {
  readonly label: string;
  readonly tone: DeploymentTone;
}

const DEPLOY_IN_PROGRESS: readonly string[] = ["pending", "building", "deploying"];

const BADGES: ReadonlyMap<string, { readonly label: MessageKey; readonly tone: DeploymentTone }> = new Map([
  ["active", { label: "deployments.status.live", tone: "live" }],
  ["pending", { label: "deployments.status.queued", tone: "working" }],
  ["building", { label: "deployments.status.building", tone: "working" }],
  ["deploying", { label: "deployments.status.deploying", tone: "working" }],
  ["failed", { label: "deployments.status.failed", tone: "failed" }],
  ["stopped", { label: "deployments.status.stopped", tone: "stopped" }],
]);

export function deploymentStateBadge(status: string | null | undefined): DeploymentBadge {
  if (!status) return { label: translate("deployments.status.none"), tone: "idle" };
  const badge = BADGES.get(status);
  if (!badge) return { label: status.charAt(0).toUpperCase() + status.slice(1), tone: "idle" };
  return { label: translate(badge.label), tone: badge.tone };
}

export function isDeployInProgress(status: string | null | undefined): boolean {
  return DEPLOY_IN_PROGRESS.includes(status ?? "");
}

/** Sorts apps by their latest deployment, newest first. Apps that were never deployed come last. */
export function sortDeployedApps(apps: readonly DeployedApp[]): readonly DeployedApp[] {
  return apps.toSorted((one, other) => {
    const [oneAt, otherAt] = [deployTime(one), deployTime(other)];
    if (oneAt !== otherAt) return otherAt > oneAt ? 1 : -1;
    return (
      one.botName.localeCompare(other.botName) ||
      one.name.localeCompare(other.name) ||
      one.slug.localeCompare(other.slug)
    );
  });
}

export interface BotApps {
  readonly botId: string;
  readonly botName: string;
  readonly apps: readonly AppSummary[];
}

export function flattenBotApps(bots: readonly BotApps[]): readonly DeployedApp[] {
  return sortDeployedApps(bots.flatMap(({ apps, botId, botName }) => apps.map((app) => ({ ...app, botId, botName }))));
}

/** Replaces all apps of one bot in a list of all bots' apps. */
export function replaceBotApps(rows: readonly DeployedApp[], bot: BotApps): readonly DeployedApp[] {
  return sortDeployedApps([...rows.filter(({ botId }) => botId !== bot.botId), ...flattenBotApps([bot])]);
}

/** A unique key for an app in a list of all bots' apps. */
export function deployedAppKey({ botId, slug }: Pick<DeployedApp, "botId" | "slug">): string {
  return `${botId}/${slug}`;
}

function deployTime({ deployedAt }: DeployedApp): number {
  const time = Date.parse(deployedAt ?? "");
  return Number.isNaN(time) ? Number.NEGATIVE_INFINITY : time;
}
