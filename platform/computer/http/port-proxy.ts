import { type IncomingMessage, request as sendRequest } from "node:http";
import type { Socket } from "node:net";
import type { Duplex } from "node:stream";
import { pipeline } from "node:stream/promises";
import { setTimeout as wait } from "node:timers/promises";
import type { ComputerAccess } from "./access";
import { headersOf, responseOf } from "./sockets";

/** Headers that apply to a single connection and must not be forwarded. */
const HOP_BY_HOP_HEADERS = [
  "connection",
  "expect",
  "keep-alive",
  "proxy-connection",
  "te",
  "transfer-encoding",
  "upgrade",
];

/** How long a page waits for a server that a bot has just started in the background. */
const START_TIME_MS = 10_000;
const RETRY_MS = 250;

/** A request to the program that listens on a port of a computer. */
export interface PortRequest {
  readonly port: number;
  readonly method: string;
  /** Includes the query string. */
  readonly path: string;
  readonly headers: Headers;
}

/**
 * Proxies a request to a port and streams the response, with headers adjusted so that the app can show it in an iframe.
 */
export async function fetchFromPort(
  { computer, awake }: ComputerAccess,
  request: PortRequest,
  { body, signal }: Pick<Request, "body" | "signal">,
): Promise<Response> {
  const forward = (socket: Socket) =>
    new Promise<IncomingMessage>((resolve, reject) => {
      const { method, path, headers } = request;
      for (const name of HOP_BY_HOP_HEADERS) headers.delete(name);
      const passed = sendRequest({
        createConnection: () => socket,
        method,
        path,
        headers: Object.fromEntries(headers),
        signal,
      });
      passed.once("response", resolve);
      passed.on("error", reject);
      // If the program switches protocols without being asked, "close" is the only event.
      passed.once("close", () => reject(new Error("The program sent no response")));
      if (body) pipeline(body, passed).catch(reject);
      else passed.end();
    });
  // Wait for a server that is still starting. The browser does not reload an error page in an iframe by itself.
  const patienceMs = /^(?:iframe|document)$/.test(request.headers.get("sec-fetch-dest") ?? "") ? START_TIME_MS : 0;
  try {
    return await computer.keepAwake(async () =>
      toResponse(await forward(await connectWithin(patienceMs, awake, request.port, signal))),
    );
  } catch {
    return new Response(`Nothing answers on port ${request.port} of this computer.`, { status: 502 });
  }
}

async function connectWithin(
  durationMs: number,
  { machine }: ComputerAccess["awake"],
  port: number,
  signal: AbortSignal,
): Promise<Socket> {
  const end = Date.now() + durationMs;
  for (;;) {
    try {
      return await machine.connect(port);
    } catch (error) {
      if (signal.aborted || Date.now() >= end) throw error;
    }
    await wait(RETRY_MS);
  }
}

function toResponse(response: IncomingMessage): Response {
  const headers = headersOf(response);
  const cookies = headers.getSetCookie();
  const policy = headers.get("content-security-policy");
  for (const name of [...HOP_BY_HOP_HEADERS, "x-frame-options", "set-cookie"]) headers.delete(name);
  for (const cookie of cookies) headers.append("set-cookie", cookieForFrames(cookie));
  if (policy) headers.set("content-security-policy", policy.replace(/frame-ancestors[^;,]*;?/gi, ""));
  return responseOf(response, headers);
}

/** Browsers accept a cookie in a cross-site iframe only if it is SameSite=None, Secure and Partitioned. */
function cookieForFrames(cookie: string): string {
  return `${cookie.replace(/; *(samesite=[^;]*|secure|partitioned)(?=;|$)/gi, "")}; SameSite=None; Secure; Partitioned`;
}

/** Forwards an upgrade request to a port and pipes the two sockets together. */
export async function proxyUpgrade(
  { computer, awake }: ComputerAccess,
  { port, method, path, headers }: PortRequest,
  socket: Duplex,
  head: Buffer,
): Promise<void> {
  computer.resetIdleTimeout();
  const inside = await awake.machine.connect(port);
  const lines = [`${method} ${path} HTTP/1.1`, ...[...headers].map(([name, value]) => `${name}: ${value}`)];
  inside.write(`${lines.join("\r\n")}\r\n\r\n`);
  inside.write(head);
  await Promise.all([pipeline(socket, inside), pipeline(inside, socket)]);
}
