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
  const address = `/api/${path.map(encodeURIComponent).join("/")}`;
  return fetchLocalApi<Result>(query ? `${address}?${new URLSearchParams(query)}` : address, { method, json });
}

/** Most bot and group routes return the updated record. */
export interface BotResponse {
  readonly bot?: Bot;
}

export interface GroupResponse {
  readonly group?: Group;
}
