import type { BridgePlan, MemberSpec } from "./bridge-plan";

/**
 * The functions in this module are serialised into the page and run before its own scripts, so they must not reference
 * anything but their arguments.
 */

/** A message from the page to the shell. */
export type FromPage =
  | { readonly kind: "invoke"; readonly id: number; readonly channel: string; readonly parameters: readonly unknown[] }
  | { readonly kind: "send"; readonly channel: string; readonly parameters: readonly unknown[] }
  | { readonly kind: "path"; readonly id: number }
  | { readonly kind: "link"; readonly address: string }
  | { readonly kind: "place" };

/** A message from the shell to the page. */
export type ToPage =
  | { readonly kind: "response"; readonly id: number; readonly value?: unknown }
  | { readonly kind: "error"; readonly id: number; readonly message: string }
  | { readonly kind: "event"; readonly channel: string; readonly payload?: unknown };

interface Carrier {
  orvaneDeliver(message: ToPage): void;
  orvaneFile(id: number): File | undefined;
}

/**
 * Relays messages between the page and the shell. It runs in an isolated world, which page scripts cannot reach and
 * which alone has the DevTools binding. It does nothing in iframes or on other origins. The page's messages arrive as
 * DOM events, which are synchronous, so those sent during `beforeunload` still reach the shell.
 */
export function relayMessages({ origin, binding }: { origin: string; binding: string }): void {
  if (window !== window.top || location.origin !== origin) return;
  const world = globalThis as unknown as Carrier & Record<string, (text: string) => void>;
  const { port1: inside, port2: outside } = new MessageChannel();
  const files = new Map<number, File>();

  const post = (message: FromPage) => world[binding]?.(JSON.stringify(message));
  window.addEventListener("orvane-bridge", (event) => {
    if (!(event instanceof CustomEvent)) return;
    const { detail } = event;
    if (typeof detail === "string") return world[binding]?.(detail);
    files.set(detail.id, detail.file);
    post({ kind: "path", id: detail.id });
  });
  world.orvaneDeliver = (message) => {
    if (message.kind === "response") files.delete(message.id);
    inside.postMessage(message);
  };
  world.orvaneFile = (id) => files.get(id);
  window.postMessage("orvane-bridge", origin, [outside]);

  const openOutside = (event: MouseEvent) => {
    const link = event.composedPath().find((target) => target instanceof HTMLAnchorElement);
    const wantsWindow = link?.target === "_blank" || event.ctrlKey || event.metaKey || event.button === 1;
    if (event.defaultPrevented || !link?.href || !wantsWindow) return;
    event.preventDefault();
    post({ kind: "link", address: link.href });
  };
  window.addEventListener("click", openOutside);
  window.addEventListener("auxclick", openOutside);

  let place = "";
  let pollPause = 500;
  const checkPlace = () => {
    const now = [screenX, screenY, outerWidth, outerHeight].join();
    pollPause = now === place ? Math.min(pollPause * 1.1, 2000) : 500;
    if (now !== place) post({ kind: "place" });
    place = now;
  };
  window.addEventListener("resize", checkPlace);
  // Report the position before closing, so that a window closed right after a move reopens there.
  window.addEventListener("beforeunload", checkPlace);
  // Poll the position: browsers fire no event when a window is moved. Poll less while it stays where it is.
  setTimeout(function poll() {
    checkPlace();
    setTimeout(poll, pollPause);
  }, pollPause);
}

