import { z } from "zod";
import type { OpenCollection } from "../records/collection";

export const APP_NAME_LENGTH_MAX = 200;

const textOrNull = z.string().nullable();

/** The settings of an app that its owner can change. They take effect with the next deployment. */
export const appConfig = z.object({
  name: z.string().trim().min(1).max(APP_NAME_LENGTH_MAX),
  enabled: z.boolean(),
  framework: textOrNull,
  domains: z.array(z.string()),
  build: z.object({ command: textOrNull, out_dir: textOrNull }).nullable(),
  env: z.record(z.string(), z.union([z.string(), z.number(), z.boolean()])),
  source: z.discriminatedUnion("type", [
    z.object({ type: z.literal("tar"), url: z.string() }),
    z.object({ type: z.literal("git"), repo: textOrNull, branch: textOrNull, root_path: textOrNull }),
  ]),
});

export type AppConfig = z.infer<typeof appConfig>;

const deployment = z.object({
  status: z.enum(["pending", "building", "deploying", "active", "failed", "stopped"]),
  error: textOrNull,
  createdAt: z.string(),
  /** The computer that runs the build. */
  computerId: z.string().optional(),
});

export type Deployment = z.infer<typeof deployment>;

const appSchema = z.object({
  projectId: z.string(),
  slug: z.string(),
  /** The site's subdomain. It stays the same for all deployments. */
  host: z.string(),
  config: appConfig,
  deployment: deployment.nullable(),
  /** The version and settings that the site serves; null while it is offline. */
  live: z.object({ version: z.string(), config: appConfig }).nullable(),
});

export type App = z.infer<typeof appSchema>;

const archiveSchema = z.object({
  archiveId: z.string(),
  projectId: z.string(),
  slug: z.string(),
  /** The absolute path of the archived folder on the bot's computer. Missing in archives of earlier versions. */
  path: z.string().optional(),
  createdAt: z.number(),
});

const logLine = z.object({ created: z.number(), type: z.enum(["event", "stdout", "stderr"]), text: z.string() });

export type LogLine = z.infer<typeof logLine>;

const logSchema = z.object({ projectId: z.string(), lines: z.array(logLine) });

/** Opens the collections for apps, logs and archives. Apps and logs have the id that `appIdOf` returns. */
export function openAppRecords(records: OpenCollection) {
  return {
    apps: records("deployed-apps", appSchema),
    /** The uploaded folders. */
    archives: records("app-archives", archiveSchema),
    logs: records("app-logs", logSchema),
  };
}

export type AppRecords = ReturnType<typeof openAppRecords>;

export function appIdOf({ projectId, slug }: Pick<App, "projectId" | "slug">): string {
  return `${projectId}/${slug}`;
}
