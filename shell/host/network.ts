import type { DevTools, Header, PausedRequest, RequestPattern } from "./devtools";

/** `frameId` identifies the frame that made the request. */
type Answer = (request: Request, frameId: string) => Response | Promise<Response>;

/** Decides whether a page or iframe may navigate to a document. */
type DocumentGuard = (document: { readonly address: URL; readonly frameId: string }) => boolean;

/** Returns a header to add to a request, or undefined to leave the request unchanged. */
type HeaderSource = (address: string, headers: Headers) => Header | undefined;

/** Intercepts the browser's requests from all pages, iframes and service workers. WebSockets are not intercepted. */
export class Network {
  readonly #devtools: DevTools;
  readonly #origins = new Map<string, Answer>();
  readonly #stamped = new Set<string>();
  readonly #mayOpen: DocumentGuard;
  readonly #headerFor: HeaderSource;

  constructor(devtools: DevTools, rules: { mayOpen: DocumentGuard; headerFor: HeaderSource }) {
    this.#devtools = devtools;
    this.#mayOpen = rules.mayOpen;
    this.#headerFor = rules.headerFor;
    devtools.on("Fetch.requestPaused", (paused) => {
      // Ignore failures: the page may have closed meanwhile.
      this.#decide(paused).catch(() => {});
    });
  }

  /** Serves an origin in-process, without a server or port, until the returned function is called. */
  async serve(origin: string, answer: Answer): Promise<() => void> {
    this.#origins.set(origin, answer);
    await this.#watch();
    return () => this.#origins.delete(origin);
  }

  /** Starts intercepting URLs with this prefix, so that `headerFor` can add a header to them. */
  async stamp(prefix: string): Promise<void> {
    this.#stamped.add(prefix);
    await this.#watch();
  }

  async #watch(): Promise<void> {
    const patterns: RequestPattern[] = [
      { urlPattern: "*", resourceType: "Document" },
      ...[...this.#origins.keys()].map((origin) => ({ urlPattern: `${origin}/*` })),
      ...[...this.#stamped].map((prefix) => ({ urlPattern: `${prefix}*` })),
    ];
    await this.#devtools.send("Fetch.enable", { patterns });
  }

  async #decide(paused: PausedRequest): Promise<void> {
    const { requestId, frameId, resourceType, request } = paused;
    const address = new URL(request.url);
    if (resourceType === "Document" && !this.#mayOpen({ address, frameId })) {
      await this.#devtools.send("Fetch.failRequest", { requestId, errorReason: "Aborted" });
      return;
    }
    const answer = this.#origins.get(address.origin);
    if (answer) return this.#fulfil(paused, answer);
    const added = this.#headerFor(request.url, new Headers(request.headers));
    const headers = added && [...headerList(request.headers), added];
    await this.#devtools.send("Fetch.continueRequest", { requestId, ...(headers && { headers }) });
  }

  async #fulfil({ requestId, frameId, request }: PausedRequest, answer: Answer): Promise<void> {
    const { url, method, headers, postData } = request;
    const ask = async () => answer(new Request(url, { method, headers, body: postData ?? null }), frameId);
    const response = await ask().catch((problem) => new Response(String(problem), { status: 500 }));
    await this.#devtools.send("Fetch.fulfillRequest", {
      requestId,
      responseCode: response.status,
      responseHeaders: [...response.headers].map(([name, value]) => ({ name, value })),
      body: Buffer.from(await response.arrayBuffer()).toString("base64"),
    });
  }
}

function headerList(headers: Readonly<Record<string, string>>): Header[] {
  return Object.entries(headers).map(([name, value]) => ({ name, value }));
}
