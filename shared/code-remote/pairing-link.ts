import { IDE_REMOTE_VERSION } from "./sealed-file";

/**
 * The data that a phone needs to connect to Orvane Code on a computer. Anyone who has the link can control the shared
 * chats.
 */
export interface IdePairing {
  readonly v: typeof IDE_REMOTE_VERSION;
  /** The id of the computer's connection to the platform's tunnel. */
  readonly tunnelId: string;
  /** The pre-shared key: 32 bytes as base64url. */
  readonly psk: string;
  /** The absolute path of the remote folder on the computer. */
  readonly root: string;
  readonly name: string;
  /** The origin of the platform that the computer is signed in to. */
  readonly api: string;
}

export const IDE_PAIR_LINK_PREFIX = "orvanebot://ide-pair";

const DEFAULT_NAME = "Orvane Code";
const MAX_NAME = 200;
const MAX_ROOT = 1024;

/** Parses a pairing link. Returns undefined if it is not valid. */
export function parseIdePairingLink(text: string): IdePairing | undefined {
  const link = text.trim();
  if (!link.toLowerCase().startsWith(`${IDE_PAIR_LINK_PREFIX}?`)) return undefined;
  const query = parseQueryMap(link.slice(IDE_PAIR_LINK_PREFIX.length + 1));
  const queryValue = (name: string) => query.get(name) ?? "";
  const pairing: IdePairing = {
    v: IDE_REMOTE_VERSION,
    tunnelId: queryValue("tunnel"),
    psk: queryValue("psk"),
    root: queryValue("root"),
    name: queryValue("name").slice(0, MAX_NAME) || DEFAULT_NAME,
    api: queryValue("api"),
  };
  const isValid =
    Number(queryValue("v")) === IDE_REMOTE_VERSION &&
    /^[\w-]{1,128}$/.test(pairing.tunnelId) &&
    /^[\w-]{43}$/.test(pairing.psk) &&
    isAbsolutePath(pairing.root) &&
    pairing.root.length <= MAX_ROOT &&
    /^https?:\/\/[^\s/?#]+$/i.test(pairing.api);
  return isValid ? pairing : undefined;
}

export function formatIdePairingLink({ v, tunnelId, psk, root, name, api }: IdePairing): string {
  return `${IDE_PAIR_LINK_PREFIX}?${new URLSearchParams({ v: String(v), tunnel: tunnelId, psk, root, name, api })}`;
}

/**
 * Parses a query string and keeps the first value of each name. Parts without a name, and those that cannot be decoded,
 * are skipped.
 */
function parseQueryMap(query: string): ReadonlyMap<string, string> {
  const values = new Map<string, string>();
  for (const part of query.split("&")) {
    const equals = part.indexOf("=");
    if (equals < 1) continue;
    try {
      const name = decodeURIComponent(part.slice(0, equals));
      const value = decodeURIComponent(part.slice(equals + 1).replaceAll("+", " "));
      if (!values.has(name)) values.set(name, value);
    } catch {
      // Skip a part with an invalid percent escape.
    }
  }
  return values;
}

/** Whether a path is absolute on at least one operating system. */
function isAbsolutePath(path: string): boolean {
  return /^(?:\/|[a-z]:[\\/])/i.test(path);
}

/** Whether two URLs have the same origin; false if either text is not a URL. */
export function sameOrigin(one: string, other: string): boolean {
  return URL.canParse(one) && URL.canParse(other) && new URL(one).origin === new URL(other).origin;
}
