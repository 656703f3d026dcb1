import { type Context, Hono, type MiddlewareHandler } from "hono";
import { HTTPException } from "hono/http-exception";
import { z } from "zod";
import { belongsToAccount, currentOwnerId } from "../accounts/memberships";
import type { SignedIn } from "../accounts/signed-in";
import { jsonBody } from "../server/json-body";
import { describeFeatures, isFeatureKey } from "./features";
import { FIRST_BOTS } from "./first-bots";
import { MODEL_PICKER, sanitizeRouting } from "./models";
import type { Project, ProjectRecords } from "./project-records";
import type { SessionRecords } from "./session-records";
import type { BotServices, SessionStarts } from "./session-starts";

/**
 * The variables of a request below `/projects/:projectId`. Only people of the project's account can make such requests.
 */
export interface InProject {
  Variables: SignedIn["Variables"] & { project: Project };
}

const name = z.string().trim().min(1).max(200);

const newProject = z.looseObject({
  name: name.default("New project"),
  source_item_id: z.string().optional(),
});

const agentChanges = z.object({
  opencode: z
    .object({ prompt: z.string(), description: z.string(), model: z.string().min(1).nullable() })
    .partial()
    .optional(),
  skills: z.union([z.enum(["all", "none"]), z.array(z.string())]).optional(),
});

const scopeChanges = z.object({ connectors: z.union([z.enum(["all", "none"]), z.array(z.string())]) });

/** Middleware that admits only the people of the project's account, and rejects a token scoped to another project. */
export function requireProject(projects: ProjectRecords): MiddlewareHandler<InProject> {
  return async (context, next) => {
    const project = projects.find(context.req.param("projectId") ?? "");
    const { user, token } = context.var;
    const isReachable =
      project &&
      belongsToAccount(user, project.ownerId) &&
      (token?.projectId ?? project.projectId) === project.projectId;
    if (!isReachable) return context.json({ message: "There is no such project", code: "project_not_found" }, 404);
    context.set("project", project);
    return next();
  };
}

