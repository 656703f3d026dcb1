import { fetchLocalApi, type LocalRequest } from "@/lib/local-api/local-api";
import type { Bot } from "@/lib/records/bot";
import type { Group } from "@/lib/records/group";
import type { RequestOrder } from "./request-order";

/** Messages per page when loading a thread. */
export const MESSAGE_PAGE_SIZE = "200";

/** The query for routes that return a thread with its messages. */
export const PAGE_QUERY = { query: { messages: MESSAGE_PAGE_SIZE } };

type Method = "GET" | "POST" | "PATCH" | "DELETE";

interface RequestOptions extends Pick<LocalRequest, "attemptId"> {
  readonly query?: Readonly<Record<string, string>>;
}

/** Calls an `/api/` route. `path` is a list of unencoded segments, such as ["bots", id, "read"]. */
export function request<Result = unknown>(
  method: Method,
  path: readonly string[],
  json?: object,
  { query, ...options }: RequestOptions = {},
): Promise<Result> {
  const address = `/api/${path.map(encodeURIComponent).join("/")}`;
  return fetchLocalApi<Result>(query ? `${address}?${new URLSearchParams(query)}` : address, {
    method,
    json,
    ...options,
  });
}

/** Like a POST `request`, for a route that creates something: a retry after a failure creates no second record. */
export function createRecord<Result>(
  { runOnce: once }: RequestOrder,
  path: readonly string[],
  json?: object,
): Promise<Result> {
  return once([path, json], (attemptId) => request<Result>("POST", path, json, { attemptId }));
}

/** Most bot and group routes return the updated record. */
export interface BotResponse {
  readonly bot?: Bot;
}

export interface GroupResponse {
  readonly group?: Group;
}
