import { fetchLocalApi } from "@/lib/local-api/local-api";
import type { Bot } from "@/lib/records/bot";
import type { Group } from "@/lib/records/group";

/** Messages per page when loading a thread. */
export const MESSAGE_PAGE_SIZE = "200";

/** The query for routes that return a thread with its messages. */
export const PAGE_QUERY = { messages: MESSAGE_PAGE_SIZE };

type Method = "GET" | "POST" | "PATCH" | "DELETE";

/** Calls an `/api/` route. `path` is a list of unencoded segments, such as ["bots", id, "read"]. */
export function request<Result = unknown>(
  method: Method,
  path: readonly string[],
  json?: object,
  query?: Readonly<Record<string, string>>,
): Promise<Result> {
  const address = addressOf(path);
  return fetchLocalApi<Result>(query ? `${address}?${new URLSearchParams(query)}` : address, { method, json });
}

/** The attempt ids of the creations that have not succeeded yet, by address and body. */
const unfinished = new Map<string, string>();

/**
 * Creates something and finishes it. Until both have succeeded, an equal call is the same attempt, so that it is never
 * created twice.
 */
export async function create<Created, Finished = Created>(
  path: readonly string[],
  json: object | undefined,
  finish: (created: Created) => Promise<Finished>,
): Promise<Finished>;
export async function create<Created>(path: readonly string[], json?: object): Promise<Created>;
export async function create(path: readonly string[], json?: object, finish = async (created: unknown) => created) {
  const address = addressOf(path);
  const key = address + JSON.stringify(json);
  const attemptId = unfinished.get(key) ?? crypto.randomUUID();
  unfinished.set(key, attemptId);
  const finished = await finish(await fetchLocalApi(address, { method: "POST", json, attemptId }));
  unfinished.delete(key);
  return finished;
}

function addressOf(path: readonly string[]): string {
  return `/api/${path.map(encodeURIComponent).join("/")}`;
}

/** Most bot and group routes return the updated record. */
export interface BotResponse {
  readonly bot?: Bot;
}

export interface GroupResponse {
  readonly group?: Group;
}
