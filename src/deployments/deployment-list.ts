import {
  type BotApps,
  type DeployedApp,
  deployedAppKey,
  isDeployInProgress,
  replaceBotApps,
} from "@/lib/deployments/deployed-app";

/** A deployment in progress is polled for at most this long. */
const DEPLOY_WATCH_LIMIT_MS = 600_000;

export interface DeploymentWatch {
  /** When the watch began, in milliseconds. */
  readonly since: number;
  /** The row's `deployedAt` at that time. */
  readonly baseline: string | null;
  /** Whether only a deployment that is newer than `baseline` ends the watch. */
  readonly waitForNew: boolean;
}

/** The screen's own state of a row, which the app's record does not contain. */
export interface RowMarks {
  readonly watch?: DeploymentWatch | undefined;
  /**
   * Whether the request to deploy timed out while the deployment continues. The row shows this as long as it is
   * watched.
   */
  readonly isStillDeploying?: boolean | undefined;
  /** Whether the configuration was saved since the last successful deployment. */
  readonly isConfigSaved?: boolean | undefined;
}

/** A bot whose apps could not be listed. */
export interface BotError {
  readonly botId: string;
  readonly botName: string;
  readonly error: string;
}

export interface DeploymentList {
  readonly rows: readonly DeployedApp[];
  readonly botErrors: readonly BotError[];
  /** The screen's own state of the rows, by `deployedAppKey`. */
  readonly marks: ReadonlyMap<string, RowMarks>;
}

export const EMPTY_LIST: DeploymentList = { rows: [], botErrors: [], marks: new Map() };

export function marksOf({ marks }: Pick<DeploymentList, "marks">, row: DeployedApp): RowMarks {
  return marks.get(deployedAppKey(row)) ?? {};
}

export function markRow(list: DeploymentList, row: DeployedApp, changes: RowMarks): DeploymentList {
  const marks = new Map(list.marks).set(deployedAppKey(row), { ...marksOf(list, row), ...changes });
  return { ...list, marks };
}

/** Replaces the rows with a newly loaded list, and watches the deployments in progress. */
export function withLoadedRows(list: DeploymentList, rows: readonly DeployedApp[], now: number): DeploymentList {
  const loaded = { ...list, rows };
  const started = rows.filter((row) => isDeployInProgress(row.status) && !marksOf(list, row).watch);
  return started.reduce(
    (marked, row) => markRow(marked, row, { watch: { since: now, baseline: row.deployedAt, waitForNew: false } }),
    loaded,
  );
}

/** Updates the apps of some bots with a poll's response, and ends the watches of completed deployments. */
export function withPolledApps(list: DeploymentList, bots: readonly BotApps[], now: number): DeploymentList {
  const rows = bots.reduce(replaceBotApps, list.rows);
  const byKey = new Map(rows.map((row) => [deployedAppKey(row), row]));
  const marks = new Map(
    [...list.marks].map(([key, { watch, isStillDeploying, ...others }]) => {
      const isOver = !watch || deployWatchDone(watch, byKey.get(key), now);
      return [key, isOver ? others : { watch, isStillDeploying, ...others }];
    }),
  );
  return { ...list, rows, marks };
}

export function withoutRow(list: DeploymentList, row: DeployedApp): DeploymentList {
  const key = deployedAppKey(row);
  return {
    ...list,
    rows: list.rows.filter((other) => deployedAppKey(other) !== key),
    marks: new Map([...list.marks].filter(([other]) => other !== key)),
  };
}

export function deployWatchDone(watch: DeploymentWatch, row: DeployedApp | undefined, now: number): boolean {
  if (!row || now - watch.since >= DEPLOY_WATCH_LIMIT_MS) return true;
  if (isDeployInProgress(row.status)) return false;
  return !watch.waitForNew || row.deployedAt !== watch.baseline;
}
