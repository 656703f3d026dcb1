import type { LookupAddress } from "node:dns";
import { lookup } from "node:dns/promises";
import { get as getHttp } from "node:http";
import { get as getHttps } from "node:https";
import { BlockList, isIPv6, type LookupFunction } from "node:net";
import { networkInterfaces } from "node:os";
import type { Computer, Computers } from "../computer/computer";
import { responseOf } from "../computer/http/sockets";

/** Fetches a URL as a program on that computer would. */
export type WebFetcher = (address: URL, computer: Computer, signal: AbortSignal) => Promise<Response>;

const REDIRECTS = 5;
const LOOPBACK = blockListOf(["127.0.0.0/8", "0.0.0.0/8", "::/96"]);

/** A site that the platform serves in-process. */
export interface OwnSite {
  readonly hostName: string;
  readonly respond: (request: Request) => Response;
}

/**
 * Creates the web access of the bots' computers. Addresses that resolve to loopback reach the computer's own ports and
 * never the host machine's, even after a redirect.
 */
export function openWeb(computers: Computers, site: OwnSite): WebFetcher {
  return async (address, computer, signal) => {
    let next = address;
    for (let redirects = 0; redirects <= REDIRECTS; redirects++) {
      const response = await request(next, computer, signal);
      const location = response.headers.get("location");
      if (response.status < 300 || response.status > 399 || !location) return response;
      await response.body?.cancel();
      next = new URL(location, next);
    }
    throw new Error("The address leads round in circles");
  };

  async function request(address: URL, computer: Computer, signal: AbortSignal): Promise<Response> {
    if (address.protocol !== "http:" && address.protocol !== "https:")
      throw new Error("Only web addresses can be read");
    if (address.hostname === site.hostName) return site.respond(new Request(address));
    const resolved = await resolveHost(address.hostname);
    if (includesAny(LOOPBACK, resolved)) return requestOwnPort(address, computer, signal);
    if (includesAny(hostAddresses(), resolved)) throw new Error("That address belongs to the host");
    return fetchFrom(resolved, address, signal);
  }

  async function requestOwnPort(address: URL, computer: Computer, signal: AbortSignal): Promise<Response> {
    const port = address.port || "80";
    const preview = new URL(`http://p${port}-${computer.id}.localhost${address.pathname}${address.search}`);
    const respond = computers.handlerForHost?.(preview.hostname);
    if (!respond) throw new Error(`Nothing can be reached on port ${port} of this computer`);
    const { body, status, headers } = await respond(new Request(preview, { signal, redirect: "manual" }));
    // Node.js no longer passes an abort on once it has garbage-collected the request.
    return new Response(body?.pipeThrough(new TransformStream(), { signal }), { status, headers });
  }
}

async function resolveHost(hostName: string): Promise<LookupAddress[]> {
  if (/(?:^|\.)localhost\.?$/.test(hostName)) return [{ address: "127.0.0.1", family: 4 }];
  return lookup(hostName.replace(/^\[|\]$/g, ""), { all: true });
}

/**
 * Returns the addresses that bots must not access: those of the host's network interfaces, and the link-local range
 * with cloud metadata services.
 */
function hostAddresses(): BlockList {
  const own = Object.values(networkInterfaces()).flatMap((entries = []) => entries.map(({ address }) => address));
  return blockListOf([...own, "169.254.0.0/16", "fe80::/10"]);
}

/** Creates a block list. Adds the IPv6 spelling of each IPv4 range. */
function blockListOf(ranges: readonly string[]): BlockList {
  const list = new BlockList();
  for (const range of ranges) {
    const [address = "", prefix] = range.split("/");
    if (prefix) list.addSubnet(address, Number(prefix), ipFamily(address));
    else list.addAddress(address, ipFamily(address));
  }
  return list;
}

function includesAny(list: BlockList, addresses: readonly LookupAddress[]): boolean {
  return addresses.some(({ address }) => list.check(address, ipFamily(address)));
}

function ipFamily(address: string): "ipv4" | "ipv6" {
  return isIPv6(address) ? "ipv6" : "ipv4";
}

/** Fetches a URL from one of the checked addresses. A second DNS lookup could return other addresses. */
async function fetchFrom(addresses: LookupAddress[], url: URL, signal: AbortSignal): Promise<Response> {
  const get = url.protocol === "https:" ? getHttps : getHttp;
  const options = {
    signal,
    agent: false,
    autoSelectFamily: true,
    headers: { accept: "*/*", "user-agent": "Orvane" },
    lookup: ((_name, _options, callback) => callback(null, addresses)) satisfies LookupFunction,
  };
  return responseOf(await new Promise((resolve, reject) => get(url, options, resolve).on("error", reject)));
}
