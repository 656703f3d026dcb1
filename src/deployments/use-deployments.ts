import { ignored } from "@shared/errors/ignored";
import { isDeepEqual } from "@shared/values/deep-equal";
import { useEffect, useEffectEvent, useState } from "react";
import {
  type AppSummary,
  type BotApps,
  type DeployedApp,
  deployedAppKey,
  deploymentStateBadge,
  sortDeployedApps,
} from "@/lib/deployments/deployed-app";
import { translate } from "@/lib/language/translate";
import { LatestValue, useLatestValue } from "@/lib/loading/latest-value";
import { ApiError, fetchLocalApi } from "@/lib/local-api/local-api";
import { pollWhileVisible } from "@/lib/polling/poll-while-visible";
import {
  type BotError,
  type DeploymentList,
  EMPTY_LIST,
  markRow,
  marksOf,
  withLoadedRows,
  withoutRow,
  withPolledApps,
} from "./deployment-list";

const DEPLOY_POLL_MS = 15_000;

interface LoadedApps {
  readonly apps: readonly DeployedApp[];
  readonly errors?: readonly BotError[];
}

export type Deployments = ReturnType<typeof useDeployments>;

/**
 * The apps of all bots. The list is stored outside the screen, because the operations that change it continue after the
 * screen has closed.
 */
const latest = new LatestValue<DeploymentList>();

/** Loads the apps of all bots, and polls those with a deployment in progress. */
export function useDeployments() {
  const { value, ...loaded } = useLatestValue(latest);
  const [isRefreshing, setRefreshing] = useState(false);
  const list = value ?? EMPTY_LIST;

  const isWatching = [...list.marks.values()].some(({ watch }) => watch);
  useEffect(() => (isWatching ? pollWhileVisible(() => void pollWatched(), DEPLOY_POLL_MS) : undefined), [isWatching]);
  function refresh() {
    setRefreshing(true);
    const loading = loadList().catch(ignored("the state contains the error"));
    void loading.then(() => setRefreshing(false));
  }
  const loadFirst = useEffectEvent(refresh);
  useEffect(() => loadFirst(), []);

  return {
    ...list,
    isReady: value !== undefined,
    loadError: loaded.status === "failed" ? loaded.reason : undefined,
    isRefreshing,
    refresh,
    dismissLoadError: () => latest.set(list),
  };
}

export async function redeployApp(row: DeployedApp): Promise<void> {
  try {
    const { app } = await fetchLocalApi<{ app: AppSummary | null }>(`${appPath(row)}/redeploy`, { method: "POST" });
    updateList((list) => markRow(patchApp(list, row, app), row, { isConfigSaved: false }));
    if (!app) await reloadBot(row);
  } catch (error) {
    if (!(error instanceof ApiError && error.status === 504)) {
      await reloadBot(row);
      const app = findRow(row);
      const isDeployed = app?.status === "active" && app.deployedAt !== row.deployedAt;
      if (!isDeployed) throw error; // otherwise only the response was lost
      updateList((list) => markRow(list, row, { isConfigSaved: false }));
      return;
    }
    const watch = { since: Date.now(), baseline: row.deployedAt, waitForNew: true };
    updateList((list) => markRow(list, row, { watch, isStillDeploying: true }));
  }
}

export async function stopApp(row: DeployedApp): Promise<void> {
  try {
    const { status = "stopped" } = await fetchLocalApi<{ status?: string }>(`${appPath(row)}/stop`, { method: "POST" });
    updateList((list) => patchApp(list, row, { status }));
  } catch (error) {
    await reloadBot(row);
    if (findRow(row)?.status !== "stopped") throw error; // otherwise only the response was lost
  }
}

export async function deleteApp(row: DeployedApp): Promise<void> {
  await fetchLocalApi(appPath(row), { method: "DELETE" });
  updateList((list) => withoutRow(list, row));
}

export function markConfigSaved(row: DeployedApp, name: string): void {
  updateList((list) => markRow(patchApp(list, row, { name }), row, { isConfigSaved: true }));
}

/** The state of an app in a few words; undefined if it was deleted. */
export function appStateText(row: DeployedApp): string | undefined {
  const app = findRow(row);
  if (!app) return undefined;
  return marksOf(currentList(), app).isStillDeploying
    ? translate("deployments.stillDeploying")
    : deploymentStateBadge(app.status).label;
}

/** The app's path in the in-page backend. */
export function appPath({ botId, slug }: Pick<DeployedApp, "botId" | "slug">): string {
  return `/api/bots/${encodeURIComponent(botId)}/apps/${encodeURIComponent(slug)}`;
}

async function readBotApps({ botId, botName }: Pick<BotApps, "botId" | "botName">): Promise<BotApps> {
  const { apps } = await fetchLocalApi<{ apps: readonly AppSummary[] }>(`/api/bots/${encodeURIComponent(botId)}/apps`);
  return { botId, botName, apps };
}

function findRow(row: DeployedApp): DeployedApp | undefined {
  return currentList().rows.find((other) => deployedAppKey(other) === deployedAppKey(row));
}

function currentList(): DeploymentList {
  return latest.loaded.value ?? EMPTY_LIST;
}

/** Changes the list after an operation. Responses to list requests that were sent earlier are then ignored. */
function updateList(update: (list: DeploymentList) => DeploymentList): void {
  latest.set(update(currentList()));
}

async function loadList(): Promise<void> {
  const { rows } = await latest.request(async () => {
    const { apps, errors = [] } = await fetchLocalApi<LoadedApps>("/api/deployments");
    return { ...withLoadedRows(currentList(), apps, Date.now()), botErrors: errors };
  });
  if (!isDeepEqual(rows, currentList().rows)) await loadList(); // an operation has changed the list meanwhile
}

function pollWatched(): Promise<void> {
  return latest.load(async () => {
    const { rows, marks } = currentList();
    const watched = [...marks].flatMap(([key, { watch }]) => (watch ? key : []));
    const botIds = new Set(watched.map((key) => key.slice(0, key.indexOf("/"))));
    const results = await Promise.all(
      [...botIds].map((botId) => {
        const botName = rows.find((row) => row.botId === botId)?.botName ?? "Bot";
        return readBotApps({ botId, botName }).catch(ignored("the next poll reads them"));
      }),
    );
    const bots = results.filter((result) => result !== undefined);
    return withPolledApps(currentList(), bots, Date.now());
  });
}

async function reloadBot(row: DeployedApp): Promise<void> {
  const apps = await readBotApps(row).catch(ignored("the row keeps its last state"));
  if (apps) updateList((list) => withPolledApps(list, [apps], Date.now()));
}

function patchApp(list: DeploymentList, row: DeployedApp, changes: Partial<AppSummary> | null): DeploymentList {
  const key = deployedAppKey(row);
  const rows = list.rows.map((other) => (deployedAppKey(other) === key ? { ...other, ...changes } : other));
  return { ...list, rows: sortDeployedApps(rows) };
}
