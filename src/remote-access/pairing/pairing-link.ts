import { PAIRING_TOKEN_PREFIX } from "@shared/bridge/remote-access";
import { base64UrlDecode, base64UrlEncode, utf8Bytes } from "@shared/code-remote/bytes";
import { bracketIpv6, MAX_PAIRING_ENDPOINTS, type PairingEndpoint, validPairingEndpoints } from "./endpoints";

interface PairingLinkParts {
  readonly address: string;
  readonly port: number;
  readonly code: string;
  readonly token: string;
  /** This computer's Bonjour name. */
  readonly name?: string;
  readonly hosts?: readonly string[];
  readonly endpoints?: readonly unknown[];
  readonly secretPublicKey?: string;
}

/** The link in the QR code, which another device opens to pair. Null if a required part is malformed. */
export function buildPairingLink(parts: PairingLinkParts): string | null {
  const { port, code, token } = parts;
  const address = parts.address.trim();
  const hasPort = Number.isInteger(port) && port >= 1 && port <= 65_535;
  if (!address || !hasPort || !isPairingCode(code) || !isPairingToken(token)) return null;

  const link = new URL("orvanebot://pair");
  const addParameter = (name: string, value: string | null | undefined) => value && link.searchParams.set(name, value);
  addParameter("address", `${bracketIpv6(address)}:${port}`);
  addParameter("token", token);
  addParameter("code", code);
  addParameter("name", parts.name?.trim());
  addParameter("hosts", linkHosts(parts.hosts ?? []).join(","));
  const endpoints = validPairingEndpoints(parts.endpoints);
  if (endpoints.length > 0) addParameter("endpoints", encodePairingEndpoints(endpoints));
  addParameter("secretKey", validPairingKey(parts.secretPublicKey ?? ""));
  return link.href;
}

export function isPairingCode(code: string): boolean {
  return /^\d{6}$/.test(code);
}

export function isPairingToken(token: string): boolean {
  return token.startsWith(PAIRING_TOKEN_PREFIX) && /^[\w-]{43}$/.test(token.slice(PAIRING_TOKEN_PREFIX.length));
}

/** Returns the key if it is an uncompressed point of an elliptic curve in canonical base64url. */
export function validPairingKey(key: string): string | null {
  if (!/^[\w-]{87}$/.test(key)) return null;
  const bytes = base64UrlDecode(key);
  return bytes.length === 65 && bytes[0] === 0x04 && base64UrlEncode(bytes) === key ? key : null;
}

function encodePairingEndpoints(endpoints: readonly PairingEndpoint[]): string {
  return base64UrlEncode(utf8Bytes(JSON.stringify(endpoints, ["url", "kind", "priority"])));
}

function linkHosts(hosts: readonly string[]): readonly string[] {
  const usable = hosts.map((host) => host.trim()).filter((host) => /^[^\s/?#,[\]]+$/.test(host));
  return usable.slice(0, MAX_PAIRING_ENDPOINTS);
}
