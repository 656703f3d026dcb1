import { randomBytes } from "node:crypto";
import type { Collection } from "../records/collection";
import { type App, type AppConfig, appIdOf } from "./app-records";
import { siteHostName } from "./sites";

const HOST_NAME_LENGTH_MAX = 40;

/** The deployed apps of all bots. */
export interface Apps {
  ofProject(projectId: string): readonly App[];
  find(projectId: string, slug: string): App | undefined;
  findByHost(host: string): App | undefined;
  /** Creates the app, or changes the given settings of an existing one. */
  save(projectId: string, slug: string, changes: Partial<AppConfig> & Pick<AppConfig, "source">): App;
  change(app: App, changes: Partial<AppConfig>): App;
  addressOf(app: App): string;
}

/** Opens the store of apps. `platformAddress` determines the port of the sites' URLs. */
export function openApps(records: Collection<App>, platformAddress: string): Apps {
  const apps: Apps = {
    ofProject: (projectId) => records.values().filter((app) => app.projectId === projectId),
    find: (projectId, slug) => records.get(appIdOf({ projectId, slug })),
    findByHost: (host) => records.values().find((app) => app.host === host),
    save(projectId, slug, changes) {
      const known = apps.find(projectId, slug);
      if (known) return apps.change(known, changes);
      const label = slug.replaceAll("_", "-").slice(0, HOST_NAME_LENGTH_MAX);
      const app: App = {
        projectId,
        slug,
        host: `${label}-${randomBytes(4).toString("hex")}`,
        config: { name: slug, enabled: true, framework: null, domains: [], build: null, env: {}, ...changes },
        deployment: null,
        live: null,
      };
      records.put(appIdOf(app), app);
      return app;
    },
    change(app, changes) {
      const changed = { ...app, config: { ...app.config, ...changes } };
      records.put(appIdOf(app), changed);
      return changed;
    },
    addressOf: ({ host }) => `http://${siteHostName(host)}:${new URL(platformAddress).port}/`,
  };
  return apps;
}
