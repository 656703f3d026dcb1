import type { Header } from "../host/devtools";
import type { Network } from "../host/network";
import type { PageMessages } from "../host/page-messages";

const LOGGED_REQUESTS = 3;

/**
 * Signs in the frames that show what a bot's computer serves: they load from the platform's preview proxy, and a frame
 * can send no token by itself. The token goes with requests under the proxy's own address and nowhere else.
 */
export class PreviewSignIn {
  /** The person's token for each proxy. */
  readonly #tokens = new Map<string, string>();
  #loggedRequests = 0;

  /** Takes the platform's address and answers its proxy's; nothing where it is not safe to send a token. */
  arm(platform: unknown, token: unknown): string | undefined {
    const prefix = proxyOf(platform);
    if (!prefix || typeof token !== "string" || token === "") return undefined;
    this.#tokens.set(prefix, token);
    console.info(`[orvane preview] bearer armed for ${prefix}`);
    return prefix;
  }

  headerFor(address: string, headers: Headers): Header | undefined {
    if (headers.has("authorization")) return undefined;
    const [, token] = [...this.#tokens].find(([prefix]) => address.startsWith(prefix)) ?? [];
    if (token === undefined) return undefined;
    if (this.#loggedRequests++ < LOGGED_REQUESTS) {
      console.info(`[orvane preview] stamped ${address.split(/[?#]/)[0]?.slice(0, 120)}`);
    }
    return { name: "Authorization", value: `Bearer ${token}` };
  }
}

export function offerPreviewSignIn(page: PageMessages, previews: PreviewSignIn, network: Network): void {
  page.handle("orvane:preview-auth", async (platform, token) => {
    const prefix = previews.arm(platform, token);
    if (prefix) await network.stamp(prefix);
  });
}

function proxyOf(platform: unknown): string | undefined {
  if (typeof platform !== "string" || !URL.canParse(platform)) return undefined;
  const { protocol, hostname, origin, pathname } = new URL(platform);
  const isLoopback = protocol === "http:" && (hostname === "localhost" || hostname === "127.0.0.1");
  return protocol === "https:" || isLoopback ? `${origin}${pathname.replace(/\/+$/, "")}/p/` : undefined;
}
