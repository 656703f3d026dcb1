import { COMPUTER_CONNECTOR_SLUG } from "@shared/this-pc/connector";
import { type Context, Hono } from "hono";
import { z } from "zod";
import type { InProject } from "../projects/project-routes";
import type { Projects } from "../projects/service";
import type { Encryption } from "../records/encryption";
import { jsonBody } from "../server/json-body";
import { APP_ACTIONS } from "./app-calls";
import { APPS, findApp, logoAddress } from "./apps";
import type { ConnectionLinks } from "./connection-links";
import type { Connections } from "./connections";
import { type Declaration, type Declarations, declarationSchema, findTunnelIds } from "./declarations";
import { labelProblem } from "./labels";
import { type Policies, policiesSchema } from "./policies";

const PATH = "/connectors/projects/:projectId";

interface ConnectorRecords {
  readonly declarations: Declarations;
  readonly connections: Connections;
  readonly links: ConnectionLinks;
  readonly policies: Policies;
}

/** Routes for a project's connectors and connected accounts. Header values are accepted but never returned. */
export function connectorRoutes(
  { declarations, connections, links, policies }: ConnectorRecords,
  { encrypt }: Pick<Encryption, "encrypt">,
  requireProject: Projects["requireProject"],
): Hono<InProject> {
  const declarationsOf = (projectId: string) =>
    declarations.values().filter((connector) => connector.projectId === projectId);

  const routes = new Hono<InProject>();
  routes.get("/connectors/connect-status", (context) => context.json({ configured: true, provider: "local" }));
  routes.use(`${PATH}/*`, requireProject);

  /** Lists the declared apps with their actions. */
  routes.get(`${PATH}/catalog`, (context) => {
    const apps = declarationsOf(context.var.project.projectId).flatMap(({ slug }) => findApp(slug) ?? []);
    return context.json({
      connectors: apps.map((app) => ({
        slug: app.slug,
        name: app.name,
        provider: "local stand-in",
        iconUrl: logoAddress(app),
        requestAuthType: app.needsNoAccount ? "none" : "oauth",
        actions: APP_ACTIONS.map(({ input, ...action }) => ({ ...action, inputSchema: z.toJSONSchema(input) })),
      })),
    });
  });

  routes.get(`${PATH}/pipedream/apps`, (context) =>
    context.json({
      apps: APPS.map((app) => ({
        slug: app.slug,
        name: app.name,
        description: app.description,
        categories: app.categories,
        imgSrc: logoAddress(app),
        authType: app.needsNoAccount ? "none" : "oauth",
      })),
      hasMore: false,
    }),
  );

  routes.get(`${PATH}/connectors`, (context) =>
    context.json({ connectors: declarationsOf(context.var.project.projectId).map(describeConnector) }),
  );

  routes.post(`${PATH}/connectors`, jsonBody(declarationSchema), (context) => {
    const { projectId } = context.var.project;
    const wanted = context.req.valid("json");
    const id = `${projectId}/${wanted.slug}`;
    if (wanted.provider === "pipedream") {
      if (!findApp(wanted.app)) return context.json({ message: "There is no such app" }, 404);
      if (wanted.create_only && declarations.get(id)) return context.json({ message: "It is declared already" }, 409);
    }
    declarations.put(id, { ...withEncryptedHeaders(wanted), projectId });
    return context.json(describeConnector(wanted), 201);
  });

  routes.delete(`${PATH}/connectors/:slug`, (context) => {
    const isRemoved = declarations.remove(`${context.var.project.projectId}/${context.req.param("slug")}`);
    return isRemoved ? context.json({}) : context.json({ message: "There is no such connector" }, 404);
  });

  routes.get(`${PATH}/connectors/${COMPUTER_CONNECTOR_SLUG}/config`, (context) => {
    // Respond with an empty list if there is no such connector, because browsers log each 404 as an error.
    return context.json({ tunnelIds: findTunnelIds(declarations, context.var.project.projectId) });
  });

  routes.get(`${PATH}/connectors/:slug/policies`, (context) =>
    context.json(describePolicies(context, context.req.param("slug"))),
  );

  routes.put(`${PATH}/connectors/:slug/policies`, jsonBody(policiesSchema), (context) => {
    const slug = context.req.param("slug");
    policies.replace(policyScope(context), slug, context.req.valid("json").policies);
    return context.json(describePolicies(context, slug));
  });

  /** Starts a connection, which the user finishes on the returned page. */
  routes.post(
    `${PATH}/connectors/:slug/connect`,
    jsonBody(z.object({ alias: z.string().trim().default("") })),
    (context) => {
      const { projectId } = context.var.project;
      const app = findApp(context.req.param("slug"));
      if (!app || app.needsNoAccount) return context.json({ message: "There is no such app to connect" }, 404);
      const { alias: label } = context.req.valid("json");
      const problem = label && labelProblem(connections, projectId, app, label);
      if (problem) return context.json({ message: problem }, 409);
      const { userId } = context.var.user;
      return context.json({ connectUrl: links.create({ projectId, app: app.slug, userId, label }, "app") });
    },
  );

  routes.post(`${PATH}/connectors/:slug/connect/finalize`, (context) => {
    const { project, user } = context.var;
    const wanted = { projectId: project.projectId, app: context.req.param("slug"), userId: user.userId };
    return context.json({ connected: links.isLatestUsed(wanted) });
  });

  routes.get("/projects/:projectId/connections", (context) => {
    const accounts = connections.ofProject(context.var.project.projectId).filter(({ label }) => label !== "");
    return context.json({
      connections: accounts.map(({ connectionId, app, label }) => ({
        connection_id: connectionId,
        connector_alias: app,
        status: "active",
        label,
      })),
    });
  });

  routes.put("/projects/:projectId/connections/:connectionId/revoke", (context) => {
    const { projectId } = context.var.project;
    const connectionId = context.req.param("connectionId");
    const revoked = connections.ofProject(projectId).find((connection) => connection.connectionId === connectionId);
    if (!revoked) return context.json({ message: "There is no such connection" }, 404);
    connections.revoke(revoked);
    return context.json({});
  });

  return routes;

  function policyScope({ var: { project, user } }: Context<InProject>) {
    return { projectId: project.projectId, ownerId: user.userId };
  }

  function describePolicies(context: Context<InProject>, slug: string): object {
    const all = policies.of(policyScope(context), slug);
    return { policies: all, effective: all.map(({ action }) => ({ source: "connector", action })) };
  }

  function withEncryptedHeaders(wanted: Declaration): Declaration {
    if (wanted.provider !== "mcp") return wanted;
    const headers = Object.entries(wanted.headers).map(([name, value]) => [name, encrypt(value)]);
    return { ...wanted, headers: Object.fromEntries(headers) };
  }
}

/**
 * Converts a declaration to its API representation. An app's declaration is never "connected" itself; its accounts are
 * separate connections.
 */
function describeConnector(connector: Declaration): object {
  const { slug, name, provider } = connector;
  if (connector.provider !== "mcp") {
    return { slug, name, provider, status: "declared", secretSet: false, credentialSource: "none" };
  }
  const { url, transport, headers } = connector;
  const secretSet = Object.keys(headers).length > 0;
  return { slug, name, provider, url, transport, status: "ready", secretSet, credentialSource: "shared" };
}
