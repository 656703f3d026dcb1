import type { MiddlewareHandler } from "hono";

/** The largest message of a paired computer, which comes as JSON, has this size. */
const MEGABYTES_MAX = 32;
/** A prompt holds the attached images. */
const PROMPT_MEGABYTES_MAX = 150;

const RUNTIME = /^\/v1\/p\/[^/]+\/8000\//;
/** Routes that take files, with limits of their own, and previews, which are streamed. */
const FILES = /^\/v1\/(?:p\/[^/]+\/(?:8000\/file\/upload$|(?!8000\/))|transcription$|(?:audio|video)-understanding\/)/;

const limit = limitTo(MEGABYTES_MAX);
const promptLimit = limitTo(PROMPT_MEGABYTES_MAX);

/** Refuses bodies that would hold up the platform while they are parsed. */
export const limitBodies: MiddlewareHandler = (context, next) => {
  const { path } = context.req;
  if (FILES.test(path)) return next();
  return RUNTIME.test(path) ? promptLimit(context, next) : limit(context, next);
};

function limitTo(megabytes: number): MiddlewareHandler {
  const bytesMax = megabytes * 1024 * 1024;
  return async (context, next) => {
    const { headers, method, url, body } = context.req.raw;
    const refuse = () =>
      context.json({ message: `The request is larger than ${megabytes} MB`, code: "request_too_large" }, 413);
    if (Number(headers.get("content-length")) > bytesMax) return refuse();
    if (!body || !headers.has("transfer-encoding")) return next();
    const pieces: Uint8Array[] = [];
    let size = 0;
    for await (const piece of body) {
      size += piece.length;
      if (size > bytesMax) return refuse();
      pieces.push(piece);
    }
    // Hono's own limit fails here: it copies the request, which is not one of Node.js's.
    context.req.raw = new Request(url, { method, headers, body: Buffer.concat(pieces) });
    return next();
  };
}
