import { join } from "node:path";
import { slugForFolder } from "@shared/deployments/app-slug";
import { Hono } from "hono";
import type { SignedIn } from "../accounts/signed-in";
import type { ThreadComputers } from "../computer/computers";
import { parsePath } from "../computer/files/paths";
import type { Platform, Service } from "../platform";
import type { Projects } from "../projects/service";
import { openAppFiles } from "./app-files";
import { APP_NAME_LENGTH_MAX, openAppRecords } from "./app-records";
import { appRoutes } from "./app-routes";
import { openApps } from "./apps";
import { openDeployer } from "./deployer";
import { respondWithFile, siteHostOf } from "./sites";

export interface Deployments extends Service {
  /** Deploys a folder of a bot's computer as an app named after the folder. Resolves to the site's URL. */
  deployFolder(projectId: string, computerId: string, folder: string): Promise<string>;
}

/**
 * The service that publishes folders as sites. Each site has its own host name and is served without a running
 * computer.
 */
export function openDeployments(
  platform: Pick<Platform, "records" | "folder" | "faults" | "address">,
  computers: ThreadComputers,
  projects: Pick<Projects, "findThread" | "ownerIdOf" | "nameOf">,
): Deployments {
  const records = openAppRecords(platform.records);
  const files = openAppFiles(join(platform.folder, "apps"));
  const apps = openApps(records.apps, platform.address);
  const deployer = openDeployer(platform, records, files, computers, projects.ownerIdOf);

  return {
    api: new Hono<SignedIn>().route("/", appRoutes(platform, apps, deployer, projects, computers)),
    handlerForHost(hostName) {
      const host = siteHostOf(hostName);
      return host === undefined ? undefined : (request) => respond(host, request);
    },
    async deployFolder(projectId, computerId, folder) {
      const computer = computers.byId(computerId);
      if (!computer) throw new Error("There is no such computer");
      const path = folder.replace(/^\/workspace(?=\/|$)/, "").replace(/^(?:\.?(?:\/|$))+|(?<!\/)\/+$/g, "");
      const name = (path || (projects.nameOf(projectId) ?? "")).slice(0, APP_NAME_LENGTH_MAX);
      const known = apps
        .ofProject(projectId)
        .map((app) => ({ slug: app.slug, name: app.config.name, folder: deployer.folderOf(app) }));
      const slug = slugForFolder({ folder: `/${parsePath(folder).join("/")}`, name }, known);
      const source = { type: "tar" as const, url: await deployer.upload({ projectId, slug }, computer.files, folder) };
      const app = apps.save(projectId, slug, {
        source,
        enabled: true,
        ...(!known.some((app) => app.slug === slug) && { name }),
      });
      await deployer.deploy(app);
      const { deployment } = apps.find(projectId, slug) ?? {};
      if (deployment?.status !== "active") throw new Error(deployment?.error ?? "The site was deleted meanwhile");
      return apps.addressOf(app);
    },
    async eraseBot(projectId) {
      await Promise.all(apps.ofProject(projectId).map(deployer.remove));
    },
    async eraseUser(userId) {
      const own = records.apps.values().filter(({ projectId }) => projects.ownerIdOf(projectId) === userId);
      await Promise.all(own.map(deployer.remove));
      return [];
    },
    stop: deployer.close,
  };

  function respond(host: string, request: Request): Response | Promise<Response> {
    const app = apps.findByHost(host);
    if (!app?.live || projects.nameOf(app.projectId) === undefined) {
      return new Response("This site is offline.", { status: 404, headers: { "cache-control": "no-store" } });
    }
    return respondWithFile(files.versionFolder(app.live.version), request);
  }
}
