import type { Computer, Computers } from "../computer/computer";

/** Fetches a URL as a program on that computer would. */
export type WebFetcher = (address: URL, computer: Computer, signal: AbortSignal) => Promise<Response>;

const REDIRECTS = 5;

/** A site that the platform serves in-process. */
export interface OwnSite {
  readonly hostName: string;
  readonly respond: (request: Request) => Response;
}

/**
 * Creates the web access of the bots' computers. Loopback addresses reach the computer's own ports and never the host
 * machine's, even after a redirect.
 */
export function openWeb(computers: Computers, site: OwnSite): WebFetcher {
  return async (address, computer, signal) => {
    let next = address;
    for (let redirects = 0; redirects <= REDIRECTS; redirects++) {
      const response = await request(next, computer, signal);
      const location = response.headers.get("location");
      if (response.status < 300 || response.status > 399 || !location) return response;
      next = new URL(location, next);
    }
    throw new Error("The address leads round in circles");
  };

  async function request(address: URL, computer: Computer, signal: AbortSignal): Promise<Response> {
    if (address.protocol !== "http:" && address.protocol !== "https:")
      throw new Error("Only web addresses can be read");
    if (address.hostname === site.hostName) return site.respond(new Request(address));
    if (!isLoopback(address.hostname)) return fetch(address, { signal, redirect: "manual" });
    const port = address.port || "80";
    const preview = new URL(`http://p${port}-${computer.id}.localhost${address.pathname}${address.search}`);
    const respond = computers.host?.(preview.hostname);
    if (!respond) throw new Error(`Nothing can be reached on port ${port} of this computer`);
    return respond(new Request(preview, { signal, redirect: "manual" }));
  }
}

function isLoopback(hostName: string): boolean {
  return /^(?:(?:.+\.)?localhost\.?|127(?:\.\d+){3}|0\.0\.0\.0|\[::\]|\[::1\]|\[::ffff:7f.*\])$/.test(hostName);
}
