import { ignored } from "@shared/errors/ignored";
import type { DevTools } from "./devtools";
import type { Header, PausedRequest, RequestPattern } from "./devtools-protocol";

/** `frameId` identifies the frame that made the request. */
export type Handler = (request: Request, frameId: string) => Response | Promise<Response>;

/** Decides whether a page or iframe may navigate to a document. */
type DocumentGuard = (document: { readonly address: URL; readonly frameId: string }) => boolean;

/** Returns a header to add to a request, or undefined to leave the request unchanged. */
type HeaderSource = (address: string, headers: Headers) => Header | undefined;

/** Intercepts the browser's requests from all pages, iframes and service workers. WebSockets are not intercepted. */
export class Network {
  readonly #devtools: DevTools;
  readonly #origins = new Map<string, Handler>();
  readonly #headerPrefixes = new Set<string>();
  readonly #rewrites = new Map<string, (headers: readonly Header[]) => readonly Header[]>();
  readonly #mayOpen: DocumentGuard | undefined;
  readonly #headerFor: HeaderSource | undefined;

  constructor(devtools: DevTools, rules: { mayOpen?: DocumentGuard; headerFor?: HeaderSource } = {}) {
    this.#devtools = devtools;
    this.#mayOpen = rules.mayOpen;
    this.#headerFor = rules.headerFor;
    devtools.on("Fetch.requestPaused", (paused, session) => {
      if (session) return; // Belongs to a page session that intercepts its own requests.
      this.#handlePaused(paused).catch(ignored("the page is closed, and its request with it"));
    });
  }

  /** Serves an origin in-process, without a server or port, until the returned function is called. */
  async serve(origin: string, handler: Handler): Promise<() => void> {
    this.#origins.set(origin, handler);
    await this.#updatePatterns();
    return () => this.#origins.delete(origin);
  }

  /** Starts intercepting URLs with this prefix, so that `headerFor` can add a header to them. */
  async addHeadersFor(prefix: string): Promise<void> {
    this.#headerPrefixes.add(prefix);
    await this.#updatePatterns();
  }

  /** Rewrites the headers of all responses from an origin. */
  async rewriteResponses(origin: string, rewrite: (headers: readonly Header[]) => readonly Header[]): Promise<void> {
    this.#rewrites.set(origin, rewrite);
    await this.#updatePatterns();
  }

  async #updatePatterns(): Promise<void> {
    const patterns: RequestPattern[] = [
      ...(this.#mayOpen ? [{ urlPattern: "*", resourceType: "Document" as const }] : []),
      ...[...this.#origins.keys()].map((origin) => ({ urlPattern: `${origin}/*` })),
      ...[...this.#headerPrefixes].map((prefix) => ({ urlPattern: `${prefix}*` })),
      ...[...this.#rewrites.keys()].map((origin) => ({
        urlPattern: `${origin}/*`,
        requestStage: "Response" as const,
      })),
    ];
    await this.#devtools.send("Fetch.enable", { patterns });
  }

  async #handlePaused(paused: PausedRequest): Promise<void> {
    const { requestId, frameId, resourceType, request } = paused;
    const address = new URL(request.url);
    if (paused.responseStatusCode !== undefined) {
      const { responseStatusCode: responseCode, responseHeaders = [] } = paused;
      const rewritten = this.#rewrites.get(address.origin)?.(responseHeaders) ?? responseHeaders;
      await this.#devtools.send("Fetch.continueResponse", { requestId, responseCode, responseHeaders: [...rewritten] });
      return;
    }
    if (resourceType === "Document" && this.#mayOpen?.({ address, frameId }) === false) {
      await this.#devtools.send("Fetch.failRequest", { requestId, errorReason: "Aborted" });
      return;
    }
    const handler = this.#origins.get(address.origin);
    if (handler) return this.#fulfil(paused, handler);
    const added = this.#headerFor?.(request.url, new Headers(request.headers));
    const headers = added && [...headerList(request.headers), added];
    await this.#devtools.send("Fetch.continueRequest", { requestId, ...(headers && { headers }) });
  }

  async #fulfil({ requestId, frameId, request }: PausedRequest, handler: Handler): Promise<void> {
    const { url, method, headers, postData } = request;
    const callHandler = async () => handler(new Request(url, { method, headers, body: postData ?? null }), frameId);
    const response = await callHandler().catch((error) => new Response(String(error), { status: 500 }));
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
