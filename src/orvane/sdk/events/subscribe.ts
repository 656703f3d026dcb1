import type { RuntimeClient } from "../runtime/runtime-client";
import { type HubOptions, type RuntimeHub, type RuntimeSubscriber, runtimeEventHub } from "./event-hub";

export interface RuntimeSubscription {
  close(): void;
}

export interface SubscribeOptions extends RuntimeSubscriber, HubOptions {
  readonly client: RuntimeClient;
  /** Closes the subscription when it aborts. */
  readonly signal?: AbortSignal | undefined;
}

/** The event hub of each runtime. All subscribers of a runtime share one hub, and so one connection. */
const runtimeHubRegistry = new WeakMap<RuntimeClient, RuntimeHub>();

/** Subscribes to the future events of all sessions in a runtime. Only the first subscriber's hub options apply. */
export function subscribeRuntimeEvents({ client, signal, ...options }: SubscribeOptions): RuntimeSubscription {
  const { onEvent, onDisconnect, onGapRehydrate, onParked } = options;
  const subscriber: RuntimeSubscriber = { onEvent, onDisconnect, onGapRehydrate, onParked };
  const hub = joinHub(client, options, subscriber);
  const close = () => {
    signal?.removeEventListener("abort", close);
    if (!hub.subscribers.delete(subscriber) || hub.subscribers.size > 0) return;
    hub.teardown();
    if (runtimeHubRegistry.get(client) === hub) runtimeHubRegistry.delete(client);
  };
  if (signal?.aborted) close();
  else signal?.addEventListener("abort", close);
  return { close };
}

/** Reconnects a lost event stream without waiting for the backoff. Call it when the runtime is known to be running. */
export function reconnectRuntimeEvents(client: RuntimeClient): void {
  runtimeHubRegistry.get(client)?.retryNow();
}

function joinHub(client: RuntimeClient, options: HubOptions, subscriber: RuntimeSubscriber): RuntimeHub {
  const known = runtimeHubRegistry.get(client);
  if (known) {
    known.subscribers.add(subscriber);
    return known;
  }
  const hub = runtimeEventHub(client, options, new Set([subscriber]));
  runtimeHubRegistry.set(client, hub);
  return hub;
}
