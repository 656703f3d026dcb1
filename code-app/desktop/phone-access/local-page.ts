import { get as getHttp, type IncomingMessage } from "node:http";
import { get as getHttps } from "node:https";
import type { LookupFunction } from "node:net";
import { MAX_MEDIA, type MediaContent, TOO_LARGE } from "./media";
import { isBlankWithoutModules, selfContainedPage } from "./self-contained-page";

const TIMEOUT_MS = 20_000;
const MAX_REDIRECTS = 5;
const LOOPBACK = [
  { address: "127.0.0.1", family: 4 },
  { address: "::1", family: 6 },
];

/** Loads a page from a local web server. Rejects with a message for the user for any other address. */
export async function openLocalPage(url: string): Promise<MediaContent> {
  const limits = { signal: AbortSignal.timeout(TIMEOUT_MS), bytesLeft: MAX_MEDIA };
  const page = await load(URL.canParse(url) ? new URL(url) : undefined, limits).catch((error) => {
    throw limits.signal.aborted ? new Error("That page took too long to load.") : error;
  });
  if (page.mime !== "text/html") throw new Error("That address is not a web page.");
  const { origin } = page.address;
  const source = page.bytes.toString();
  if (isBlankWithoutModules(source, page.address)) {
    throw new Error("This page needs scripts that the phone can't load. Open it on the computer.");
  }
  const html = await selfContainedPage(source, page.address, (address) => load(address, limits, origin));
  return { bytes: Buffer.from(html), name: page.address.host, mime: page.mime };
}

/**
 * The limits for a page with everything that it loads. Without them, a style sheet that imports itself repeatedly would
 * load forever.
 */
interface Limits {
  readonly signal: AbortSignal;
  bytesLeft: number;
}

/**
 * Fetches a URL and follows redirects. Every URL must be on this computer and, if `origin` is given, on that origin:
 * the page's scripts can read the response, and other local servers trust requests from this computer.
 */
async function load(address: URL | undefined, limits: Limits, origin?: string) {
  let target = address;
  for (let redirects = 0; redirects <= MAX_REDIRECTS; redirects++) {
    if (!target || !isLoopback(target)) throw new Error("Only pages that this computer serves can be opened.");
    if (origin && target.origin !== origin) throw new Error("That belongs to another page.");
    if (limits.bytesLeft < 0 || limits.signal.aborted) throw new Error(TOO_LARGE);
    const response = await request(target, limits.signal);
    const { statusCode = 0, headers } = response;
    if (statusCode >= 300 && statusCode < 400 && headers.location) {
      response.destroy();
      target = URL.canParse(headers.location, target) ? new URL(headers.location, target) : undefined;
      continue;
    }
    const mime = headers["content-type"]?.split(";")[0]?.trim().toLowerCase() ?? "";
    const bytes = await readBody(response, limits);
    if (statusCode >= 400) throw new Error(`The page answered with status ${statusCode}.`);
    return { address: target, bytes, mime };
  }
  throw new Error("That page redirects without end.");
}

function isLoopback({ protocol, hostname }: URL): boolean {
  return /^https?:$/.test(protocol) && /^(?:(?:[\w-]+\.)?localhost|127\.0\.0\.1|\[::1\])$/.test(hostname);
}

function request(address: URL, signal: AbortSignal): Promise<IncomingMessage> {
  // Resolve the host without DNS, so that no host name can lead to another computer.
  const lookup: LookupFunction = (_name, { all }, callback) =>
    all ? callback(null, LOOPBACK) : callback(null, "127.0.0.1", 4);
  // Accept self-signed certificates, which development servers use.
  const options = { lookup, signal, rejectUnauthorized: false, headers: { accept: "text/html,*/*" } };
  return new Promise((resolve, reject) => {
    const get = address.protocol === "https:" ? getHttps : getHttp;
    get(address, options, resolve).on("error", () => reject(new Error("No page answers at that address.")));
  });
}

async function readBody(response: IncomingMessage, limits: Limits): Promise<Buffer> {
  const pieces: Buffer[] = [];
  for await (const piece of response) {
    pieces.push(piece);
    limits.bytesLeft -= piece.length;
    if (limits.bytesLeft < 0) throw new Error(TOO_LARGE);
  }
  return Buffer.concat(pieces);
}
