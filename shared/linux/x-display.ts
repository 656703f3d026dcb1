import { setTimeout as sleep } from "node:timers/promises";
import { ignored } from "@shared/errors/ignored";
import type { Client } from "x11";

const CONNECT_TIMEOUT_MS = 10_000;
const RESPONSE_TIMEOUT_MS = 5000;
const MAP_TIMEOUT_MS = 5000;
const MAP_POLL_MS = 10;
const SUBSTRUCTURE_NOTIFY_AND_REDIRECT = 0x180000;
const UNMAP_NOTIFY = 18;
const CLIENT_MESSAGE = 33;
const FORMAT_32_BIT = 32;
/** Marks a request as the user's own. Window managers may refuse to activate a window for a program. */
const USER_REQUEST = 2;
const MOUSE_BUTTONS = 0x1f00;
const ANY_TYPE = 0;
/** The WM_STATE value of a window that is neither minimised nor withdrawn. */
const NORMAL_STATE = 1;
const MAX_PROPERTY_WORDS = 1024;

/**
 * A connection to the X server, for what browsers do not support: hiding their windows, returning the focus and
 * system-wide hot keys.
 */
export class XDisplay {
  readonly client: Client;
  readonly root: number;
  readonly keycodes: { readonly first: number; readonly count: number };

  private constructor(client: Client, root: number, keycodes: XDisplay["keycodes"]) {
    this.client = client;
    this.root = root;
    this.keycodes = keycodes;
  }

  /** Resolves to undefined if there is no X server, as in a plain Wayland session. */
  static async open(): Promise<XDisplay | undefined> {
    if (process.platform !== "linux" || !process.env.DISPLAY) return undefined;
    const { createClient } = await import("x11");
    return new Promise<XDisplay | undefined>((resolve) => {
      const timer = setTimeout(() => resolve(undefined), CONNECT_TIMEOUT_MS);
      const settle = (display: XDisplay | undefined) => {
        clearTimeout(timer);
        resolve(display);
      };
      const client = createClient((error, display) => {
        const [screen] = display?.screen ?? [];
        if (error || !screen) return settle(undefined);
        const { min_keycode: first, max_keycode: last } = display;
        settle(new XDisplay(client, screen.root, { first, count: last - first + 1 }));
      });
      // The client also emits errors for requests about windows that have just closed; those have no effect here.
      client.on("error", () => settle(undefined));
    }).catch(ignored("DISPLAY does not name an X server"));
  }

  /** Returns the id of the process's oldest window that a window manager handles. */
  async firstWindowOf(pid: number): Promise<number | undefined> {
    const [pidAtom, stateAtom] = await Promise.all([this.#atom("_NET_WM_PID"), this.#atom("WM_STATE")]);
    const found: number[] = [];
    const search = async (parent: number): Promise<void> => {
      const { children } = await awaitReply<{ children: readonly number[] }>((take) =>
        this.client.QueryTree(parent, take),
      );
      const visit = async (window: number) => {
        const [owner, state] = await Promise.all([this.#property(window, pidAtom), this.#property(window, stateAtom)]);
        if (owner === pid && state !== undefined) found.push(window);
        // Window managers reparent a program's window into a frame, one or two levels down.
        else if (owner === undefined) await search(window);
      };
      await Promise.all(children.map((window) => visit(window).catch(ignored("the window is closed"))));
    };
    await search(this.root);
    return found.sort((a, b) => a - b)[0];
  }

  /** Hides a window from the screen, the taskbar and the window switcher. */
  withdraw(window: number): void {
    this.client.UnmapWindow(window);
    const event = Buffer.alloc(32);
    event[0] = UNMAP_NOTIFY;
    event.writeUInt32LE(this.root, 4);
    event.writeUInt32LE(window, 8);
    // A minimised window is already unmapped, so the window manager needs this event to learn that it was withdrawn.
    this.client.SendEvent(this.root, false, SUBSTRUCTURE_NOTIFY_AND_REDIRECT, event);
  }

  /**
   * Shows a withdrawn window. Resolves once the window manager handles it again, because it ignores earlier requests
   * about the window.
   */
  async mapWindow(window: number): Promise<void> {
    this.client.MapWindow(window);
    const stateAtom = await this.#atom("WM_STATE");
    const deadline = Date.now() + MAP_TIMEOUT_MS;
    while ((await this.#property(window, stateAtom)) !== NORMAL_STATE && Date.now() < deadline)
      await sleep(MAP_POLL_MS);
  }

  /** Returns the window that has the focus; undefined if the window manager names none. */
  async activeWindow(): Promise<number | undefined> {
    return (await this.#property(this.root, await this.#atom("_NET_ACTIVE_WINDOW"))) || undefined;
  }

  /** Brings a window to the front and gives it the focus. */
  async activate(window: number): Promise<void> {
    const event = Buffer.alloc(32);
    event[0] = CLIENT_MESSAGE;
    event[1] = FORMAT_32_BIT;
    event.writeUInt32LE(window, 4);
    event.writeUInt32LE(await this.#atom("_NET_ACTIVE_WINDOW"), 8);
    event.writeUInt32LE(USER_REQUEST, 12);
    this.client.SendEvent(this.root, false, SUBSTRUCTURE_NOTIFY_AND_REDIRECT, event);
  }

  /** Returns the id of the process that has opened the window. */
  async processOf(window: number): Promise<number | undefined> {
    return this.#property(window, await this.#atom("_NET_WM_PID"));
  }

  async isMouseButtonPressed(): Promise<boolean> {
    const { keyMask } = await awaitReply<{ keyMask: number }>((take) => this.client.QueryPointer(this.root, take));
    return (keyMask & MOUSE_BUTTONS) !== 0;
  }

  #atom(name: string): Promise<number> {
    return awaitReply((take) => this.client.InternAtom(false, name, take));
  }

  /** Returns the first number of a window property, or undefined if the window does not have it. */
  async #property(window: number, name: number): Promise<number | undefined> {
    const { data } = await awaitReply<{ data: Buffer }>((take) =>
      this.client.GetProperty(0, window, name, ANY_TYPE, 0, MAX_PROPERTY_WORDS, take),
    );
    return data.length >= 4 ? data.readUInt32LE(0) : undefined;
  }
}

/**
 * Promisifies a request to the X server. Rejects after a timeout, because a request about a window that closes may get
 * no response.
 */
export function awaitReply<Result>(
  send: (take: (error: Error | null | undefined, result: Result) => void) => void,
): Promise<Result> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => reject(new Error("The X server did not respond")), RESPONSE_TIMEOUT_MS);
    send((error, result) => {
      clearTimeout(timer);
      if (error) reject(error);
      else resolve(result);
    });
  });
}
