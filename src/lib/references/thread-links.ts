/** The ids in a thread link. */
export interface ThreadAddress {
  readonly threadId: string;
  /** The bot or room that owns the thread. */
  readonly botId?: string;
}

const LINK_PREFIX = "orvanebot://thread/";
const MAX_ID_LENGTH = 256;

export function threadLinkUrl(thread: { readonly threadId: string; readonly botId: string }): string {
  return `${LINK_PREFIX}${encodeURIComponent(thread.threadId)}?bot=${encodeURIComponent(thread.botId)}`;
}

export function isThreadLink(text: string): boolean {
  return text.trim().toLowerCase().startsWith(LINK_PREFIX);
}

/** Parses a thread link strictly. Returns null for any form that this app would not generate. */
export function parseThreadLink(text: string): ThreadAddress | null {
  const address = text.trim();
  if (!isThreadLink(address) || !URL.canParse(address)) return null;
  const { pathname, searchParams } = new URL(address);
  const threadId = cleanLinkPart(canonicalPart(pathname.slice(1)) ?? "");
  const parameters = [...searchParams];
  if (threadId === null || parameters.length > 1 || address.includes("#")) return null;
  if (parameters.length === 0) return { threadId };
  const [name, value] = parameters[0] ?? [];
  const botId = name === "bot" ? cleanLinkPart(value ?? "") : null;
  return botId === null ? null : { threadId, botId };
}

export function isUuidText(text: string): boolean {
  return /^[0-9a-f]{8}(?:-[0-9a-f]{4}){3}-[0-9a-f]{12}$/i.test(text.trim());
}

/** Returns the id if it is valid in a link, otherwise null. */
function cleanLinkPart(text: string): string | null {
  // biome-ignore lint/suspicious/noControlCharactersInRegex: the pattern exists to reject them
  return text === "" || text.length > MAX_ID_LENGTH || /[\u0000-\u001f]/.test(text) ? null : text;
}

/** Decodes a path segment, but only if it is encoded exactly as `threadLinkUrl` would encode it. */
function canonicalPart(path: string): string | null {
  try {
    const part = decodeURIComponent(path);
    return part.includes("/") || encodeURIComponent(part) !== path ? null : part;
  } catch {
    return null;
  }
}
