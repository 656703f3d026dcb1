/** What a thread link carries. */
export interface ThreadAddress {
  readonly threadId: string;
  /** The bot or room that owns the thread. */
  readonly botId?: string;
}

const LINK_PREFIX = "orvanebot://thread/";
const LONGEST_ID = 256;

export function threadLinkUrl(thread: { readonly threadId: string; readonly botId: string }): string {
  return `${LINK_PREFIX}${encodeURIComponent(thread.threadId)}?bot=${encodeURIComponent(thread.botId)}`;
}

export function isThreadLink(text: string): boolean {
  return text.trim().toLowerCase().startsWith(LINK_PREFIX);
}

/** Reads a thread link strictly: whatever this app would not write itself gives null. */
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

/** An id as it may stand in a link, or null. */
export function cleanLinkPart(text: string): string | null {
  // biome-ignore lint/suspicious/noControlCharactersInRegex: they are what is refused
  return text === "" || text.length > LONGEST_ID || /[\u0000-\u001f]/.test(text) ? null : text;
}

/** Decodes a part that is written the one way that `threadLinkUrl` writes it. */
function canonicalPart(path: string): string | null {
  try {
    const part = decodeURIComponent(path);
    return part.includes("/") || encodeURIComponent(part) !== path ? null : part;
  } catch {
    return null;
  }
}
