import type { Accelerator } from "../accelerator";
import type { isChordPressed } from "../chord";
import type { ToPage } from "../in-page";

/** The functions in this module are serialised into pages, so they must not reference anything but their arguments. */

export type FromEmbedded =
  | { readonly kind: "invoke"; readonly id: number; readonly channel: string; readonly parameters: readonly unknown[] }
  | { readonly kind: "shortcut"; readonly accelerator: string };

interface Connection {
  readonly origin: string;
  readonly binding: string;
  readonly startArguments: readonly string[];
  /** Key chords that are sent to the shell instead of the page. */
  readonly chords: readonly (Accelerator & { readonly accelerator: string })[];
}

/** Connects an embedded page to the shell, and runs the application's bridge script with that connection. */
export function connectEmbedded(
  { origin, binding, startArguments, chords }: Connection,
  isPressed: typeof isChordPressed,
  bridgeScript: (shell: object) => void,
): void {
  const world = globalThis as unknown as Record<string, unknown>;
  const isNested = location.ancestorOrigins.contains(origin);
  if (location.origin !== origin || isNested) return;
  const waiting = new Map<number, { resolve: (value: unknown) => void; reject: (error: Error) => void }>();
  const listeners = new Map<string, Set<(payload: unknown) => void>>();
  const post = (message: FromEmbedded) => (world[binding] as (text: string) => void)(JSON.stringify(message));
  let lastId = 0;

  world[`${binding}Deliver`] = (message: ToPage) => {
    if (message.kind === "event") {
      for (const listener of [...(listeners.get(message.channel) ?? [])]) listener(message.payload);
      return;
    }
    const call = waiting.get(message.id);
    waiting.delete(message.id);
    if (message.kind === "response") call?.resolve(message.value);
    else call?.reject(new Error(message.message));
  };

  window.addEventListener("keydown", (event) => {
    const chord = chords.find((candidate) => isPressed(event, candidate));
    if (!chord) return;
    event.preventDefault();
    post({ kind: "shortcut", accelerator: chord.accelerator });
  });
  // Prevent the browser from navigating to a dropped file.
  for (const name of ["dragover", "drop"] as const) {
    window.addEventListener(name, (event) => event.dataTransfer?.types.includes("Files") && event.preventDefault());
  }

  bridgeScript({
    startArguments,
    invoke: (channel: string, ...parameters: unknown[]) =>
      new Promise((resolve, reject) => {
        waiting.set(++lastId, { resolve, reject });
        post({ kind: "invoke", id: lastId, channel, parameters });
      }),
    on(channel: string, listener: (payload: unknown) => void) {
      const ownListener = (payload: unknown) => listener(payload);
      const others = listeners.get(channel) ?? new Set();
      listeners.set(channel, others.add(ownListener));
      return () => others.delete(ownListener);
    },
  });
}

/**
 * Adds a hidden iframe that covers the window, in a shadow root that page scripts cannot reach. It is labelled by
 * `ariaLabel`, because a `title` would show as a tooltip.
 */
export function addFrame(label: string): HTMLIFrameElement {
  const frame = Object.assign(document.createElement("iframe"), { ariaLabel: label, popover: "manual" });
  frame.allow = "local-network-access; loopback-network; local-network; clipboard-write";
  frame.style.cssText = "inset:0;width:100%;height:100%;margin:0;padding:0;border:0;background:transparent";
  const holder = document.createElement("div");
  holder.attachShadow({ mode: "closed" }).append(frame);
  // The page listens for "toggle" events to move its notices above the iframe. Dispatch them again on the outer
  // element, because they do not leave the shadow root.
  frame.addEventListener("toggle", () => holder.dispatchEvent(new Event("toggle")));
  document.documentElement.append(holder);
  return frame;
}
