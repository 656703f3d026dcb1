import { fetchLocalApi } from "@/lib/local-api/local-api";
import type { Bot } from "@/lib/records/bot";
import type { Group } from "@/lib/records/group";

/** How many messages of a thread are asked for at once. */
export const MESSAGE_PAGE_SIZE = "200";

/** For the routes that answer a thread with its messages. */
export const PAGE_QUERY = { messages: MESSAGE_PAGE_SIZE };

type Method = "GET" | "POST" | "PATCH" | "DELETE";

/** Asks a route of the app's own API. The path comes in its parts, such as ["bots", id, "read"]. */
export function request<Answer = unknown>(
  method: Method,
  path: readonly string[],
  json?: object,
  query?: Readonly<Record<string, string>>,
): Promise<Answer> {
  const address = `/api/${path.map(encodeURIComponent).join("/")}`;
  return fetchLocalApi<Answer>(query ? `${address}?${new URLSearchParams(query)}` : address, { method, json });
}

/** What most routes of bots and groups answer: the record after the change. */
export interface BotAnswer {
  readonly bot?: Bot;
}

export interface GroupAnswer {
  readonly group?: Group;
}
