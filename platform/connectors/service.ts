import { COMPUTER_CONNECTOR } from "@shared/this-pc/connector";
import { Hono } from "hono";
import { z } from "zod";
import type { SignedIn } from "../accounts/signed-in";
import type { AuditTrail } from "../audit/audit-trail";
import type { Platform, Service } from "../platform";
import type { InProject } from "../projects/project-routes";
import type { Projects } from "../projects/service";
import { openEncryption } from "../records/encryption";
import { jsonBody } from "../server/json-body";
import { APP_ACTIONS, appCalls } from "./app-calls";
import { APPS, findApp, logoAddress } from "./apps";
import { type BotConnectors, type CallingThread, type ConnectorHandler, isGranted } from "./bot-connectors";
import { openConnectionLinks } from "./connection-links";
import { connectionPages } from "./connection-pages";
import { openConnections } from "./connections";
import { type Declaration, declarationSchema, openDeclarations } from "./declarations";
import { labelProblem } from "./labels";
import { openPolicies, policiesSchema } from "./policies";

const PATH = "/connectors/projects/:projectId";

export interface Connectors extends Service {
  forThread(thread: CallingThread): BotConnectors;
  /** The paired computers that a bot's connector lists. */
  tunnelIdsOf(projectId: string): readonly string[];
}

/**
 * The service for what bots can use besides their computer: the connectors that a project declares, the catalogue of
 * apps and their connected accounts. Header values are accepted but never returned. `handlers` run the calls to
 * connectors that are not apps, by slug.
 */
export function openConnectors(
  platform: Pick<Platform, "records" | "folder" | "address">,
  projects: Pick<Projects, "requireProject" | "nameOf" | "findThreadOwner" | "connectorGrantOf">,
  audit: AuditTrail,
  handlers: Readonly<Record<string, ConnectorHandler>> = {},
): Connectors {
  const declarations = openDeclarations(platform.records);
  const connections = openConnections(platform.records, audit);
  const links = openConnectionLinks(platform);
  const policies = openPolicies(platform.records);
  const callApp = appCalls(connections);
  const { encrypt } = openEncryption(platform.folder);
  const declared = (projectId: string) =>
    declarations.values().filter((connector) => connector.projectId === projectId);

  const routes = new Hono<InProject>();
  routes.get("/connectors/connect-status", (context) => context.json({ configured: true, provider: "local" }));
  routes.use(`${PATH}/*`, projects.requireProject);

  /** The declared apps, with their actions. */
  routes.get(`${PATH}/catalog`, (context) => {
    const apps = declared(context.var.project.projectId).flatMap(({ slug }) => findApp(slug) ?? []);
    return context.json({
      connectors: apps.map((app) => ({
        slug: app.slug,
        name: app.name,
        provider: "local stand-in",
        iconUrl: logoAddress(app),
        requestAuthType: app.isOpen ? "none" : "oauth",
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
        authType: app.isOpen ? "none" : "oauth",
      })),
      hasMore: false,
    }),
  );

  routes.get(`${PATH}/connectors`, (context) =>
    context.json({ connectors: declared(context.var.project.projectId).map(describe) }),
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
    return context.json(describe(wanted), 201);
  });

  routes.delete(`${PATH}/connectors/:slug`, (context) => {
    const isRemoved = declarations.remove(`${context.var.project.projectId}/${context.req.param("slug")}`);
    return isRemoved ? context.json({}) : context.json({ message: "There is no such connector" }, 404);
  });

  routes.get(`${PATH}/connectors/${COMPUTER_CONNECTOR}/config`, (context) => {
    // Without the connector, an empty list: browsers log each 404 as an error.
    return context.json({ tunnelIds: findTunnelIds(context.var.project.projectId) });
  });

  routes.get(`${PATH}/connectors/:slug/policies`, (context) =>
    context.json(describePolicies(context.var.project.projectId, context.req.param("slug"))),
  );

  routes.put(`${PATH}/connectors/:slug/policies`, jsonBody(policiesSchema), (context) => {
    const { projectId } = context.var.project;
    const slug = context.req.param("slug");
    policies.replace(projectId, slug, context.req.valid("json").policies);
    return context.json(describePolicies(projectId, slug));
  });

  /** Starts a connection, which the user finishes on the returned page. */
  routes.post(
    `${PATH}/connectors/:slug/connect`,
    jsonBody(z.object({ alias: z.string().trim().default("") })),
    (context) => {
      const { projectId } = context.var.project;
      const app = findApp(context.req.param("slug"));
      if (!app || app.isOpen) return context.json({ message: "There is no such app to connect" }, 404);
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

  return {
    api: new Hono<SignedIn>().route("/", routes),
    tunnelIdsOf: findTunnelIds,
    pages: connectionPages(links, connections, ({ projectId, userId }) =>
      projects.findThreadOwner(projectId, userId) === userId ? projects.nameOf(projectId) : undefined,
    ),
    forThread: (thread) => ({
      async call(call, control) {
        const { connector } = call;
        const name = findApp(connector)?.name ?? connector;
        if (!isGranted(projects.connectorGrantOf(thread.projectId), connector)) {
          throw new Error(`This bot's access does not include ${name}`);
        }
        const handle = handlers[connector] ?? (findApp(connector) && callApp);
        if (!handle) throw new Error(`The local platform can't call the connector "${connector}"`);
        const isAsked = () => !policies.runsUnasked(thread.projectId, connector, call.action);
        return handle(thread, call, { ...control, allow: async () => (isAsked() ? control.allow() : undefined) });
      },
      connectionPage(slug) {
        const app = findApp(slug);
        if (app && !app.isOpen) {
          return links.create({ projectId: thread.projectId, app: slug, userId: thread.ownerId, label: "" }, "bot");
        }
        const choices = APPS.flatMap(({ name, isOpen }) => (isOpen ? [] : name));
        throw new Error(`There is no app "${slug}" to connect. There are ${choices.join(", ")}`);
      },
    }),
  };

  function findTunnelIds(projectId: string): readonly string[] {
    const declaration = declarations.get(`${projectId}/${COMPUTER_CONNECTOR}`);
    return declaration?.provider === "computer" ? declaration.tunnel_ids : [];
  }

  function describePolicies(projectId: string, slug: string): object {
    const all = policies.of(projectId, slug);
    return { policies: all, effective: all.map(({ action }) => ({ source: "connector", action })) };
  }

  function withEncryptedHeaders(wanted: Declaration): Declaration {
    if (wanted.provider !== "mcp") return wanted;
    const headers = Object.entries(wanted.headers).map(([name, value]) => [name, encrypt(value)]);
    return { ...wanted, headers: Object.fromEntries(headers) };
  }
}

/** The accounts of an app are connections, so its declaration itself is never connected. */
function describe(connector: Declaration): object {
  const { slug, name, provider } = connector;
  if (connector.provider !== "mcp") {
    return { slug, name, provider, status: "declared", secretSet: false, credentialSource: "none" };
  }
  const { url, transport, headers } = connector;
  const secretSet = Object.keys(headers).length > 0;
  return { slug, name, provider, url, transport, status: "ready", secretSet, credentialSource: "shared" };
}
