import { join } from "node:path";
import { COMPUTER_CONNECTOR_SLUG } from "@shared/this-pc/connector";
import { isDeepEqual } from "@shared/values/deep-equal";
import { Hono } from "hono";
import { cors } from "hono/cors";
import { HTTPException } from "hono/http-exception";
import { openAccessTokens } from "./accounts/access-tokens";
import { accessRoutes, accountRoutes } from "./accounts/account-routes";
import { deletionRoutes, openDeletions } from "./accounts/deletions";
import { eraseUser } from "./accounts/erase-user";
import { openInvitations } from "./accounts/invitations";
import { memberRoutes } from "./accounts/member-routes";
import type { SignedIn } from "./accounts/signed-in";
import { createAuthenticator, requireSignIn } from "./accounts/signed-in";
import { openUsers, type User, type Users } from "./accounts/users";
import { openAgents } from "./agent/agents";
import { openAuditTrail } from "./audit/audit-trail";
import { openInstallations } from "./channels/installations";
import type { WebUserOf } from "./channels/pages";
import { openChannels } from "./channels/service";
import { openClientState } from "./client-state/service";
import { openComputers } from "./computer/computers";
import { openConnectors } from "./connectors/service";
import { openDeployments } from "./deployments/service";
import { Faults } from "./faults/faults";
import { openFonts } from "./fonts/service";
import { openRoomRounds } from "./group-chats/rounds";
import { openRoomRuns } from "./group-chats/service";
import { openImageService } from "./image-service/service";
import { openInspiration } from "./inspiration/service";
import { openLiveVoice } from "./live-voice/service";
import { openMarketplace } from "./marketplace/service";
import { openModelRouter } from "./model-router/service";
import { type Outbox, openOutbox, serveOutbox } from "./outbox/outbox";
import type { Platform, Service } from "./platform";
import { openProjects } from "./projects/service";
import { openPush } from "./push/service";
import type { Collection, OpenCollection } from "./records/collection";
import { openCollection } from "./records/collection";
import { openCloudRooms } from "./rooms/service";
import { openSecrets } from "./secrets/service";
import { limitBodies } from "./server/limit-bodies";
import { openShares } from "./shares/service";
import { openSignIn } from "./sign-in/service";
import { openSkills } from "./skills/service";
import { openSkillLibraries } from "./skills/skill-library";
import { openTranscription } from "./transcription/service";
import { openTriggerService } from "./triggers/service";
import { openTunnelService } from "./tunnel/service";
import { updateFeed } from "./updates/feed";
import { openUploads } from "./uploads/service";
import { openLedger } from "./usage/ledger";
import { openUsage } from "./usage/service";
import { webSite } from "./web/site";
import { openWebSessions, type WebSessions } from "./web/web-session";
import { openWorkspaces } from "./workspace/workspaces";

const FIRST_ACCOUNT = "alex@orvane.local";

const DELETION_CHECK_MS = 60_000;

/** The origin of the page in the desktop window. */
const WINDOW_ORIGIN = "http://orvanebot.localhost";

interface Options extends Pick<Platform, "folder" | "address" | "pageAddress"> {
  /** Whether to serve `/faults`, with which tests inject faults. */
  readonly hasFaults: boolean;
}

/** The stores that the sign-in service shares with other services. */
interface SignInStores {
  readonly users: Users;
  readonly webSessions: WebSessions;
  readonly outbox: Outbox;
}

export interface PlatformApp {
  readonly app: Hono;
  readonly services: readonly Service[];
  /** The account that is created at the first start. */
  readonly firstAccount: User;
  readonly signInKey: string;
  /** The secret path of the page that shows the mails sent by the platform. */
  readonly outboxPath: string;
  stop(): Promise<void>;
}

