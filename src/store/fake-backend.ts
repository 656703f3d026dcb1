import { vi } from "vitest";
import { ATTEMPT_HEADER } from "@/lib/local-api/local-api";
import { shownNotices } from "@/lib/notices/notices";
import type { StreamFrame } from "@/lib/records/stream-frame";

export { fakeBot, fakeEngine, fakeGroup, fakeTask, fakeText } from "./fake-records";

export interface FakeRequest {
  /** Method and path, such as "POST /api/bots/b1/messages". */
  readonly route: string;
  readonly body: Readonly<Record<string, unknown>>;
  readonly attemptId: string | null;
  respond(json: object, status?: number): void;
}

const EMPTY_LISTS: Readonly<Record<string, object>> = {
  "/api/computers/running": { computers: [] },
  "/api/routines": { routines: [], runs: [] },
  "/api/webhooks": { webhooks: [], ingress: null },
};

export class FakeEventSource {
  static opened: FakeEventSource[] = [];
  onopen: (() => void) | null = null;
  onerror: (() => void) | null = null;
  onmessage: ((event: { data: string; lastEventId: string }) => void) | null = null;
  isClosed = false;
  readonly url: string;

  constructor(url: string) {
    this.url = url;
    FakeEventSource.opened.push(this);
  }

  close(): void {
    this.isClosed = true;
  }

  emit(frame: StreamFrame, cursor = "1"): void {
    this.onmessage?.({ data: JSON.stringify({ ...frame, cursor }), lastEventId: cursor });
  }
}

/** Installs a fake backend: requests stay pending until the test responds, and the test emits the stream's frames. */
export function installFakeBackend() {
  const requests: FakeRequest[] = [];
  /** Ids of the threads that the store refreshed. These requests get an immediate empty response. */
  const refreshedThreads: string[] = [];
  FakeEventSource.opened = [];
  vi.stubGlobal("EventSource", FakeEventSource);
  vi.stubGlobal("fetch", (address: string, { method = "GET", body, headers }: RequestInit = {}) => {
    const threadId = /^\/api\/threads\/([^/]+)\/messages$/.exec(address)?.[1];
    if (threadId) {
      refreshedThreads.push(threadId);
      return Promise.resolve(Response.json({}));
    }
    const empty = EMPTY_LISTS[address];
    if (empty && method === "GET") return Promise.resolve(Response.json(empty));
    return new Promise<Response>((resolve) => {
      requests.push({
        route: `${method} ${address}`,
        body: JSON.parse(typeof body === "string" ? body : "{}"),
        attemptId: new Headers(headers).get(ATTEMPT_HEADER),
        respond: (json, status = 200) => resolve(new Response(JSON.stringify(json), { status })),
      });
    });
  });

  return {
    requests,
    refreshedThreads,
    source() {
      const source = FakeEventSource.opened.at(-1);
      if (!source) throw new Error("The event stream was not opened");
      return source;
    },
    /** Waits for the oldest pending request that starts with `route` and removes it from the list. */
    async take(route: string): Promise<FakeRequest> {
      return vi.waitFor(() => {
        const request = requests.find((candidate) => candidate.route.startsWith(route));
        if (!request) throw new Error(`${route} was not requested; pending: ${requests.map((other) => other.route)}`);
        requests.splice(requests.indexOf(request), 1);
        return request;
      });
    },
  };
}

/** The text of the newest error notice. */
export function shownError(): string | undefined {
  return shownNotices.get().notices.findLast(({ isError }) => isError)?.text;
}
