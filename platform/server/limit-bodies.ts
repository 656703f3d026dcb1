import type { MiddlewareHandler } from "hono";

const MEGABYTE = 1024 * 1024;

/**
 * Bodies up to this size are read before the routes check the sender's access. Senders could otherwise hold back the
 * end of a request, and complete it after they have been removed from an account.
 */
const READ_FIRST_MAX = 4 * MEGABYTE;

/**
 * The largest bodies by path; the first match counts. Parsing blocks the platform, and some routes need no sign-in.
 * Routes that take files have limits of their own, and previews are streamed.
 */
const LIMITS: readonly (readonly [path: RegExp, limit: MiddlewareHandler | undefined])[] = [
  [/^\/v1\/(?:p\/[^/]+\/(?:8000\/file\/upload$|(?!8000\/))|transcription$|(?:audio|video)-understanding\/)/, undefined],
  [/^\/pictures\/uploads$/, undefined],
  // A prompt holds the attached images.
  [/^\/v1\/p\//, limitBody(150 * MEGABYTE)],
  // Calls to a paired computer, which can contain files.
  [/^\/v1\/tunnel\/rpc\//, limitBody(32 * MEGABYTE)],
  // Documents that hold a user's rooms. Browsers store five million characters for the app, of up to three bytes each.
  [/^\/v1\/me\/client-state\//, limitBody(16 * MEGABYTE)],
  [/^\/v1\/(?!access\/)/, limitBody(4 * MEGABYTE)],
  [/^/, limitBody(MEGABYTE / 4, "The request is larger than 256 KB")],
];

export const limitBodies: MiddlewareHandler = (context, next) => {
  const [, limit] = LIMITS.find(([path]) => path.test(context.req.path)) ?? [];
  return limit ? limit(context, next) : next();
};

/** Limits the bodies of a route. Hono's own limit fails for a body without a length, because it copies the request. */
export function limitBody(
  bytesMax: number,
  message = `The request is larger than ${bytesMax / MEGABYTE} MB`,
): MiddlewareHandler {
  return async (context, next) => {
    const { headers, method, url, body, signal } = context.req.raw;
    const refuse = () => context.json({ message, code: "request_too_large" }, 413);
    const length = Number(headers.get("content-length"));
    if (length > bytesMax) return refuse();
    if (!body || length > READ_FIRST_MAX) return next();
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
