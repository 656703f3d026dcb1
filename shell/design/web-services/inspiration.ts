import type { InspirationKind, InspirationResults } from "@shared/design/inspiration";
import { ignored } from "@shared/errors/ignored";
import { isRecord } from "@shared/values/is-record";
import { z } from "zod";
import { readResults } from "./results";
import { findServiceKey, type KeySources } from "./service-key";
import type { WebRequest } from "./web-request";

/** The base URL of the platform's API, without its version path, and the user's access token. */
export interface PlatformSignIn {
  readonly apiUrl: string;
  readonly accessToken: string;
}

interface InspirationOptions extends KeySources {
  readonly request: WebRequest;
  /** The base URL of the screens service, including its version. The service key is not used without it. */
  readonly serviceUrl: string | undefined;
  /** Returns the platform sign-in, which is used for the search if there is no service key. */
  readonly signIn: () => Promise<PlatformSignIn | null>;
}

const MAX_QUERY = 500;
const TIMEOUT_MS = 60_000;
const NO_ADDRESS = "Set ORVANE_MOBBIN_API_URL to the address of the screens service that your key is for";

const searchSchema = z.object({
  kind: z.enum(["screens", "sections", "flows"]).catch("screens"),
  query: z.string().catch(""),
  platform: z.enum(["ios", "web"]).catch("ios"),
  mode: z.enum(["standard", "deep"]).catch("standard"),
  exclude: z.array(z.unknown()).catch([]),
  page: z.coerce.number().catch(1),
});

const failureSchema = z.object({
  error: z
    .union([z.string(), z.object({ code: z.unknown().optional(), message: z.string().catch("") })])
    .optional()
    .catch(undefined),
  message: z.string().catch(""),
});

export interface Inspiration {
  available(): Promise<boolean>;
  /** Searches the service. Error messages are meant for the user. */
  search(search: unknown): Promise<InspirationResults>;
}

/**
 * Searches for screens of real apps, either directly with a service key or through the platform. The key is never sent
 * to the page.
 */
export function createInspiration(options: InspirationOptions): Inspiration {
  const signIn = () => options.signIn().catch(ignored("the search then says that it needs a sign-in", null));

  async function requestSearch(kind: InspirationKind, body: object): Promise<Response> {
    const key = await findServiceKey(options);
    if (key) {
      if (!options.serviceUrl) throw new Error(NO_ADDRESS);
      return post(`${options.serviceUrl}/${kind}/search`, key, body);
    }
    const platform = await signIn();
    if (!platform) throw new Error("Sign in to Orvane to use Inspiration");
    return post(`${platform.apiUrl}/v1/design/inspiration/search`, platform.accessToken, { kind, body });
  }

  function post(address: string, token: string, body: object): Promise<Response> {
    return options.request(address, {
      method: "POST",
      headers: { authorization: `Bearer ${token}`, "content-type": "application/json" },
      body: JSON.stringify(body),
      signal: AbortSignal.timeout(TIMEOUT_MS),
    });
  }

  return {
    available: async () => Boolean((await findServiceKey(options)) ?? (await signIn())),
    async search(raw) {
      const search = searchSchema.parse(raw ?? {});
      const body = searchBody(search);
      if (!body.query) throw new Error("Type what you're looking for");
      const response = await requestSearch(search.kind, body);
      const found: unknown = await response.json().catch(ignored("the unreadable response is reported below", null));
      if (!response.ok) throw new Error(failureText(response.status, found));
      if (!isRecord(found)) throw new Error("The search ended early. Try again.");
      return readResults(search.kind, found);
    },
  };
}

function searchBody({ kind, query, platform, mode, exclude, page }: z.output<typeof searchSchema>) {
  const common = {
    query: query.trim().slice(0, MAX_QUERY),
    image_format: "webp",
    output_destination: "design_tool",
  };
  const wantedPage = Math.min(20, Math.max(1, Math.trunc(page || 1)));
  if (kind === "sections") return { ...common, limit: 24, page: wantedPage };
  if (kind === "flows") return { ...common, platform, limit: 6, page: wantedPage };
  const shown = exclude.filter((id) => typeof id === "string" && id.length < 80).slice(0, 100);
  return { ...common, platform, limit: 24, mode, ...(shown.length > 0 && { exclude_screen_ids: shown }) };
}

function failureText(status: number, responseBody: unknown): string {
  const { error, message } = failureSchema.safeParse(responseBody).data ?? {};
  const described = typeof error === "object" ? error : undefined;
  if (status === 429) return "Too many searches. Wait a minute and try again.";
  if (described?.code === "mobbin_not_connected") return "Mobbin isn't connected right now.";
  return described?.message || message || (typeof error === "string" && error) || `Search answered ${status}`;
}
