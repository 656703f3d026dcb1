import { setTimeout as wait } from "node:timers/promises";
import { isAppSlug } from "@shared/deployments/app-slug";
import { type Context, Hono } from "hono";
import { HTTPException } from "hono/http-exception";
import { z } from "zod";
import { ComputerError } from "../computer/computer-error";
import type { ThreadComputers } from "../computer/computers";
import type { Platform } from "../platform";
import type { InProject } from "../projects/project-routes";
import type { Projects } from "../projects/service";
import { jsonBody } from "../server/json-body";
import { type App, appConfig } from "./app-records";
import type { Apps } from "./apps";
import type { Deployer } from "./deployer";

const ALL = "/projects/:projectId/apps";
const ONE = `${ALL}/:slug` as const;

const slug = z.string().refine(isAppSlug, "That is not a valid app name");
const newApp = appConfig.partial().required({ source: true }).extend({ slug });
const newArchive = z.object({ slug, session_id: z.string(), path: z.string() });

/** Test faults can shorten the time that a request waits for its deployment. */
const limits = z.object({ deployWait: z.number().catch(290_000) });

/** The routes for a bot's apps. The projects service has already checked the caller's access to the bot. */
export function appRoutes(
  { faults }: Pick<Platform, "faults">,
  apps: Apps,
  deployer: Deployer,
  { findThread }: Pick<Projects, "findThread">,
  computers: ThreadComputers,
): Hono<InProject> {
  const routes = new Hono<InProject>();
  const describe = (app: App) => describeApp(app, apps.addressOf(app), deployer.folderOf(app));
  const listOf = (context: Context<InProject>) => ({
    apps: apps.ofProject(context.var.project.projectId).map(describe),
  });

  routes.get(ALL, (context) => context.json(listOf(context)));

  routes.post(ALL, jsonBody(newApp), (context) => {
    const { slug, ...config } = context.req.valid("json");
    const { projectId } = context.var.project;
    if (apps.find(projectId, slug)) return context.json({ message: `There already is an app "${slug}"` }, 409);
    return context.json(describe(apps.save(projectId, slug, config)), 201);
  });

  routes.post(`${ALL}/archives/from-session`, jsonBody(newArchive), async (context) => {
    const { slug, session_id: sessionId, path } = context.req.valid("json");
    const { project, user } = context.var;
    const thread = findThread(sessionId);
    const isOwn = thread?.projectId === project.projectId && thread.ownerId === user.userId;
    const computer = isOwn ? computers.byId(thread.computerId ?? "") : undefined;
    if (!computer) return context.json({ message: "This thread has no computer" }, 404);
    const archiveId = await deployer
      .upload({ projectId: project.projectId, slug }, computer.files, path)
      .catch((error) => {
        if (!(error instanceof ComputerError)) throw error;
        throw new HTTPException(error.status, { message: error.message });
      });
    return context.json({ source_ref: archiveId }, 201);
  });

  routes.patch(ONE, jsonBody(appConfig.partial()), (context) => {
    apps.change(requireApp(context), context.req.valid("json"));
    return context.json(listOf(context));
  });

  routes.delete(ONE, async (context) => {
    await deployer.remove(requireApp(context));
    return context.json({});
  });

  /** Responds when the deployment has ended. After a timeout it responds with 504, while the deployment continues. */
  routes.post(`${ONE}/deploy`, async (context) => {
    const { projectId, slug, config } = requireApp(context);
    if (!config.enabled) return context.json({ message: `${config.name} is turned off. Enable it first.` }, 409);
    const { deployWait } = limits.parse(faults.inForce);
    const ended = deployer.deploy({ projectId, slug }).then(() => true);
    if (!(await Promise.race([ended, wait(deployWait, false, { ref: false })]))) {
      return context.json({ message: "The deployment takes longer than this request may" }, 504);
    }
    const app = describe(requireApp(context));
    const { latest_deployment: deployment } = app;
    if (deployment?.status === "failed") return context.json({ message: deployment.error ?? "It failed" }, 502);
    return context.json({ app, deployment });
  });

  routes.post(`${ONE}/stop`, async (context) => {
    await deployer.stop(requireApp(context));
    return context.json({ deployment: describe(requireApp(context)).latest_deployment });
  });

  routes.get(`${ONE}/logs`, (context) => context.json({ logs: deployer.logOf(requireApp(context)) }));

  return routes;

  function requireApp(context: Context<InProject>): App {
    const app = apps.find(context.var.project.projectId, context.req.param("slug") ?? "");
    if (!app) throw new HTTPException(404, { message: "There is no such app" });
    return app;
  }
}

function describeApp({ slug, config, deployment, live }: App, address: string, folder: string | undefined) {
  return {
    slug,
    ...config,
    source: { ...config.source, path: folder },
    effective_domains: [],
    drift: live !== null && JSON.stringify(live.config) !== JSON.stringify(config),
    latest_deployment: deployment && {
      status: deployment.status,
      error: deployment.error,
      created_at: deployment.createdAt,
      // Omit the URL if the first deployment failed, because there is no site yet.
      urls: live || deployment.status === "stopped" ? [address] : [],
    },
  };
}
