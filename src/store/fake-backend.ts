import { vi } from "vitest";
import type { Bot } from "@/lib/records/bot";
import type { StreamFrame } from "@/lib/records/frame";
import type { TextMessage } from "@/lib/records/message";
import type { Task } from "@/lib/records/task";

export interface FakeRequest {
  /** Such as "POST /api/bots/b1/messages". */
  readonly route: string;
  readonly body: Readonly<Record<string, unknown>>;
  answer(json: object, status?: number): void;
}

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

  tell(frame: StreamFrame, cursor = "1"): void {
    this.onmessage?.({ data: JSON.stringify({ ...frame, cursor }), lastEventId: cursor });
  }
}

/** The backend of a test: requests wait until the test answers them, and frames come when it tells them. */
export function installFakeBackend() {
  const requests: FakeRequest[] = [];
  FakeEventSource.opened = [];
  vi.stubGlobal("EventSource", FakeEventSource);
  vi.stubGlobal("fetch", (address: string, { method = "GET", body }: RequestInit = {}) => {
    return new Promise<Response>((resolve) => {
      requests.push({
        route: `${method} ${address}`,
        body: JSON.parse(typeof body === "string" ? body : "{}"),
        answer: (json, status = 200) => resolve(new Response(JSON.stringify(json), { status })),
      });
    });
  });

  return {
    requests,
    source() {
      const source = FakeEventSource.opened.at(-1);
      if (!source) throw new Error("The event stream was not opened");
      return source;
    },
    /** Takes the oldest request that waits for this route. */
    async take(route: string): Promise<FakeRequest> {
      return vi.waitFor(() => {
        const request = requests.find((candidate) => candidate.route.startsWith(route));
        if (!request) throw new Error(`${route} was not asked, only ${requests.map((other) => other.route)}`);
        requests.splice(requests.indexOf(request), 1);
        return request;
      });
    },
  };
}

export function fakeTask(threadId: string, fields: Partial<Task> = {}): Task {
  return { threadId, title: threadId, createdAt: 1, updatedAt: 1, busy: false, activity: "idle", ...fields };
}

export function fakeBot(id: string, fields: Partial<Bot> = {}): Bot {
  return {
    id,
    threadId: `${id}-t1`,
    tasks: [fakeTask(`${id}-t1`), fakeTask(`${id}-t2`)],
    projects: [],
    name: id,
    title: "",
    description: "",
    color: "green",
    mascotBody: "blob",
    mascotStyle: null,
    mascotExpression: null,
    mascotProp: null,
    avatarUrl: null,
    modelSelection: { instanceId: "orvane", model: "m1" },
    composio: true,
    browser: true,
    approvalMode: "ask",
    autoApprove: false,
    alwaysAllow: [],
    approvalRules: {},
    notifications: true,
    speakReplies: false,
    keepGoing: false,
    unread: false,
    busy: false,
    activity: "idle",
    createdAt: 1,
    messages: [],
    activeLeafId: null,
    hasMore: false,
    ...fields,
  };
}

export function fakeText(id: string, fields: Partial<TextMessage> = {}): TextMessage {
  return { id, role: "bot", kind: "text", text: id, at: 1, parentId: null, ...fields };
}