/** Builds the bridge object from its plan and exposes it as a global. */
export function publishBridge({ origin, name, plan }: { origin: string; name: string; plan: BridgePlan }): void {
  if (window !== window.top || location.origin !== origin) return;
  const waiting = new Map<number, { resolve: (value: unknown) => void; reject: (error: Error) => void }>();
  const listeners = new Map<string, Set<(payload: unknown) => void>>();
  let lastId = 0;

  window.addEventListener("message", function connect(event) {
    if (event.data !== "orvane-bridge" || event.source !== window) return;
    event.stopImmediatePropagation();
    window.removeEventListener("message", connect);
    const [port] = event.ports;
    if (port) port.onmessage = ({ data }) => receive(data);
  });
  window.open = (address = "") => {
    send({ kind: "link", address: new URL(address, location.href).href });
    return null;
  };
  Object.defineProperty(window, name, { value: buildMembers(plan), enumerable: true });

  /** Sends JSON text, since cloning a large object between worlds takes many times longer. A `File` must be cloned. */
  function send(message: object): void {
    // A replacer makes serialising several times slower, so it is passed only when needed.
    const detail = "file" in message ? message : JSON.stringify(message, holdsBytes(message) ? bytesAsText : undefined);
    window.dispatchEvent(new CustomEvent("orvane-bridge", { detail }));
  }

  function holdsBytes(value: unknown): boolean {
    if (typeof value !== "object" || value === null) return false;
    return value instanceof Uint8Array || Object.values(value).some(holdsBytes);
  }

  function bytesAsText(_key: string, value: unknown): unknown {
    if (!(value instanceof Uint8Array)) return value;
    const parts: string[] = [];
    for (let at = 0; at < value.length; at += 8192) parts.push(String.fromCharCode(...value.subarray(at, at + 8192)));
    return { "orvane:bytes": btoa(parts.join("")) };
  }

  function receive(message: ToPage): void {
    if (message.kind === "event") {
      for (const listener of [...(listeners.get(message.channel) ?? [])]) listener(message.payload);
      return;
    }
    const call = waiting.get(message.id);
    waiting.delete(message.id);
    if (message.kind === "response") call?.resolve(message.value);
    else call?.reject(new Error(message.message));
  }

  function invoke(message: object): Promise<unknown> {
    return new Promise((resolve, reject) => {
      const id = ++lastId;
      waiting.set(id, { resolve, reject });
      send({ ...message, id });
    });
  }

  function subscribe(
    channel: string,
    pendingChannel: string | undefined,
    listener: (payload: unknown) => void,
  ): () => void {
    // Wrap the listener, so that subscribing the same function twice gives two independent subscriptions.
    const ownListener = (payload: unknown) => listener(payload);
    const others = listeners.get(channel) ?? new Set();
    listeners.set(channel, others.add(ownListener));
    if (pendingChannel) {
      invoke({ kind: "invoke", channel: pendingChannel, parameters: [] }).then(
        (payloads) => {
          for (const payload of [payloads ?? []].flat()) ownListener(payload);
        },
        () => {
          // The shell registered nothing for this channel.
        },
      );
    }
    return () => others.delete(ownListener);
  }

  function buildMembers(members: BridgePlan): object {
    return Object.freeze(
      Object.fromEntries(
        Object.entries(members).map(([member, spec]) => [
          member,
          isMemberSpec(spec) ? buildMember(spec) : buildMembers(spec),
        ]),
      ),
    );
  }

  function isMemberSpec(spec: MemberSpec | BridgePlan): spec is MemberSpec {
    return typeof spec.kind === "string";
  }

  function buildMember(spec: MemberSpec): unknown {
    switch (spec.kind) {
      case "invoke":
        return (...parameters: unknown[]) => invoke({ kind: "invoke", channel: spec.channel, parameters });
      case "send":
        return (...parameters: unknown[]) => send({ kind: "send", channel: spec.channel, parameters });
      case "subscribe":
        return (listener: (payload: unknown) => void) => subscribe(spec.channel, spec.pendingChannel, listener);
      case "serve":
        return (handler: (op: unknown, tokens: unknown) => unknown) =>
          subscribe(spec.channel, undefined, async (request) => {
            const { id, op, tokens } = request as Record<string, unknown>;
            const reply = await (async () => handler(op, tokens))().catch(() => {
              // The shell treats an empty reply as a refusal.
              return null;
            });
            send({ kind: "send", channel: spec.replyChannel, parameters: [id, reply] });
          });
      case "path":
        return (file: unknown) => (file instanceof File ? invoke({ kind: "path", file }) : Promise.resolve(""));
      case "resolve":
        return () => Promise.resolve(spec.result);
      case "return":
        return () => spec.result;
      case "reject":
        return () => Promise.reject(new Error("This window does not offer that"));
      case "value":
        return spec.value;
    }
  }
}