/** Opens all services in their data folder and mounts their routes. `main.ts` starts the server. */
export async function openApp({ folder, address, pageAddress, hasFaults }: Options): Promise<PlatformApp> {
  const collections = new Map<string, Collection<unknown>>();
  const records: OpenCollection = (name, schema) => {
    // Reject duplicate names: two collections with the same file would overwrite each other's records.
    if (collections.has(name)) throw new Error(`There are two collections of the name "${name}"`);
    const collection = openCollection(join(folder, "records"), name, schema);
    collections.set(name, collection);
    return collection;
  };
  const faults = new Faults();
  const outbox = openOutbox(records);
  const users = openUsers(records);
  const tokens = openAccessTokens(records);
  const signIn = openSignIn(records, users, outbox);
  const webSessions = openWebSessions(records);
  const authenticate = createAuthenticator(users, signIn.sessions, tokens);
  const platform: Platform = { folder, address, pageAddress, faults, authenticate, records };
  const invitations = openInvitations(platform, users, outbox);

  const services = openServices(platform, { users, webSessions, outbox });

  const deletions = openDeletions(records, (userId) => eraseUser(userId, users, services, collections.values()));
  await deletions.eraseDueUsers();
  const deletionCheck = setInterval(deletions.eraseDueUsers, DELETION_CHECK_MS);
  const firstAccount = users.byEmail(FIRST_ACCOUNT) ?? (await users.add(FIRST_ACCOUNT, null));

  const app = new Hono();
  app.use(
    cors({
      origin: [pageAddress, WINDOW_ORIGIN, "orvanebot://app"],
      allowMethods: ["GET", "POST", "PUT", "PATCH", "DELETE"],
      allowHeaders: [
        "authorization",
        "content-type",
        "accept",
        "apikey",
        "x-zendrel-client",
        "x-zendrel-impersonate",
        "x-zendrel-attachment-filename",
        "x-zendrel-attachment-disposition",
        "x-zendrel-attachment-content-id",
      ],
      credentials: true,
      maxAge: 7200,
    }),
  );
  app.use(async (context, next) => {
    await next();
    const { headers } = context.res;
    // Forbid framing. Browsers treat all servers on 127.0.0.1 as one site, so a page on another port could frame the
    // signed-in user's pages.
    const isPage = headers.get("content-type")?.startsWith("text/html") && !headers.has("content-security-policy");
    if (isPage) context.header("content-security-policy", "frame-ancestors 'none'");
  });
  app.use(limitBodies);
  if (hasFaults) {
    app.get("/faults", (context) => context.json(faults.inForce));
    app.post("/faults", async (context) => context.json(faults.replace(await context.req.json())));
  }
  app.use(faults.middleware);
  const outboxSite = serveOutbox(records, outbox);
  app.route("/", outboxSite.routes);
  app.route("/sign-in", signIn.routes);
  app.route("/v1", accessRoutes(users));
  for (const { openApi } of services) if (openApi) app.route("/v1", openApi);
  const api = new Hono<SignedIn>();
  api.use(requireSignIn(authenticate));
  api.use(async (context, next) => {
    await next();
    // Responses can contain keys, such as a webhook's, so browsers must not store them on disk.
    context.header("cache-control", "no-store");
  });
  api.route("/", accountRoutes(tokens));
  api.route("/", deletionRoutes(deletions));
  api.route(
    "/",
    memberRoutes(users, invitations, async (userId, ownerId) => {
      await Promise.all(services.map((service) => service.removeMember?.(userId, ownerId)));
      return services.reduce((sum, service) => sum + (service.countKnownAddresses?.(ownerId) ?? 0), 0);
    }),
  );
  for (const service of services) if (service.api) api.route("/", service.api);
  app.route("/v1", api);
  for (const { pages } of services) if (pages) app.route("/", pages);
  app.route(
    "/",
    webSite({
      users,
      sessions: webSessions,
      codes: signIn.codes,
      credentials: signIn.credentials,
      tokens,
      invitations,
      deletions,
      pageAddress,
    }),
  );
  app.route("/", updateFeed(folder));
  app.notFound((context) => context.json({ message: "Nothing here" }, 404));
  app.onError((error, context) => {
    if (error instanceof HTTPException) return context.json({ message: error.message }, error.status);
    console.error(`[platform] ${context.req.method} ${context.req.path} failed:`, error);
    return context.json({ message: "The platform failed to answer" }, 500);
  });

  return {
    app,
    services,
    firstAccount,
    signInKey: signIn.publicKey,
    outboxPath: outboxSite.path,
    async stop() {
      clearInterval(deletionCheck);
      await Promise.allSettled(services.map((service) => service.stop?.()));
    },
  };
}

