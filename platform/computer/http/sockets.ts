import { type IncomingMessage, STATUS_CODES } from "node:http";
import { type Duplex, Readable } from "node:stream";

export function headersOf({ rawHeaders }: IncomingMessage): Headers {
  const headers = new Headers();
  for (let index = 0; index < rawHeaders.length; index += 2) {
    headers.append(rawHeaders[index] ?? "", rawHeaders[index + 1] ?? "");
  }
  return headers;
}

/** Wraps an incoming HTTP response; its body is streamed. */
export function responseOf(response: IncomingMessage, headers = headersOf(response)): Response {
  const { statusCode: status = 502 } = response;
  const hasNoBody = status === 204 || status === 205 || status === 304;
  return new Response(hasNoBody ? null : (Readable.toWeb(response) as ReadableStream), { status, headers });
}

export function rejectUpgrade(socket: Duplex, status: number): void {
  socket.end(`HTTP/1.1 ${status} ${STATUS_CODES[status]}\r\nconnection: close\r\n\r\n`);
}
