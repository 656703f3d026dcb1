import { type IncomingMessage, request as sendRequest } from "node:http";
import type { Socket } from "node:net";
import { type Duplex, Readable } from "node:stream";
import { pipeline } from "node:stream/promises";
import type { Entered } from "./door";
import { headersOf } from "./sockets";

/** These belong to one connection and are never passed on. */
const OF_THE_CONNECTION = [
  "connection",
  "expect",
  "keep-alive",
  "proxy-connection",
  "te",
  "transfer-encoding",
  "upgrade",
];

/** What is asked of the program that listens on a port of a computer. */
export interface PortRequest {
  readonly port: number;
  readonly method: string;
  /** With the query. */
  readonly path: string;
  readonly headers: Headers;
}

/** Passes a request on to a port and streams the answer back, fit to stand in a frame of the app's page. */
export async function fetchFromPort(
  { computer, awake }: Entered,
  asked: PortRequest,
  { body, signal }: Pick<Request, "body" | "signal">,
): Promise<Response> {
  const ask = (socket: Socket) =>
    new Promise<IncomingMessage>((resolve, reject) => {
      const { method, path, headers } = asked;
      for (const name of OF_THE_CONNECTION) headers.delete(name);
      const passed = sendRequest({
        createConnection: () => socket,
        method,
        path,
        headers: Object.fromEntries(headers),
        signal,
      });
      passed.once("response", resolve);
      passed.on("error", reject);
      if (body) pipeline(body, passed).catch(reject);
      else passed.end();
    });
  try {
    return await computer.keepAwake(async () => toResponse(await ask(await awake.machine.connect(asked.port))));
  } catch {
    return new Response(`Nothing answers on port ${asked.port} of this computer.`, { status: 502 });
  }
}

function toResponse(answer: IncomingMessage): Response {
  const headers = headersOf(answer);
  const cookies = headers.getSetCookie();
  const policy = headers.get("content-security-policy");
  for (const name of [...OF_THE_CONNECTION, "x-frame-options", "set-cookie"]) headers.delete(name);
  for (const cookie of cookies) headers.append("set-cookie", cookieForFrames(cookie));
  if (policy) headers.set("content-security-policy", policy.replace(/frame-ancestors[^;,]*;?/gi, ""));
  const { statusCode: status = 502 } = answer;
  const hasNoBody = status === 204 || status === 205 || status === 304;
  return new Response(hasNoBody ? null : (Readable.toWeb(answer) as ReadableStream), { status, headers });
}

/** In a frame of another site, browsers keep a cookie only when it says that it belongs to that frame's place. */
function cookieForFrames(cookie: string): string {
  return `${cookie.replace(/; *(samesite=[^;]*|secure|partitioned)(?=;|$)/gi, "")}; SameSite=None; Secure; Partitioned`;
}

/** Joins a socket that asks for an upgrade with a port, byte for byte. */
export async function joinWithPort(
  { computer, awake }: Entered,
  { port, method, path, headers }: PortRequest,
  socket: Duplex,
  head: Buffer,
): Promise<void> {
  computer.touch();
  const inside = await awake.machine.connect(port);
  const lines = [`${method} ${path} HTTP/1.1`, ...[...headers].map(([name, value]) => `${name}: ${value}`)];
  inside.write(`${lines.join("\r\n")}\r\n\r\n`);
  inside.write(head);
  await Promise.all([pipeline(socket, inside), pipeline(inside, socket)]);
}
