import { reasonOf } from "@shared/errors/reason";
import { useEffect, useEffectEvent, useRef, useState } from "react";
import {
  type AppSummary,
  type BotApps,
  type DeployedApp,
  deployedAppKey,
  sortDeployedApps,
} from "@/lib/deployments/deployed-app";
import { ApiError, fetchLocalApi } from "@/lib/local-api/local-api";
import { pollWhileVisible } from "@/lib/polling/poll-while-visible";
import {
  type DeploymentList,
  markRow,
  marksOf,
  type RowAction,
  withLoadedRows,
  withoutRow,
  withPolledApps,
} from "./deployment-list";

const DEPLOY_POLL_MS = 15_000;
const STILL_DEPLOYING = "Still deploying — this updates when Orvane finishes.";

/** A bot whose apps could not be listed. */
export interface BotError {
  readonly botId: string;
  readonly botName: string;
  readonly error: string;
}

interface LoadedApps {
  readonly apps: readonly DeployedApp[];
  readonly errors?: readonly BotError[];
}

export type Deployments = ReturnType<typeof useDeployments>;

/** Loads the apps of all bots, polls those with a deployment in progress, and runs the actions on them. */
export function useDeployments() {
  const [list, setList] = useState<DeploymentList>({ rows: [], marks: new Map() });
  const [botErrors, setBotErrors] = useState<readonly BotError[]>([]);
  const [phase, setPhase] = useState<"loading" | "ready" | "error">("loading");
  const [loadError, setLoadError] = useState<string>();
  const [isRefreshing, setRefreshing] = useState(false);
  /** Counts the completed actions: a list that was requested before one of them is outdated. */
  const actionsDone = useRef(0);

  const isWatching = [...list.marks.values()].some(({ watch }) => watch);
  const poll = useEffectEvent(pollWatched);
  const loadFirst = useEffectEvent(() => void load());
  useEffect(() => loadFirst(), []);
  useEffect(() => (isWatching ? pollWhileVisible(() => void poll(), DEPLOY_POLL_MS) : undefined), [isWatching]);

  async function load(): Promise<void> {
    const started = actionsDone.current;
    try {
      const { apps, errors = [] } = await fetchLocalApi<LoadedApps>("/api/deployments");
      if (started !== actionsDone.current) return load();
      setList((current) => withLoadedRows(current, apps, Date.now()));
      setBotErrors(errors);
      setLoadError(undefined);
      setPhase("ready");
    } catch (error) {
      setLoadError(reasonOf(error));
      setPhase((current) => (current === "loading" ? "error" : current));
    }
    setRefreshing(false);
  }

  async function pollWatched(): Promise<void> {
    const started = actionsDone.current;
    const watched = [...list.marks].flatMap(([key, { watch }]) => (watch ? key : []));
    const botIds = new Set(watched.map((key) => key.slice(0, key.indexOf("/"))));
    const results = await Promise.all(
      [...botIds].map((botId) => {
        const botName = list.rows.find((row) => row.botId === botId)?.botName ?? "Bot";
        return readBotApps({ botId, botName }).catch(() => undefined);
      }),
    );
    if (started !== actionsDone.current) return;
    const bots = results.filter((result) => result !== undefined);
    setList((current) => withPolledApps(current, bots, Date.now()));
  }

  /** Runs one action at a time on a row. */
  async function act(row: DeployedApp, busy: RowAction, request: () => Promise<void>): Promise<void> {
    if (marksOf(list, row).busy) return;
    setList((current) => markRow(current, row, { busy, error: undefined }));
    try {
      await request();
    } catch (error) {
      setList((current) => markRow(current, row, { error: reasonOf(error) }));
    }
    actionsDone.current += 1;
    setList((current) => (isListed(current, row) ? markRow(current, row, { busy: undefined }) : current));
  }

  async function reloadBot(row: DeployedApp): Promise<void> {
    const apps = await readBotApps(row).catch(() => undefined);
    if (apps) setList((current) => withPolledApps(current, [apps], Date.now()));
  }

  return {
    ...list,
    botErrors,
    phase,
    loadError,
    isRefreshing,
    dismissLoadError: () => setLoadError(undefined),
    refresh() {
      setRefreshing(true);
      void load();
    },
    tryAgain() {
      setPhase("loading");
      void load();
    },
    redeploy: (row: DeployedApp) =>
      act(row, "redeploy", async () => {
        try {
          const { app } = await fetchLocalApi<{ app: AppSummary | null }>(`${appPath(row)}/redeploy`, {
            method: "POST",
          });
          setList((current) => markRow(withApp(current, row, app), row, { isConfigSaved: false }));
          if (!app) await reloadBot(row);
        } catch (error) {
          if (!(error instanceof ApiError && error.status === 504)) {
            await reloadBot(row);
            throw error;
          }
          const watch = { since: Date.now(), baseline: row.deployedAt, waitForNew: true };
          setList((current) => markRow(current, row, { watch, note: STILL_DEPLOYING }));
        }
      }),
    stop: (row: DeployedApp) =>
      act(row, "stop", async () => {
        const { status = "stopped" } = await fetchLocalApi<{ status?: string }>(`${appPath(row)}/stop`, {
          method: "POST",
        });
        setList((current) => withApp(current, row, { status }));
      }),
    remove: (row: DeployedApp) =>
      act(row, "delete", async () => {
        await fetchLocalApi(appPath(row), { method: "DELETE" });
        setList((current) => withoutRow(current, row));
      }),
    noteSavedConfig: (row: DeployedApp, name: string) =>
      setList((current) => markRow(withApp(current, row, { name }), row, { isConfigSaved: true })),
    dismissRowError: (row: DeployedApp) => setList((current) => markRow(current, row, { error: undefined })),
  };
}

/** The app's path in the in-page backend. */
export function appPath({ botId, slug }: Pick<DeployedApp, "botId" | "slug">): string {
  return `/api/bots/${encodeURIComponent(botId)}/apps/${encodeURIComponent(slug)}`;
}

async function readBotApps({ botId, botName }: Pick<BotApps, "botId" | "botName">): Promise<BotApps> {
  const { apps } = await fetchLocalApi<{ apps: readonly AppSummary[] }>(`/api/bots/${encodeURIComponent(botId)}/apps`);
  return { botId, botName, apps };
}

function isListed({ rows }: DeploymentList, row: DeployedApp): boolean {
  return rows.some((other) => deployedAppKey(other) === deployedAppKey(row));
}

function withApp(list: DeploymentList, row: DeployedApp, changes: Partial<AppSummary> | null): DeploymentList {
  const key = deployedAppKey(row);
  const rows = list.rows.map((other) => (deployedAppKey(other) === key ? { ...other, ...changes } : other));
  return { ...list, rows: sortDeployedApps(rows) };
}
