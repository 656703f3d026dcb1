/** A request by another program to start a thread with a bot in a local folder. */
export interface NewThreadRequest {
  readonly botId: string;
  readonly folder: string;
  readonly title?: string;
}

export type NewThreadLinkError = "not-a-link" | "invalid-link" | "invalid-bot" | "invalid-folder";

export const NEW_THREAD_FOLDER_MAX = 4096;

const MAX_LINK_LENGTH = 16_384;
const MAX_TITLE_LENGTH = 200;
const LINK = /^orvanebot:\/\/new-thread\/?(?:\?(?<query>[^#]*))?(?:#.*)?$/is;
const LINK_START = /^orvanebot:\/\/new-thread(?:[/?#]|$)/i;
const UUID = /^[0-9a-f]{8}-(?:[0-9a-f]{4}-){3}[0-9a-f]{12}$/i;
/** Matches an absolute path, such as `/…` or `C:\…`. */
const ABSOLUTE = /^(?:\/|[a-z]:[\\/])/i;

/**
 * Matches `\\server\share` and equivalent paths. Merely accessing such a path makes Windows send the user's name and
 * password hash to the server, so links from outside must not contain one.
 */
export function isNetworkPath(path: string): boolean {
  return /^[\\/]{2}/.test(path);
}

export function isUuid(value: unknown): value is string {
  return typeof value === "string" && UUID.test(value);
}

/** Parses `orvanebot://new-thread?bot=…&folder=…&title=…`. The caller must check that the folder exists. */
export function parseNewThreadLink(link: unknown): NewThreadRequest | { readonly error: NewThreadLinkError } {
  if (typeof link !== "string" || link.length > MAX_LINK_LENGTH) return { error: "not-a-link" };
  const match = LINK.exec(link);
  if (!match) return { error: LINK_START.test(link) ? "invalid-link" : "not-a-link" };
  const values = readQuery(match.groups?.query ?? "");
  if (!values) return { error: "invalid-link" };
  const botId = values.get("bot");
  if (!isUuid(botId)) return { error: "invalid-bot" };
  const folder = values.get("folder")?.trim() ?? "";
  if (
    !ABSOLUTE.test(folder) ||
    isNetworkPath(folder) ||
    folder.length > NEW_THREAD_FOLDER_MAX ||
    folder.includes("\0")
  ) {
    return { error: "invalid-folder" };
  }
  const title = cleanTitle(values.get("title") ?? "");
  return { botId, folder, ...(title && { title }) };
}

/** Returns the canonical link for a request that has been validated. */
export function newThreadLinkUrl({ botId, folder, title }: NewThreadRequest): string {
  const values = Object.entries({ bot: botId, folder, ...(title && { title }) });
  return `orvanebot://new-thread?${values.map(([key, value]) => `${key}=${encodeURIComponent(value)}`).join("&")}`;
}

/**
 * Parses a link's query. Returns undefined if a known key is repeated or badly encoded. A "+" is not decoded as a
 * space.
 */
function readQuery(query: string): Map<string, string> | undefined {
  const values = new Map<string, string>();
  for (const piece of query.split("&")) {
    const [, key = "", value = ""] = /^([^=]*)=?(.*)$/s.exec(piece) ?? [];
    if (key !== "bot" && key !== "folder" && key !== "title") continue;
    if (values.has(key)) return undefined;
    try {
      values.set(key, decodeURIComponent(value));
    } catch {
      return undefined;
    }
  }
  return values;
}

function cleanTitle(title: string): string {
  const printed = [...title].map((character) => (character < " " || character === "\x7f" ? " " : character)).join("");
  const cut = printed.replace(/\s+/g, " ").trim().slice(0, MAX_TITLE_LENGTH);
  return /[\ud800-\udbff]$/.test(cut) ? cut.slice(0, -1) : cut;
}
