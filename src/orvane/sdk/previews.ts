import { backendUrl } from "./configuration";
import { SdkApiError } from "./errors";

/** Ports of the services built into every sandbox. */
export const SANDBOX_PORTS = {
  ZORAVAR: "6080",
  ZORAVAR_HTTPS: "6081",
  PRESENTATION_VIEWER: "3210",
  STATIC_FILE_SERVER: "3211",
  /** The port of the agent runtime's HTTP server. */
  ZENDREL_MASTER: "8000",
  BROWSER_STREAM: "9223",
  BROWSER_VIEWER: "9224",
  SSH: "22",
} as const;

/** Internal ports that are never offered as previews. */
const UNPROXIED_PORTS: ReadonlySet<number> = new Set([22, 4096, 8000]);

/**
 * Top-level routes of the platform's own web app. When that app is served on a loopback host, such URLs must not be
 * mistaken for a bot's server.
 */
const APP_ROUTE_PATTERN =
  /^\/(connectors|settings|dashboard|projects|agents|skills|tools|commands|support|changelog|files|p|browser|desktop|terminal|sessions|services|workspace|channels|scheduled-tasks|marketplace|templates|tunnel|admin|auth)(\/|$|\?)/;

/** The data needed to build preview URLs for one sandbox. */
export interface ProxyTarget {
  /** The sandbox's id; blank if there is no sandbox. */
  readonly sandboxId: string;
  readonly backendPort: number;
  readonly apiBaseUrl: string;
}

/** The loopback URL of a server in the bot's sandbox, as seen from inside the sandbox. */
export interface LocalUrl {
  readonly originalUrl: string;
  readonly port: number;
  /** The path, including the query and fragment. */
  readonly path: string;
}

export interface PreviewAddress {
  readonly port: number;
  readonly sandboxId: string;
  readonly backendPort: number;
  readonly path: string;
}

export function proxyTargetFor(sandboxId: string, apiBaseUrl = backendUrl()): ProxyTarget {
  const base = globalThis.location?.origin;
  if (!URL.canParse(apiBaseUrl) && !base) {
    throw new SdkApiError(
      `Zendrel SDK: backendUrl must be an absolute URL outside the browser (got ${JSON.stringify(apiBaseUrl)}). ` +
        'Relative paths like "/api/zendrel" only resolve against a page origin — configure an absolute backendUrl for ' +
        "server-side hosts.",
      { code: "INVALID_BACKEND_URL" },
    );
  }
  const url = URL.canParse(apiBaseUrl, base) ? new URL(apiBaseUrl, base) : undefined;
  return { sandboxId, backendPort: url ? portOf(url) : 80, apiBaseUrl };
}

/** The URL at which a browser can reach a port of a sandbox. */
export function previewAddress(
  port: number,
  path: string,
  { sandboxId, backendPort, apiBaseUrl }: ProxyTarget,
): string {
  const cleanPath = cleanPreviewPath(path);
  if (!sandboxId.trim()) return `http://localhost:${port}${cleanPath}`;
  const isLocalPlatform = URL.canParse(apiBaseUrl) && isLoopback(new URL(apiBaseUrl));
  return isLocalPlatform
    ? `http://p${port}-${sandboxId}.localhost:${backendPort}${cleanPath}`
    : `${apiBaseUrl.replace(/\/+$/, "")}/p/${sandboxId}/${port}${cleanPath}`;
}

export function parsePreviewUrl(text: string): PreviewAddress | undefined {
  const local = /^https?:\/\/p(\d+)-([^./]+)\.localhost(?::(\d+))?(\/.*)?$/.exec(text);
  if (local) {
    const [, port, sandboxId = "", backendPort = 80, path = "/"] = local;
    return { port: Number(port), sandboxId, backendPort: Number(backendPort), path };
  }
  const hosted = /^https?:\/\/[^/]+\/v1\/p\/([^/]+)\/(\d+)(\/.*)?$/.exec(text);
  if (!hosted || !URL.canParse(text)) return undefined;
  const [, sandboxId = "", port, path = "/"] = hosted;
  return { port: Number(port), sandboxId, backendPort: portOf(new URL(text)), path };
}

/** Extracts a loopback URL from a bot's text, without the surrounding punctuation. */
export function readLocalUrl(text: string): LocalUrl | undefined {
  const cleaned = stripPunctuation(text);
  const preview = parsePreviewUrl(cleaned);
  if (preview) return localUrl("http://localhost", preview.port, preview.path);
  if (!URL.canParse(cleaned)) return readFirstLocalUrl(text);

  const url = new URL(cleaned);
  const port = Number(url.port);
  if (!isLoopback(url) || !isPort(port)) return undefined;
  const rest = url.search + url.hash;
  const behindRuntime = /^\/proxy\/(\d{1,5})(\/.*)?$/.exec(url.pathname);
  if (port === Number(SANDBOX_PORTS.ZENDREL_MASTER) && behindRuntime && isPort(Number(behindRuntime[1]))) {
    return localUrl("http://localhost", Number(behindRuntime[1]), (behindRuntime[2] ?? "/") + rest);
  }
  return localUrl(`${url.protocol}//${url.hostname}`, port, url.pathname + rest);
}

function isAppRouteUrl(text: string): boolean {
  if (!URL.canParse(text)) return false;
  const url = new URL(text);
  return isLoopback(url) && APP_ROUTE_PATTERN.test(url.pathname);
}

/** Whether a URL points to a server in the sandbox that may be previewed. */
function shouldProxy(text: string): boolean {
  const local = readLocalUrl(text);
  return local !== undefined && !UNPROXIED_PORTS.has(local.port) && !isAppRouteUrl(text);
}

/** Rewrites a bot's loopback URL to one that the user's browser can open. Other text is returned unchanged. */
export function proxyLocalUrl(text: string, target: ProxyTarget): string {
  const local = readLocalUrl(text);
  if (!local) return text;
  return shouldProxy(local.originalUrl) ? previewAddress(local.port, local.path, target) : local.originalUrl;
}

function localUrl(origin: string, port: number, rawPath: string): LocalUrl {
  const path = cleanPreviewPath(rawPath);
  return { originalUrl: `${origin}:${port}${path}`, port, path };
}

/** Removes trailing markdown link syntax and ensures a leading slash. */
function cleanPreviewPath(path: string): string {
  const cleaned = path.split("](")[0]?.split(/%5d\(/i)[0] ?? "";
  return cleaned.startsWith("/") ? cleaned : `/${cleaned}`;
}

function stripPunctuation(text: string): string {
  const beforeLink = text.trim().split("](")[0] ?? "";
  return beforeLink.replace(/^['"`<([\s]+/, "").replace(/(?<![>'"`)\],;.!?\s])[>'"`)\],;.!?\s]+$/, "");
}

/** Finds the first loopback URL inside a longer text. */
function readFirstLocalUrl(text: string): LocalUrl | undefined {
  const found = /https?:\/\/(localhost|127\.0\.0\.1):\d{1,5}[^\s"'<>)]*/i.exec(text)?.[0];
  return found !== undefined && found !== text ? readLocalUrl(found) : undefined;
}

function isLoopback({ protocol, hostname }: URL): boolean {
  return /^https?:$/.test(protocol) && (hostname === "localhost" || hostname === "127.0.0.1");
}

function isPort(port: number): boolean {
  return Number.isInteger(port) && port >= 1 && port <= 65_535;
}

function portOf(url: URL): number {
  return Number(url.port) || (url.protocol === "https:" ? 443 : 80);
}
