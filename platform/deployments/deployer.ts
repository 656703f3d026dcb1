import { randomUUID } from "node:crypto";
import { reasonOf } from "@shared/errors/reason";
import { z } from "zod";
import type { ThreadComputers } from "../computer/computers";
import type { FolderFiles } from "../computer/files/folder-files";
import { parsePath } from "../computer/files/paths";
import type { Platform } from "../platform";
import type { AppFiles } from "./app-files";
import { type App, type AppRecords, appIdOf, type Deployment, type LogLine } from "./app-records";
import { buildSite, copySite, type Log } from "./build";

const LOG_LINES_MAX = 2000;
const INTERRUPTED = "The platform was stopped during this deployment. Deploy again.";
const FROM_GIT =
  "The local platform cannot deploy from a Git repository. Deploy a folder of the bot's workspace instead.";

/** Test faults can shorten the time that a build may take. */
const limits = z.object({ buildTime: z.number().catch(10 * 60_000) });

type AppKey = Pick<App, "projectId" | "slug">;

export interface Deployer {
  /** Stores a folder of a computer as an app's source, and returns the archive's id. */
  upload(app: AppKey, source: FolderFiles, path: string): Promise<string>;
  /** Deploys an app, and cancels its current deployment. Resolves when the deployment has ended or failed. */
  deploy(app: AppKey): Promise<void>;
  /** Cancels a deployment in progress and takes the site offline. */
  stop(app: AppKey): Promise<void>;
  remove(app: AppKey): Promise<void>;
  /** Returns the absolute path of the folder that was uploaded as the app's source. */
  folderOf(app: App): string | undefined;
  /** Returns the log of the latest deployment. */
  logOf(app: AppKey): readonly LogLine[];
  /** Cancels all deployments in progress. */
  close(): Promise<void>;
}

interface Running {
  readonly controller: AbortController;
  readonly ended: Promise<void>;
}

