import { Hono } from "hono";
import type { SignedIn } from "../accounts/signed-in";
import type { AuditTrail } from "../audit/audit-trail";
import type { Platform, Service } from "../platform";
import type { Projects } from "../projects/service";
import { openEncryption } from "../records/encryption";
import { appCalls } from "./app-calls";
import { APPS, findApp } from "./apps";
import { type BotConnectors, type CallingThread, type ConnectorHandler, grantIncludes } from "./bot-connectors";
import { openConnectionLinks } from "./connection-links";
import { connectionPages } from "./connection-pages";
import { openConnections } from "./connections";
import { connectorRoutes } from "./connector-routes";
import { findTunnelIds, openDeclarations } from "./declarations";
import { openPolicies } from "./policies";

export interface Connectors extends Service {
  forThread(thread: CallingThread): BotConnectors;
  /** Returns the tunnel ids of the paired computers that a bot's connector lists. */
  tunnelIdsOf(projectId: string): readonly string[];
}

/**
 * The service for a bot's connectors: those that its project declares, and the catalogue of apps with their connected
 * accounts. `handlers` handle calls to connectors that are not apps, by slug.
 */
export function openConnectors(
  platform: Pick<Platform, "records" | "folder" | "address">,
  projects: Pick<Projects, "requireProject" | "nameOf" | "isBotAccessibleTo" | "connectorGrantOf">,
  audit: AuditTrail,
  handlers: Readonly<Record<string, ConnectorHandler>> = {},
): Connectors {
  const declarations = openDeclarations(platform.records);
  const connections = openConnections(platform.records, audit, projects.isBotAccessibleTo);
  const links = openConnectionLinks(platform);
  const policies = openPolicies(platform.records);
  const callApp = appCalls(connections);
  const encryption = openEncryption(platform.folder);

  return {
    api: new Hono<SignedIn>().route(
      "/",
      connectorRoutes({ declarations, connections, links, policies }, encryption, projects.requireProject),
    ),
    tunnelIdsOf: (projectId) => findTunnelIds(declarations, projectId),
    eraseBot(projectId) {
      connections.eraseBot(projectId);
      declarations.purge((_, declaration) => declaration.projectId === projectId);
    },
    pages: connectionPages(links, connections, ({ projectId, userId }) =>
      projects.isBotAccessibleTo(projectId, userId) ? projects.nameOf(projectId) : undefined,
    ),
    forThread: (thread) => ({
      async call(call, control) {
        const { connector } = call;
        const name = findApp(connector)?.name ?? connector;
        if (!grantIncludes(projects.connectorGrantOf(thread.projectId), connector)) {
          throw new Error(`This bot's access does not include ${name}`);
        }
        const handle = handlers[connector] ?? (findApp(connector) && callApp);
        if (!handle) throw new Error(`The local platform can't call the connector "${connector}"`);
        const needsApproval = () => !policies.mayRunWithoutApproval(thread, connector, call.action);
        return handle(thread, call, { ...control, allow: async () => (needsApproval() ? control.allow() : undefined) });
      },
      connectionPage(slug) {
        const app = findApp(slug);
        if (app && !app.needsNoAccount) {
          return links.create({ projectId: thread.projectId, app: slug, userId: thread.ownerId, label: "" }, "bot");
        }
        const choices = APPS.flatMap(({ name, needsNoAccount }) => (needsNoAccount ? [] : name));
        throw new Error(`There is no app "${slug}" to connect. There are ${choices.join(", ")}`);
      },
    }),
  };
}
