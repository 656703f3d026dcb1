import type { WebRequest } from "./web-request";

const MAX_PICTURE_BYTES = 8 * 1024 * 1024;

const PROMPT_TYPES = /^image\/(?:png|jpeg|webp|gif)$/;
const MAX_REDIRECTS = 10;
const TIMEOUT_MS = 60_000;
const NOT_HTTPS = "That image link is not https";

/**
 * Downloads an image. Allows only https URLs, also after redirects, and rejects files above the size limit. By default,
 * the image must have a type that the agent accepts.
 */
export async function downloadPicture(
  address: unknown,
  request: WebRequest,
  types = PROMPT_TYPES,
): Promise<{ readonly data: string; readonly mimeType: string }> {
  const response = await followRedirects(address, request);
  if (!response.ok) throw await discardResponse(response, `The image could not be downloaded (${response.status})`);
  const mimeType = response.headers.get("content-type")?.split(";")[0]?.trim() ?? "";
  if (!types.test(mimeType)) throw await discardResponse(response, "That link is not an image");
  const pieces: Uint8Array[] = [];
  let length = 0;
  for await (const piece of response.body ?? []) {
    length += piece.length;
    // Throwing ends the loop, which cancels the download.
    if (length > MAX_PICTURE_BYTES) throw new Error("That image is too large");
    pieces.push(piece);
  }
  return { data: Buffer.concat(pieces).toString("base64"), mimeType };
}

async function followRedirects(address: unknown, request: WebRequest): Promise<Response> {
  const signal = AbortSignal.timeout(TIMEOUT_MS);
  let url = httpsAddress(address);
  for (let redirects = 0; redirects <= MAX_REDIRECTS; redirects++) {
    const response = await request(url, { redirect: "manual", signal });
    const location = response.headers.get("location");
    if (response.status < 300 || response.status >= 400 || !location) return response;
    await response.body?.cancel();
    url = httpsAddress(location, url);
  }
  throw new Error("That image link redirects too often");
}

function httpsAddress(address: unknown, base?: string): string {
  const text = typeof address === "string" ? address : "";
  if (!URL.canParse(text, base)) throw new Error(NOT_HTTPS);
  const { href, protocol } = new URL(text, base);
  if (protocol !== "https:") throw new Error(NOT_HTTPS);
  return href;
}

async function discardResponse(response: Response, message: string): Promise<Error> {
  await response.body?.cancel();
  return new Error(message);
}
