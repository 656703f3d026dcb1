const MAX_HOST_LENGTH = 253;

const LABEL = /^[a-z0-9](?:[a-z0-9-]{0,61}[a-z0-9])?$/;

/** Names that no public DNS server resolves. */
const PRIVATE_SUFFIXES = ["localhost", "local", "internal", "invalid", "test"];

/**
 * Returns the host name of a typed address in ASCII form, as a DNS record needs it. Undefined if the text is not the
 * address of a public host.
 */
export function normalizeCustomDomain(text: string): string | undefined {
  const typed = text.trim();
  if (typed === "" || /[\s\\?#@%]/.test(typed)) return undefined;
  const address = typed.includes("://") ? typed : `https://${typed}`;
  if (!URL.canParse(address)) return undefined;
  const { protocol, hostname, port, pathname } = new URL(address);
  if (protocol !== "https:" || port !== "" || pathname !== "/") return undefined;
  const host = hostname.replace(/\.$/, "");
  const labels = host.split(".");
  const isPublicName =
    labels.length > 1 &&
    host.length <= MAX_HOST_LENGTH &&
    !/^[\d.]+$/.test(host) &&
    labels.every((label) => LABEL.test(label)) &&
    !PRIVATE_SUFFIXES.includes(labels.at(-1) ?? "");
  return isPublicName ? host : undefined;
}
