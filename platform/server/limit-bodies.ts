import type { MiddlewareHandler } from "hono";

const MEGABYTE = 1024 * 1024;
/** The largest message of a paired computer, which comes as JSON, has this size. */
const MEGABYTES_MAX = 32;
/** A prompt holds the attached images. */
const PROMPT_MEGABYTES_MAX = 150;

const RUNTIME = /^\/v1\/p\/[^/]+\/8000\//;
/** Routes that take files, with limits of their own, and previews, which are streamed. */
const FILES = /^\/v1\/(?:p\/[^/]+\/(?:8000\/file\/upload$|(?!8000\/))|transcription$|(?:audio|video)-understanding\/)/;

const limit = limitBody(MEGABYTES_MAX * MEGABYTE);
const promptLimit = limitBody(PROMPT_MEGABYTES_MAX * MEGABYTE);

/** Refuses bodies that would block the platform while it parses them. */
export const limitBodies: MiddlewareHandler = (context, next) => {
  const { path } = context.req;
  if (FILES.test(path)) return next();
  return RUNTIME.test(path) ? promptLimit(context, next) : limit(context, next);
};

/** Limits the bodies of a route. Hono's own limit fails for a body without a length, because it copies the request. */
export function limitBody(
  bytesMax: number,
  message = `The request is larger than ${bytesMax / MEGABYTE} MB`,
): MiddlewareHandler {
  return async (context, next) => {
    const { headers, method, url, body, signal } = context.req.raw;
    const refuse = () => context.json({ message, code: "request_too_large" }, 413);
    if (Number(headers.get("content-length")) > bytesMax) return refuse();
    if (!body || headers.has("content-length")) return next();
    const pieces: Uint8Array[] = [];
    let size = 0;
    for await (const piece of body) {
      size += piece.length;
      if (size > bytesMax) return refuse();
      pieces.push(piece);
    }
    context.req.raw = new Request(url, { method, headers, signal, body: Buffer.concat(pieces) });
    return next();
  };
}
