import type { CompanionState } from "@shared/bridge/remote-access";
import { z } from "zod";

/** The end of every host name in a Tailscale network with MagicDNS. */
export const TAILNET_SUFFIX = ".ts.net";

const BONJOUR_SUFFIX = ".local";

/** Maximum number of endpoints in a pairing, and of host names in its link. */
export const MAX_PAIRING_ENDPOINTS = 8;

const PAIRING_ENDPOINT_KINDS = ["hosted", "tailnet", "lan", "bonjour"] as const;

const pairingEndpointSchema = z.object({
  url: z.string(),
  kind: z.enum(PAIRING_ENDPOINT_KINDS),
  priority: z.int().min(0).max(1_000_000),
});

/** An address at which another device can reach this computer. The lowest priority comes first. */
export type PairingEndpoint = Readonly<z.infer<typeof pairingEndpointSchema>>;

/** "automatic" uses the secure address of the user's account. "local" needs both devices in the same Wi-Fi network. */
export type PairingRouteMode = "automatic" | "tailscale" | "local";

/** Where a device connects: the preferred address, then everything else to try. */
export interface PairingTarget {
  /** Brackets surround an IPv6 address. */
  readonly address: string;
  readonly port: number;
  readonly hosts: readonly string[];
  readonly endpoints: readonly PairingEndpoint[];
}

export interface PairingRoute {
  readonly route: PairingTarget;
  /** The encrypted endpoint, without which the pairing must end. Undefined for the local route. */
  readonly protectedEndpoint: PairingEndpoint | undefined;
}

/** Keeps the well-formed endpoints with different origins, and reduces their URLs to the origin. */
export function validPairingEndpoints(entries: readonly unknown[] | undefined): readonly PairingEndpoint[] {
  const valid = new Map<string, PairingEndpoint>();
  for (const entry of entries ?? []) {
    const { data: endpoint } = pairingEndpointSchema.safeParse(entry);
    if (!endpoint || !URL.canParse(endpoint.url)) continue;
    const url = new URL(endpoint.url);
    if (isBareOrigin(url) && matchesKind(url, endpoint.kind) && !valid.has(url.origin)) {
      valid.set(url.origin, { ...endpoint, url: url.origin });
    }
  }
  return [...valid.values()].sort((one, other) => one.priority - other.priority).slice(0, MAX_PAIRING_ENDPOINTS);
}

/** Chooses the address for a route. Null if this computer cannot be reached by that route. */
export function pairingTarget(state: CompanionState, mode: PairingRouteMode): PairingTarget | null {
  const valid = validPairingEndpoints(state.endpoints);
  if (mode === "automatic") {
    const hosted = valid.filter(({ kind }) => kind === "hosted");
    return hosted[0] ? targetOf(hosted[0], hosted, hosted.map(hostOf)) : null;
  }
  if (mode === "tailscale") {
    const chosen =
      valid.find(({ kind }) => kind === "tailnet") ?? directEndpoint(state.tailnetName, state.port, "tailnet");
    if (!chosen) return null;
    const others = valid.filter(({ kind }) => kind === "hosted" || kind === "tailnet");
    return targetOf(chosen, withPreferredFirst(chosen, others), state.hosts.filter(isTailnetHost));
  }
  const chosen = localEndpoint(state, valid);
  if (!chosen) return null;
  const hosted = valid.filter(({ kind }) => kind === "hosted");
  const nearby = valid.filter(({ kind }) => kind === "lan" || kind === "bonjour");
  const hosts = state.hosts.filter((host) => !isTailnetHost(host));
  return targetOf(chosen, withPreferredFirst(chosen, [...hosted, ...nearby]), hosts);
}

/** The route of an opened pairing. Null if the state lacks the protected endpoint that the mode requires. */
export function pairingRouteFor(state: CompanionState, mode: PairingRouteMode): PairingRoute | null {
  const target = pairingTarget(state, mode);
  if (!target) return null;
  const endpoints = validPairingEndpoints(target.endpoints);
  const route = { ...target, endpoints };
  if (mode === "local") return { route, protectedEndpoint: undefined };
  const protectedEndpoint =
    mode === "tailscale"
      ? endpoints.find(({ kind }) => kind === "tailnet")
      : endpoints.slice(0, 1).find(({ kind }) => kind === "hosted");
  return protectedEndpoint ? { route, protectedEndpoint } : null;
}

export function protectedEndpointStillListed(
  { endpoints }: Pick<CompanionState, "endpoints">,
  { protectedEndpoint }: Pick<PairingRoute, "protectedEndpoint">,
): boolean {
  if (!protectedEndpoint) return true;
  const { kind, url } = protectedEndpoint;
  return validPairingEndpoints(endpoints).some((endpoint) => endpoint.kind === kind && endpoint.url === url);
}

function uniqueTrimmed(texts: readonly string[]): readonly string[] {
  return [...new Set(texts.map((text) => text.trim()).filter(Boolean))];
}

/** Adds the brackets that an IPv6 address needs before a port. */
export function bracketIpv6(host: string): string {
  return host.includes(":") && !host.startsWith("[") ? `[${host}]` : host;
}

function directPairingUrl(host: string, port: number): string {
  return `http://${bracketIpv6(host)}:${port}`;
}

function isBareOrigin(url: URL): boolean {
  const extras = url.username + url.password + url.search + url.hash;
  return url.pathname === "/" && extras === "" && url.port !== "0";
}

function matchesKind(url: URL, kind: PairingEndpoint["kind"]): boolean {
  if (kind === "hosted") return url.protocol === "https:";
  return url.protocol === "http:" && (kind !== "tailnet" || isTailnetHost(url.hostname));
}

function isTailnetHost(host: string): boolean {
  return host.trim().toLowerCase().replace(/\.$/, "").endsWith(TAILNET_SUFFIX);
}

function isBonjourHost(host: string): boolean {
  return host.trim().toLowerCase().endsWith(BONJOUR_SUFFIX);
}

function hostOf({ url }: PairingEndpoint): string {
  return new URL(url).hostname;
}

function portOf({ url, kind }: PairingEndpoint): number {
  return Number(new URL(url).port) || (kind === "hosted" ? 443 : 80);
}

function targetOf(
  chosen: PairingEndpoint,
  endpoints: readonly PairingEndpoint[],
  hosts: readonly string[],
): PairingTarget {
  const address = hostOf(chosen);
  return { address, port: portOf(chosen), hosts: uniqueTrimmed([address, ...hosts]), endpoints };
}

/** Puts the chosen endpoint first and renumbers all. */
function withPreferredFirst(chosen: PairingEndpoint, others: readonly PairingEndpoint[]): readonly PairingEndpoint[] {
  const rest = others.filter((endpoint) => endpoint !== chosen);
  return [chosen, ...rest].map((endpoint, index) => ({ ...endpoint, priority: index * 100 }));
}

function directEndpoint(host: string, port: number, kind: PairingEndpoint["kind"]): PairingEndpoint | undefined {
  const name = host.trim();
  return name ? validPairingEndpoints([{ url: directPairingUrl(name, port), kind, priority: 0 }])[0] : undefined;
}

function localEndpoint(
  { lan, hosts, port, discovery: { advertising } }: CompanionState,
  valid: readonly PairingEndpoint[],
): PairingEndpoint | undefined {
  const listed =
    valid.find(({ kind }) => kind === "lan") ?? (advertising && valid.find(({ kind }) => kind === "bonjour"));
  if (listed) return listed;
  const name = lan.trim() || (advertising && hosts.find(isBonjourHost)) || "";
  return directEndpoint(name, port, isBonjourHost(name) ? "bonjour" : "lan");
}
