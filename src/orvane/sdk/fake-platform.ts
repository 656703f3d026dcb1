import { configureZendrel } from "./configuration";

export interface SentRequest {
  readonly method: string;
  readonly path: string;
  readonly headers: Headers;
  readonly body: unknown;
}

type Reply = Response | Error;

/** A fake platform for tests. It records requests and returns `replies` in order, repeating the last one. */
export function fakePlatform(...replies: ((request: SentRequest) => Reply | Promise<Reply>)[]) {
  const requests: SentRequest[] = [];
  const errors: Error[] = [];
  configureZendrel({
    backendUrl: "https://platform.test/v1",
    getToken: async () => "secret",
    clientSource: "zoravar",
    onError: (error) => void errors.push(error),
    async fetch(target, { method = "GET", headers, body, signal } = {}) {
      const path = String(target).replace("https://platform.test/v1", "");
      const request = { method, path, headers: new Headers(headers), body: readBody(body) };
      requests.push(request);
      const reply = replies[Math.min(requests.length, replies.length) - 1];
      const response = await Promise.race([reply?.(request) ?? json({}), abortReason(signal)]);
      if (response instanceof Error) throw response;
      return response.clone();
    },
  });
  return { requests, errors, routes: () => requests.map(({ method, path }) => `${method} ${path}`) };
}

export function json(body: unknown, status = 200): Response {
  return Response.json(body, { status });
}

function readBody(body: BodyInit | null | undefined): unknown {
  return typeof body === "string" ? JSON.parse(body) : body;
}

function abortReason(signal: AbortSignal | null | undefined): Promise<Error> {
  return new Promise((resolve) => signal?.addEventListener("abort", () => resolve(signal.reason)));
}
