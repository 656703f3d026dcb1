import { createHash } from "node:crypto";
import { createReadStream } from "node:fs";
import { readFile, stat } from "node:fs/promises";
import { extname, join, normalize, sep } from "node:path";
import { Readable } from "node:stream";
import { ignored } from "@shared/errors/ignored";
import { escapeAttribute } from "@shared/values/escape-html";

const TYPES: Readonly<Record<string, string>> = {
  ".avif": "image/avif",
  ".css": "text/css",
  ".gif": "image/gif",
  ".html": "text/html; charset=utf-8",
  ".ico": "image/x-icon",
  ".jpeg": "image/jpeg",
  ".jpg": "image/jpeg",
  ".js": "text/javascript",
  ".json": "application/json",
  ".mjs": "text/javascript",
  ".mp3": "audio/mpeg",
  ".mp4": "video/mp4",
  ".pdf": "application/pdf",
  ".png": "image/png",
  ".svg": "image/svg+xml",
  ".txt": "text/plain; charset=utf-8",
  ".wasm": "application/wasm",
  ".wav": "audio/wav",
  ".webm": "video/webm",
  ".webmanifest": "application/manifest+json",
  ".webp": "image/webp",
  ".woff": "font/woff",
  ".woff2": "font/woff2",
  ".xml": "application/xml",
};

/** In bytes. Larger files are streamed. Reading a small one at once takes half the time, so the app opens earlier. */
const MAX_READ_AT_ONCE = 4 * 2 ** 20;

const DOCUMENT_HEADERS = { "content-type": "text/html; charset=utf-8", "cache-control": "no-cache" };

/**
 * The content security policy of the document in which the app shows HTML from bots. It allows only https, so that the
 * HTML can't reach servers on the user's computer and in their network, which rarely have it.
 */
const FRAME_POLICY = [
  "default-src https: wss: data: blob: 'unsafe-inline' 'unsafe-eval'",
  "form-action https:",
  "upgrade-insecure-requests",
].join("; ");

/**
 * Returns a request handler that serves the built page. `settings` (the platform's URLs and public sign-in key) are
 * injected into index.html, which is also returned for in-app paths such as `/pair`.
 *
 * Set `isInProcess` if requests do not go over the network. `treat-as-public-address` then also prevents HTML from bots
 * from navigating to a local server. Over the network, it would prevent that HTML from reloading itself, as games do.
 */
export function createPageFileHandler(
  folder: string,
  settings: object,
  { isInProcess = false } = {},
): (request: Request) => Promise<Response> {
  const framePolicy = isInProcess ? `treat-as-public-address; ${FRAME_POLICY}` : FRAME_POLICY;
  return async (request) => {
    const path = decodedPathOf(request.url);
    const file = normalize(join(folder, path));
    if (request.method !== "GET" && request.method !== "HEAD") return new Response(null, { status: 405 });
    const isFrame = file === join(folder, "html-frame.html");
    // Every other document gets its policy below. Other spellings, such as "//index.html", must not avoid that.
    if (file.startsWith(folder + sep) && (isFrame || !/^(?:\.html)?$/i.test(extname(file)))) {
      const response = await fileResponse(file, path.startsWith("/assets/"));
      if (isFrame) response.headers.set("content-security-policy", framePolicy);
      return response;
    }
    if (path.startsWith("/api/")) return new Response(null, { status: 404 });
    const document = await readFile(join(folder, "index.html"), "utf8");
    const text = document.replace(
      /(<meta name="orvane-settings" content=")[^"]*(")/,
      (_, before: string, after: string) => `${before}${escapeAttribute(JSON.stringify(settings))}${after}`,
    );
    const headers = { "content-security-policy": contentPolicy(document), link: preloadLinks(document) };
    return new Response(text, { headers: { ...DOCUMENT_HEADERS, ...headers } });
  };
}

/**
 * Returns the content security policy. Only the page's own scripts may run, so that a bot's text does no harm if it is
 * rendered as markup by mistake. The PDF viewer needs WebAssembly. `media-src` stops a file that is named like a video
 * but is a playlist: the browser would request the addresses in it. `frame-ancestors` prevents clickjacking by pages
 * that bots serve.
 */
function contentPolicy(document: string): string {
  const inline = [...document.matchAll(/<script>(.*?)<\/script>/gs)].map(([, script = ""]) => script);
  const hashes = inline.map((script) => `'sha256-${createHash("sha256").update(script).digest("base64")}'`);
  return [
    `script-src 'self' 'wasm-unsafe-eval' ${hashes.join(" ")}`,
    "media-src 'self' blob: data:",
    "frame-ancestors 'self'",
  ].join("; ");
}

/** Makes the browser request the document's scripts and styles before it has parsed the document. */
function preloadLinks(document: string): string {
  const files = document.matchAll(/(?:src|href)="(\/assets\/[^"]+\.(js|css))"/g);
  const links = Array.from(files, ([, path, type]) =>
    type === "js" ? `<${path}>; rel=modulepreload; crossorigin` : `<${path}>; rel=preload; as=style; crossorigin`,
  );
  return links.join(", ");
}

function decodedPathOf(address: string): string {
  const { pathname } = new URL(address);
  try {
    return decodeURIComponent(pathname);
  } catch {
    return pathname;
  }
}

/** Returns a file. Those under `/assets/` have a content hash in their name, so they can be cached forever. */
export async function fileResponse(file: string, isForever: boolean): Promise<Response> {
  const found = await stat(file).catch(ignored("answered as not found"));
  if (!found?.isFile()) return new Response("Not found", { status: 404 });
  const headers = {
    "content-type": TYPES[extname(file).toLowerCase()] ?? "application/octet-stream",
    "content-length": String(found.size),
    "cache-control": isForever ? "public, max-age=31536000, immutable" : "no-cache",
  };
  if (found.size <= MAX_READ_AT_ONCE) return new Response(await readFile(file), { headers });
  return new Response(Readable.toWeb(createReadStream(file)) as ReadableStream, { headers });
}
