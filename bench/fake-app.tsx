import "@/ui/page.css";
import { createRoot } from "react-dom/client";
import { MainScreen } from "@/frame/main-screen";
import type { Bot } from "@/lib/records/bot";
import type { Group } from "@/lib/records/group";
import type { ChatMessage } from "@/lib/records/message";
import type { StreamFrame } from "@/lib/records/stream-frame";
import { AppStoreProvider } from "@/store";
import { fakeText } from "@/store/fake-records";

export interface FakeApp {
  readonly container: HTMLElement;
  /** Creates the next response of each route in advance, so that measured times do not include copying its body. */
  prepareResponses(): void;
  emit(frame: StreamFrame): void;
  unmount(): void;
}

let emitFrame = (_frame: StreamFrame) => {};

/**
 * Mounts the signed-in app on a fake backend that lists `bots` and `groups`. `responses` has response bodies by
 * route, such as "POST /api/…"; all other requests stay pending.
 */
export async function startFakeApp(
  bots: readonly Bot[],
  responses: Readonly<Record<string, string>> = {},
  groups: readonly Group[] = [],
): Promise<FakeApp> {
  const pending = new Promise<Response>(() => {});
  // Encode the response bodies in advance, so that the measured times do not include it.
  const bodies = new Map(Object.entries(responses).map(([route, text]) => [route, new TextEncoder().encode(text)]));
  const prepared = new Map<string, Response>();
  globalThis.fetch = async (address, { method = "GET" } = {}) => {
    const path = new URL(String(address), location.href).pathname;
    if (path === "/api/bots") return Response.json({ bots, groups });
    const route = `${method} ${path}`;
    const response = prepared.get(route);
    prepared.delete(route);
    if (response) return response;
    const body = bodies.get(route);
    return body === undefined ? pending : new Response(body);
  };
  Object.assign(globalThis, { EventSource: InstantEventSource });
  const container = document.body.appendChild(document.createElement("div"));
  container.style.height = "100%";
  const root = createRoot(container);
  root.render(
    <AppStoreProvider>
      <MainScreen />
    </AppStoreProvider>,
  );
  while (!container.querySelector("[role=log]")) await new Promise((resolve) => setTimeout(resolve, 10));
  return {
    container,
    prepareResponses() {
      for (const [route, body] of bodies) prepared.set(route, new Response(body));
    },
    emit: (frame) => emitFrame(frame),
    unmount() {
      root.unmount();
      container.remove();
    },
  };
}

const REPLY_TEXT = "An answer says a little more than that, and so it takes a few lines to read all of it. "
  .repeat(5)
  .trim();

/** Resolves after the tasks that are already queued on the page have run. */
export function waitForTasks(): Promise<void> {
  return new Promise((resolve) => {
    const { port1, port2 } = new MessageChannel();
    port1.onmessage = () => resolve();
    port2.postMessage(null);
  });
}

/** Resolves after the next frame and the tasks that it queued. */
export async function waitForPaint(): Promise<void> {
  await new Promise(requestAnimationFrame);
  await waitForTasks();
}

/** Alternating user and bot messages. */
export function fakeMessages(count: number, name = "m"): readonly ChatMessage[] {
  return Array.from({ length: count }, (_, index) =>
    fakeText(`${name}${index}`, {
      role: index % 2 ? "bot" : "user",
      text: index % 2 ? `${index}. ${REPLY_TEXT}` : `Question ${index}, in some words that fill a line`,
      parentId: index ? `${name}${index - 1}` : null,
    }),
  );
}

class InstantEventSource {
  onmessage: ((event: { data: string; lastEventId: string }) => void) | undefined;

  readonly #pings = setInterval(() => emitFrame({ kind: "ping", at: Date.now() }), 10_000);

  constructor() {
    emitFrame = (frame) => this.onmessage?.({ data: JSON.stringify({ ...frame, cursor: "1" }), lastEventId: "1" });
    queueMicrotask(() => emitFrame({ kind: "hello", resumed: false }));
  }

  close(): void {
    clearInterval(this.#pings);
  }
}
