import { isRecord } from "@shared/values/is-record";
import { z } from "zod";
import { fetchLocalApi } from "@/lib/local-api/local-api";

const text = z.string().catch("");
const amount = z.number().optional().catch(undefined);

const workspaceSchema = z.object({
  /** The workspace's name, and the first label of its address. */
  slug: z.string(),
  host: text,
  status: text,
  /** The state of the workspace's service: "active" if it is running. */
  live: text,
  /** This month's usage. `billableUsd` is the amount that the client pays. */
  usage: z.object({ costUsd: amount, billableUsd: amount, turns: amount }).catch({}),
});

const fleetSchema = z.object({ domain: text, workspaces: z.array(z.unknown()).catch([]) });

export type FleetWorkspace = z.infer<typeof workspaceSchema>;

/** The workspaces on this server. Each has an address of its own below the fleet's domain. */
export interface FleetStatus {
  readonly domain: string;
  readonly workspaces: readonly FleetWorkspace[];
}

/** The log of a server operation, line by line. */
export type FleetLog = readonly string[];

export interface NewWorkspace {
  readonly slug: string;
  readonly admins: readonly string[];
  /** Email addresses of members, and whole domains with a leading "@". */
  readonly members: readonly string[];
  /** The monthly spend limit in dollars. */
  readonly cap?: number;
  readonly anthropicKey?: string;
}

export function isManageable({ status }: FleetWorkspace): boolean {
  return status === "running" || status === "suspended";
}

export async function fetchFleet(): Promise<FleetStatus> {
  const response = await fetchLocalApi("/api/fleet");
  const { domain, workspaces } = fleetSchema.parse(isRecord(response) ? response : {});
  return { domain, workspaces: workspaces.flatMap((workspace) => workspaceSchema.safeParse(workspace).data ?? []) };
}

export function createWorkspace(workspace: NewWorkspace, attemptId: string): Promise<FleetLog> {
  return changeFleet("POST", "workspaces", workspace, attemptId);
}

export function suspendOrResumeWorkspace(slug: string, action: "suspend" | "resume"): Promise<FleetLog> {
  return changeFleet("POST", `workspaces/${encodeURIComponent(slug)}/${action}`);
}

export function deleteWorkspace(slug: string, keepData: boolean): Promise<FleetLog> {
  return changeFleet("DELETE", `workspaces/${encodeURIComponent(slug)}`, { keepData });
}

export interface UserChange {
  readonly action: "add" | "remove";
  /** An email address, or a domain with a leading "@". */
  readonly email: string;
  readonly chatOnly: boolean;
}

export function changeUser(slug: string, change: UserChange): Promise<FleetLog> {
  return changeFleet("POST", `workspaces/${encodeURIComponent(slug)}/users`, change);
}

/** Restarts every running workspace, so that it runs the server's current release. */
export function upgradeFleet(): Promise<FleetLog> {
  return changeFleet("POST", "upgrade");
}

async function changeFleet(method: string, path: string, json?: object, attemptId?: string): Promise<FleetLog> {
  const response = await fetchLocalApi(`/api/fleet/${path}`, { method, json, attemptId });
  const log = isRecord(response) && Array.isArray(response.log) ? response.log : [];
  return log.filter((line) => typeof line === "string");
}