/** All services except accounts and sign-in. */
function openServices(platform: Platform, { users, webSessions, outbox }: SignInStores): Service[] {
  const audit = openAuditTrail(platform.records);
  const secrets = openSecrets(platform, audit);
  const workspaces = openWorkspaces(platform);
  const skillLibraryOf = openSkillLibraries(platform.records);
  const computers = openComputers(platform, () => agents.handleRequest, {
    // A room's other members can have its bots print the environment, so it must not contain the owner's own secrets.
    secrets: ({ id, projectId, ownerId }) =>
      projectId ? secrets.environmentOf(projectId, cloudRooms.isComputerShared(id) ? null : ownerId) : {},
    beforeAgentFilesRead: workspaces.refresh,
    onUserActivity: workspaces.noteUserActivity,
  });
  const agents = openAgents(platform, computers, outbox);
  const ledger = openLedger(platform.records);
  const push = openPush(platform, outbox);
  const projects = openProjects(
    platform,
    computers,
    agents,
    {
      ledger,
      audit,
      push,
      workspaces,
      skillLibraryOf,
      botRoutines: (bot) => triggers.botRoutines(bot),
      botConnectors: (thread) => connectors.forThread(thread),
      deployFolder: (...request) => deployments.deployFolder(...request),
      isSharedInRoom: (sessionId) => cloudRooms.isSharedInRoom(sessionId),
      async eraseBot(projectId) {
        await Promise.all(services.map((service) => service.eraseBot?.(projectId)));
      },
      templateOf: (...item) => marketplace.templateOf(...item),
      installItem: (...item) => marketplace.install(...item),
    },
    users,
  );
  const triggers = openTriggerService(platform, projects, users, outbox);
  const tunnels = openTunnelService(platform, {
    tunnelIdsOf: (projectId) => connectors.tunnelIdsOf(projectId),
    metadataOf: projects.metadataOf,
    isSharedInRoom: (sessionId) => cloudRooms.isSharedInRoom(sessionId),
  });
  const connectors = openConnectors(platform, projects, audit, { [COMPUTER_CONNECTOR_SLUG]: tunnels.connector });
  const cloudRooms = openCloudRooms(platform, users, projects, agents, push, (sessionId) => {
    const computer = computers.byId(projects.findThread(sessionId)?.computerId ?? "");
    const { projectId, ownerId = null } = computer ?? {};
    if (!projectId) return;
    // Programs keep the environment with which they were started, and the room's other members could read it.
    const hasOwnSecrets = !isDeepEqual(
      secrets.environmentOf(projectId, ownerId),
      secrets.environmentOf(projectId, null),
    );
    if (hasOwnSecrets) void computer?.endPrograms();
  });
  const deployments = openDeployments(platform, computers, projects);
  const marketplace = openMarketplace(platform, projects);
  const installations = openInstallations(platform.records, audit);
  const webUserOf: WebUserOf = async (context) => users.byId((await webSessions.userIdOf(context)) ?? "");
  const services: Service[] = [
    openRoomRuns(openRoomRounds(platform.records, users, projects.roomSeats, agents)),
    openClientState(platform),
    openUsage(ledger),
    push,
    openSkills(skillLibraryOf),
    openFonts(platform),
    openInspiration(),
    openUploads(platform),
    openTranscription(),
    openModelRouter(),
    projects,
    // These services rely on the access check that `projects` mounts, so they must be mounted after it.
    cloudRooms,
    secrets,
    // Mount the image service before the channels, whose routes match the same paths.
    openImageService(platform, installations, users, webUserOf),
    openChannels(platform, projects, installations, webUserOf),
    openLiveVoice(platform, installations),
    connectors,
    tunnels,
    triggers,
    openShares(platform, webSessions, projects, computers, agents),
    deployments,
    marketplace,
    agents,
    workspaces,
    computers,
  ];
  return services;
}