export function projectRoutes(
  projects: ProjectRecords,
  sessions: SessionRecords,
  starts: SessionStarts,
  { templateOf, workspaces, eraseBot }: Pick<BotServices, "templateOf" | "workspaces" | "eraseBot">,
): Hono<InProject> {
  const routes = new Hono<InProject>();

  function addFirstBots(ownerId: string): void {
    if (projects.hasEverHadOne(ownerId)) return;
    // Use one timestamp for all, because the app sorts newest first and keeps the order of equal times.
    const now = new Date();
    for (const bot of FIRST_BOTS) projects.add(ownerId, bot, now);
  }

  routes.get("/projects", (context) => {
    const { user, token } = context.var;
    const ownerId = currentOwnerId(user);
    addFirstBots(ownerId);
    const known = projects.ofUser(ownerId);
    return context.json(
      known.filter(({ projectId }) => (token?.projectId ?? projectId) === projectId).map(describeProject),
    );
  });

  routes.post("/projects/provision", jsonBody(newProject), (context) => {
    const { name, source_item_id: sourceItemId } = context.req.valid("json");
    const ownerId = currentOwnerId(context.var.user);
    const template = sourceItemId === undefined ? undefined : templateOf(ownerId, sourceItemId);
    if (sourceItemId !== undefined && !template) return context.json({ message: "There is no such template" }, 404);
    addFirstBots(ownerId); // The app can create a bot before it has loaded the list.
    const { description, instructions: prompt, files = {} } = template ?? {};
    const project = projects.add(ownerId, { name, sourceItemId, description, prompt });
    workspaces.addFiles(project.projectId, files);
    return context.json(describeProject(project), 201);
  });

  routes.use("/projects/:projectId/*", requireProject(projects));

  routes.get("/projects/:projectId", (context) => context.json(describeProject(context.var.project)));

  routes.patch("/projects/:projectId", jsonBody(z.object({ name })), (context) => {
    const { name } = context.req.valid("json");
    return context.json(describeProject(projects.change(context.var.project.projectId, () => ({ name }))));
  });

  routes.delete("/projects/:projectId", async (context) => {
    const { projectId } = context.var.project;
    const archived = projects.change(projectId, () => ({ isArchived: true }));
    await Promise.all([eraseBot(projectId), ...sessions.ofProject(projectId).map(starts.remove)]);
    await workspaces.erase(projectId);
    return context.json(describeProject(archived));
  });

  const featureChange = z.object({ feature: z.string(), enabled: z.boolean() });
  routes.patch("/projects/:projectId/features", jsonBody(featureChange), (context) => {
    const { feature, enabled } = context.req.valid("json");
    if (!isFeatureKey(feature)) return context.json({ message: `There is no feature "${feature}"` }, 404);
    const changed = projects.change(context.var.project.projectId, ({ features }) => ({
      features: { ...features, [feature]: enabled },
    }));
    return context.json(describeProject(changed));
  });

  routes.get("/projects/:projectId/detail", (context) => {
    const { project } = context.var;
    const { name, connectors } = project.agent;
    const agents = [{ name, enabled: true, scope: { connectors } }];
    const config = { default_agent: name, open_code_default_agent: name, agents };
    return context.json({ ...describeProject(project), config, metadata: { default_agent: name } });
  });

  routes.get("/projects/:projectId/agents/:name/config", (context) => {
    const { description, prompt, model, connectors, secrets, skills } = requireAgent(
      context.var.project,
      context.req.param("name"),
    );
    return context.json({ block: { opencode: { description, prompt, model }, connectors, secrets, skills } });
  });

  routes.put("/projects/:projectId/agents/:name/config", jsonBody(agentChanges), (context) => {
    const { opencode, skills } = context.req.valid("json");
    changeAgent(context, { ...opencode, ...(skills && { skills }) });
    return context.json({});
  });

  routes.put("/projects/:projectId/agents/:name/scope", jsonBody(scopeChanges), (context) => {
    changeAgent(context, context.req.valid("json"));
    return context.json({});
  });

  routes.get("/projects/:projectId/model-picker", (context) => context.json(MODEL_PICKER));

  routes.get("/projects/:projectId/gateway/routing-policy", (context) =>
    context.json(describeRouting(context.var.project)),
  );

  const newRouting = z.record(z.string(), z.unknown());
  routes.put("/projects/:projectId/gateway/routing-policy", jsonBody(newRouting), (context) => {
    const routing = sanitizeRouting(context.req.valid("json"));
    return context.json(describeRouting(projects.change(context.var.project.projectId, () => ({ routing }))));
  });

  return routes;

  function changeAgent(context: Context<InProject>, changes: Partial<Project["agent"]>): void {
    const { project } = context.var;
    requireAgent(project, context.req.param("name") ?? "");
    projects.change(project.projectId, ({ agent }) => ({ agent: { ...agent, ...changes } }));
  }

  function describeProject(project: Project): object {
    const { projectId, name, isArchived, createdAt, updatedAt, color } = project;
    let lastOpenedAt = createdAt;
    for (const session of sessions.ofProject(projectId)) {
      if (!session.isWarm && session.updatedAt > lastOpenedAt) lastOpenedAt = session.updatedAt;
    }
    return {
      project_id: projectId,
      name,
      status: isArchived ? "archived" : "active",
      created_at: createdAt,
      updated_at: updatedAt,
      last_opened_at: lastOpenedAt,
      icon_glyph: { color },
      ...describeFeatures(project),
    };
  }
}

/** Returns the project's agent, or throws if the name differs. Clients match on "not declared" in the message. */
export function requireAgent({ agent }: Project, name: string): Project["agent"] {
  if (agent.name === name) return agent;
  throw new HTTPException(404, { message: `The agent "${name}" is not declared in this project` });
}

function describeRouting({ routing }: Project): object {
  return { project: { modelGenerationConfig: {}, ...routing }, capabilities: { write: true } };
}