/** Runs deployments. If one fails, the last successful version stays online. */
export function openDeployer(
  { faults }: Pick<Platform, "faults">,
  { apps, archives, logs }: AppRecords,
  files: AppFiles,
  computers: ThreadComputers,
  ownerIdOf: (projectId: string) => string | undefined,
): Deployer {
  const running = new Map<string, Running>();
  const openLogs = new Map<string, LogLine[]>();
  const recovered = recover().catch((error) => console.error("[platform] leftover deployments:", error));

  return {
    async upload({ projectId, slug }, source, path) {
      await recovered;
      const archiveId = randomUUID();
      try {
        await files.archive(source, path, archiveId);
      } catch (error) {
        await files.removeArchive(archiveId);
        throw error;
      }
      const absolutePath = `/${parsePath(path).join("/")}`;
      archives.put(archiveId, { archiveId, projectId, slug, path: absolutePath, createdAt: Date.now() });
      return archiveId;
    },
    async deploy(app) {
      const id = appIdOf(app);
      // Check again: of several callers that waited for the same deployment, another may have started its own.
      do await endRunning(id, "Replaced by a newer deployment");
      while (running.has(id));
      const controller = new AbortController();
      const ended = run(id, controller.signal).finally(() => running.delete(id));
      running.set(id, { controller, ended });
      await ended;
    },
    async stop(app) {
      const id = appIdOf(app);
      await endRunning(id, "Stopped before the site was online");
      const { live } = apps.get(id) ?? {};
      changeApp(id, { live: null });
      changeDeployment(id, { status: "stopped" });
      if (live) await files.removeVersion(live.version);
    },
    async remove(app) {
      const id = appIdOf(app);
      await endRunning(id, "Deleted");
      const { live } = apps.get(id) ?? {};
      apps.remove(id);
      logs.remove(id);
      await removeArchives(app, Number.POSITIVE_INFINITY);
      if (live) await files.removeVersion(live.version);
    },
    folderOf: ({ config: { source } }) => (source.type === "tar" ? archives.get(source.url)?.path : undefined),
    logOf: (app) => openLogs.get(appIdOf(app)) ?? logs.get(appIdOf(app))?.lines ?? [],
    async close() {
      await Promise.all([...running.keys()].map((id) => endRunning(id, INTERRUPTED)));
    },
  };

  async function run(id: string, signal: AbortSignal): Promise<void> {
    const lines: LogLine[] = [];
    const log: Log = (type, text) => {
      lines.push({ created: Date.now(), type, text });
      if (lines.length > LOG_LINES_MAX) lines.shift();
    };
    openLogs.set(id, lines);
    changeDeployment(id, { status: "pending", error: null, createdAt: new Date().toISOString() });
    const version = randomUUID();
    try {
      await recovered;
      await publish(id, version, signal, log);
      log("event", "The site is online");
    } catch (error) {
      const reason = reasonOf(error);
      log("stderr", reason);
      changeDeployment(id, { status: "failed", error: reason });
      await files.removeVersion(version);
    }
    openLogs.delete(id);
    const app = apps.get(id);
    if (app) logs.put(id, { projectId: app.projectId, lines });
  }

  async function publish(id: string, version: string, signal: AbortSignal, log: Log): Promise<void> {
    const { projectId, slug, config, live } = requireApp(id);
    if (config.source.type === "git") throw new Error(FROM_GIT);
    const archive = archives.get(config.source.url);
    if (archive?.projectId !== projectId) throw new Error("The uploaded folder is gone. Deploy it again.");
    const target = files.versionFolder(version);
    if (config.build?.command) await build(id, archive.archiveId, target, signal, log);
    else {
      changeDeployment(id, { status: "deploying" });
      await copySite(files.archived(archive.archiveId), config.build?.out_dir ?? ".", target, log);
    }
    signal.throwIfAborted();
    changeApp(id, { live: { version, config } });
    changeDeployment(id, { status: "active" });
    try {
      if (live) await files.removeVersion(live.version);
      await removeArchives({ projectId, slug }, archive.createdAt);
    } catch (error) {
      // The site is already online. Some systems do not delete files that a visitor is loading.
      console.warn(`[platform] files of an earlier deployment remain: ${reasonOf(error)}`);
    }
  }

  /** Runs the app's build command on a separate computer, within the time limit. */
  async function build(id: string, archiveId: string, target: string, signal: AbortSignal, log: Log): Promise<void> {
    const { projectId, config } = requireApp(id);
    const { buildTime } = limits.parse(faults.inForce);
    const timeout = AbortSignal.timeout(buildTime);
    const computer = computers.byId(computers.create(ownerIdOf(projectId) ?? "").id);
    if (!computer) throw new Error("There is no computer for the build");
    changeDeployment(id, { status: "building", computerId: computer.id });
    try {
      await computer.files.fillWorkspace(files.archivedWorkspace(archiveId));
      await buildSite({ computer, config, target, signal: AbortSignal.any([signal, timeout]), log });
    } catch (error) {
      if (!timeout.aborted || signal.aborted) throw error;
      throw new Error(`The build was ended because it took longer than ${Math.ceil(buildTime / 60_000)} min`);
    } finally {
      await computers.remove(computer.id);
    }
  }

  function requireApp(id: string): App {
    const app = apps.get(id);
    if (!app) throw new Error("The app was deleted");
    return app;
  }

  function changeApp(id: string, changes: Partial<App>): void {
    const app = apps.get(id);
    if (app) apps.put(id, { ...app, ...changes });
  }

  function changeDeployment(id: string, changes: Partial<Deployment>): void {
    const before = apps.get(id)?.deployment ?? { status: "pending", error: null, createdAt: new Date().toISOString() };
    changeApp(id, { deployment: { ...before, ...changes } });
  }

  async function endRunning(id: string, reason: string): Promise<void> {
    // Loop, because another caller may start the next deployment as soon as this one has ended.
    for (let current = running.get(id); current; current = running.get(id)) {
      current.controller.abort(new Error(reason));
      await current.ended;
    }
  }

  /** Removes an app's archives that are older than `createdAt`. */
  async function removeArchives({ projectId, slug }: AppKey, createdAt: number): Promise<void> {
    const old = archives
      .values()
      .filter((archive) => archive.projectId === projectId && archive.slug === slug && archive.createdAt < createdAt);
    for (const { archiveId } of old) {
      archives.remove(archiveId);
      await files.removeArchive(archiveId);
    }
  }

  /** Cleans up after a crash: marks interrupted deployments as failed and deletes their files. */
  async function recover(): Promise<void> {
    const interrupted = apps
      .values()
      .filter(({ deployment }) => ["pending", "building", "deploying"].includes(deployment?.status ?? ""));
    for (const app of interrupted) changeDeployment(appIdOf(app), { status: "failed", error: INTERRUPTED });
    const computerIds = interrupted.flatMap(({ deployment }) => deployment?.computerId ?? []);
    await Promise.all(computerIds.map(computers.remove));
    await files.removeAllBut(
      new Set(archives.values().map(({ archiveId }) => archiveId)),
      new Set(apps.values().flatMap(({ live }) => live?.version ?? [])),
    );
  }
}
