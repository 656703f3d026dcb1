import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { listenOnLoopback } from "@shared/start/listen";
import { Hono } from "hono";
import type { User } from "../accounts/users";
import { Faults } from "../faults/faults";
import type { Platform } from "../platform";
import { openCollection } from "../records/collection";
import { serveHosts } from "../server/hosts";
import type { Computers, RuntimeRoutes } from "./computer";
import { openComputers } from "./computers";
import { findMachine } from "./machine/find-machine";

export interface TestedComputers {
  readonly computers: Computers;
  readonly faults: Faults;
  readonly port: number;
  /** Sends a request below `/v1/p/` as the named user; the name doubles as the bearer token. */
  fetchAs(user: string, path: string, request?: RequestInit): Promise<Response>;
  /** Ends the sign-in of a user's existing connections. */
  signOut(user: string): void;
  stop(): Promise<void>;
}

/** Whether this system gives each computer a sandbox, with a file tree and ports of its own. */
export async function canSandbox(): Promise<boolean> {
  const folder = mkdtempSync(join(tmpdir(), "orvane-sandbox-"));
  const { notice } = await findMachine(folder, 0);
  rmSync(folder, { recursive: true });
  return notice === undefined;
}

/** Starts the real service on its own port and temp folder. Any bearer token signs in a user of that name. */
export async function startComputers(agentRoutes: RuntimeRoutes = () => new Response()): Promise<TestedComputers> {
  const folder = mkdtempSync(join(tmpdir(), "orvane-computers-"));
  const faults = new Faults();
  const signedOut = new Set<string>();
  const platform: Platform = {
    folder,
    address: "http://127.0.0.1:4870",
    pageAddress: "",
    faults,
    authenticate: (bearer) =>
      bearer ? { user: userNamed(bearer), isSignedIn: () => !signedOut.has(bearer) } : undefined,
    records: (name, schema) => openCollection(join(folder, "records"), name, schema),
  };
  const computers = openComputers(platform, () => agentRoutes);
  const app = new Hono().route("/v1", computers.openApi ?? new Hono());
  const hosts = { page: () => new Response(), platform: app.fetch, services: [computers] };
  const server = await listenOnLoopback(0, (listener) => serveHosts(listener, () => hosts));
  return {
    computers,
    faults,
    port: server.port,
    fetchAs(user, path, request = {}) {
      const headers = { ...request.headers, ...(user && { authorization: `Bearer ${user}` }) };
      return fetch(`http://127.0.0.1:${server.port}/v1/p/${path}`, { ...request, headers });
    },
    signOut: (user) => void signedOut.add(user),
    async stop() {
      await computers.stop?.();
      server.close();
      rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
    },
  };
}

function userNamed(name: string): User {
  const account = { account_id: name, name, role: "owner" };
  return { userId: name, email: `${name}@example.com`, password: null, account, createdAt: "" };
}
