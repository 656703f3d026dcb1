import type { Header } from "../host/devtools-protocol";
import type { Network } from "../host/network";
import type { PageMessages } from "../host/page-messages";

const LOGGED_REQUESTS = 3;

/**
 * The ports of SSH and the agent runtime. With the token, a page shown by a bot could run commands there without
 * approval.
 */
const INTERNAL_PORTS = [22, 4096, 8000];

/**
 * Authenticates preview iframes, which load from the platform's preview proxy and cannot send a token themselves. The
 * token is added only to requests for a previewed port below the proxy's URL.
 */
export class PreviewSignIn {
  /** The user's token for each proxy URL prefix. */
  readonly #tokens = new Map<string, string>();
  #loggedRequests = 0;

  /** Stores the token for a platform and returns its proxy prefix; undefined if sending a token there is unsafe. */
  storeToken(platform: unknown, token: unknown): string | undefined {
    const prefix = proxyOf(platform);
    if (!prefix || typeof token !== "string" || token === "") return undefined;
    this.#tokens.set(prefix, token);
    console.info(`[orvane preview] bearer armed for ${prefix}`);
    return prefix;
  }

  headerFor(address: string, headers: Headers): Header | undefined {
    if (headers.has("authorization")) return undefined;
    const [prefix = "", token] = [...this.#tokens].find(([prefix]) => address.startsWith(prefix)) ?? [];
    if (token === undefined || !isPreviewPath(address.slice(prefix.length))) return undefined;
    if (this.#loggedRequests++ < LOGGED_REQUESTS) {
      console.info(`[orvane preview] stamped ${address.split(/[?#]/)[0]?.slice(0, 120)}`);
    }
    return { name: "Authorization", value: `Bearer ${token}` };
  }
}

export function registerPreviewAuthHandler(page: PageMessages, previews: PreviewSignIn, network: Network): void {
  page.handle("orvane:preview-auth", async (platform, token) => {
    const prefix = previews.storeToken(platform, token);
    if (prefix) await network.addHeadersFor(prefix);
  });
}

/**
 * Whether a path has exactly the form `<computer>/<port>/…` with an allowed port. A server could resolve other forms to
 * an internal port.
 */
function isPreviewPath(address: string): boolean {
  const [, port, path = ""] = /^[\w-]+\/([1-9]\d{0,4})(\/[^?#]*)?(?:[?#]|$)/.exec(address) ?? [];
  if (!port || Number(port) > 65_535 || INTERNAL_PORTS.includes(Number(port))) return false;
  const decoded = path.replace(/%(?:25)*(2e|2f|5c|3b)/gi, (_, code) => String.fromCharCode(Number.parseInt(code, 16)));
  return !decoded.split(/[/\\;]/).includes("..");
}

function proxyOf(platform: unknown): string | undefined {
  if (typeof platform !== "string" || !URL.canParse(platform)) return undefined;
  const { protocol, hostname, origin, pathname } = new URL(platform);
  const isLoopback = protocol === "http:" && (hostname === "localhost" || hostname === "127.0.0.1");
  return protocol === "https:" || isLoopback ? `${origin}${pathname.replace(/\/+$/, "")}/p/` : undefined;
}
