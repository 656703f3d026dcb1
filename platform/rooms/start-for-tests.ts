import { setTimeout as wait } from "node:timers/promises";
import type { RuntimeMessage } from "@shared/runtime/messages";
import type { PromptRequest } from "@shared/runtime/protocol";
import { Hono } from "hono";
import { HTTPException } from "hono/http-exception";
import type { SignedIn } from "../accounts/signed-in";
import type { User, Users } from "../accounts/users";
import type { Agents } from "../agent/agents";
import { openAuditTrail } from "../audit/audit-trail";
import type { Platform } from "../platform";
import { openProjectRecords } from "../projects/project-records";
import { requireProject } from "../projects/project-routes";
import type { Projects } from "../projects/service";
import { type OpenCollection, openCollection } from "../records/collection";
import { openCloudRooms } from "./service";

export interface TestRooms {
  readonly projectId: string;
  /** The prompts that the bots received, as "session: text". */
  readonly prompts: string[];
  /** Replies by session id. A promise keeps the turn running; an error fails it. */
  readonly replies: Record<string, string | Error | Promise<string>>;
  /** The titles of the push notifications. */
  readonly notifications: string[];
  readonly deletedSessions: Set<string>;
  /** The session whose agent is waiting for the user's decision. */
  askingSessionId: string | undefined;
  faults: object;
  /** Requests a path below the project's rooms, or any path that starts with "/". */
  send(by: string, method: string, path: string, body?: object): Promise<{ status: number; body: ResponseBody }>;
  isSharedInRoom(sessionId: string): boolean;
  /** The sessions that the service has reported as shared, in this order. */
  readonly reportedAsShared: string[];
  erase(userId: string): Promise<void>;
  close(): void;
}

// biome-ignore lint/suspicious/noExplicitAny: each test knows the response that it reads
type ResponseBody = any;

/**
 * The rooms service over scripted bots. The project belongs to "ann"; "bob" and "cat" are in her account, "eve" is not.
 * A session's id starts with its owner's name, as in "ann/Juno", and ends with that of its bot.
 */
export function startRoomsForTests(folder: string, longestTurnMs?: number): TestRooms {
  const records: OpenCollection = (name, schema) => openCollection(folder, name, schema);
  const people = ["ann", "bob", "cat", "eve"].map((name): User => {
    const memberships = [{ accountId: "a", ownerId: "ann", name: "Ann", role: "member" as const, joinedAt: "" }];
    return {
      userId: name,
      email: `${name}@orvane.local`,
      password: null,
      account: { account_id: `${name}'s`, name, role: "owner" },
      ...((name === "bob" || name === "cat") && { memberships }),
      createdAt: "",
    };
  });
  const users = { all: () => people, byId: (id: string) => people.find(({ userId }) => userId === id) } as Users;
  const projects = openProjectRecords(records, openAuditTrail(records));
  const home = projects.all()[0] ?? projects.add("ann", { name: "Home" });
  projects.change(home.projectId, () => ({ features: { agent_rooms: true } }));
  const { deletedSessions, prompts, replies }: Pick<TestRooms, "deletedSessions" | "prompts" | "replies"> = {
    deletedSessions: new Set(),
    prompts: [],
    replies: {},
  };
  const botOf = (sessionId: string) => sessionId.split("/")[1] ?? "";
  const threads: Projects = {
    findThread: (sessionId: string) =>
      deletedSessions.has(sessionId) || !sessionId.includes("/")
        ? undefined
        : { projectId: botOf(sessionId), ownerId: sessionId.split("/")[0] },
    findOwnThread: (projectId: string, { userId }: User, idPrefix: string) =>
      idPrefix === `thread-of-${userId}` ? `${idPrefix}/${projectId}` : undefined,
    findForUser: (projectId: string) =>
      projects.find(projectId) ?? { ...home, projectId, name: projectId, features: { agent_rooms: true } },
    nameOf: (projectId: string) => projects.find(projectId)?.name ?? projectId,
    ownerIdOf: (projectId: string) => projects.find(projectId)?.ownerId,
    roomSeats: {
      start: async (sessionId: string) => sessionId,
      conversationOf: (sessionId: string) => sessionId,
      statusOf: () => "running",
    },
  } as unknown as Projects;
  const agents = {
    prompt: (sessionId: string, text: string) => void prompts.push(`${sessionId}: ${text}`),
    async promptAndWait(sessionId: string, { parts: [part] }: PromptRequest): Promise<readonly RuntimeMessage[]> {
      prompts.push(`${sessionId}: ${part?.type === "text" ? part.text : ""}`);
      const reply = await replies[sessionId];
      const isAborted = reply instanceof Error && reply.name === "MessageAbortedError";
      if (isAborted) return [{ info: { ...assistantInfo(), error: { name: reply.name } }, parts: [] }];
      if (reply instanceof Error) throw reply;
      const ids = { id: "p", messageID: "m", sessionID: "s" };
      const info = assistantInfo();
      return [{ info, parts: [{ ...ids, type: "text", text: reply ?? "" }] }];
    },
    isAsking: (sessionId: string) => sessionId === rooms.askingSessionId,
    abortMessage: () => wait(50, true), // simulates a command that takes a while to end
    history: (sessionId: string) => [
      { info: {}, parts: [] },
      ...prompts.flatMap((prompt) => {
        const [id, text] = [prompt.slice(0, sessionId.length), prompt.slice(sessionId.length + 2)];
        return id === sessionId ? { info: { role: "user" }, parts: [{ type: "text", text }] } : [];
      }),
    ],
  } as unknown as Agents;

  const rooms: TestRooms = {
    projectId: home.projectId,
    prompts,
    replies,
    notifications: [],
    deletedSessions,
    askingSessionId: undefined,
    faults: {},
    async send(by, method, path, body) {
      const address = path.startsWith("/") ? path : `/projects/${home.projectId}/rooms${path && `/${path}`}`;
      const response = await app.request(address, {
        method,
        headers: { "x-user": by, "content-type": "application/json" },
        ...(method !== "GET" && method !== "DELETE" && { body: JSON.stringify(body ?? {}) }),
      });
      return { status: response.status, body: await response.json() };
    },
    async erase(userId) {
      await service.eraseUser?.(userId);
    },
    isSharedInRoom: (sessionId) => service.isSharedInRoom(sessionId),
    reportedAsShared: [],
    close: () => void service.stop?.(),
  };
  const platform = {
    folder,
    records,
    faults: {
      get inForce() {
        return rooms.faults;
      },
    },
  } as Platform;
  const push = { notify: (_: readonly string[], title: string) => void rooms.notifications.push(title) };
  const onThreadShared = (sessionId: string) => void rooms.reportedAsShared.push(sessionId);
  const service = openCloudRooms(platform, users, threads, agents, push, onThreadShared, longestTurnMs);
  const app = new Hono<SignedIn>();
  app.onError((error, context) =>
    context.json({ message: error.message }, error instanceof HTTPException ? error.status : 500),
  );
  app.use(async (context, next) => {
    const user = users.byId(context.req.header("x-user") ?? "");
    if (user) context.set("user", user);
    return next();
  });
  app.use("/projects/:projectId/*", requireProject(projects));
  if (service.api) app.route("/", service.api);
  return rooms;
}

function assistantInfo() {
  return { id: crypto.randomUUID(), sessionID: "s", role: "assistant", time: { created: 1 } } as const;
}
