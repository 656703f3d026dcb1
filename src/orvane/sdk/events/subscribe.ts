import type { RuntimeClient } from "../runtime/runtime-client";
import { type HubOptions, type RuntimeHub, type RuntimeSubscriber, runtimeEventHub } from "./event-hub";

export interface RuntimeSubscription {
  close(): void;
}

export interface SubscribeOptions extends RuntimeSubscriber, HubOptions {
  readonly client: RuntimeClient;
  /** Closes the subscription when it stops. */
  readonly signal?: AbortSignal | undefined;
}

/** One hub, and so one event stream, for each runtime, however many subscribe. */
const runtimeHubRegistry = new WeakMap<RuntimeClient, RuntimeHub>();

/**
 * Subscribes to everything that happens in a runtime from now on, of all its sessions. The options of the hub count
 * only for the first subscriber.
 */
export function subscribeRuntimeEvents({ client, signal, ...options }: SubscribeOptions): RuntimeSubscription {
  const { onEvent, onGapRehydrate, onParked } = options;
  const subscriber: RuntimeSubscriber = { onEvent, onGapRehydrate, onParked };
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

/** Connects to the events of a runtime that is known to run, if they are subscribed to and the connection was lost. */
export function reconnectRuntimeEvents(client: RuntimeClient): void {
  runtimeHubRegistry.get(client)?.hurry();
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
