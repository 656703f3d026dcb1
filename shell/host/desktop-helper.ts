import { spawn } from "node:child_process";
import { createInterface } from "node:readline";
import { z } from "zod";

/** A request to a helper program. It is sent with an `id` as one line of JSON on the helper's standard input. */
export type HelperRequest =
  | ({ readonly kind: "grabHotKey" } & SystemHotKey)
  | { readonly kind: "releaseHotKey"; readonly grab: number }
  | {
      readonly kind: "showTray";
      readonly tooltip: string;
      readonly icon: { readonly width: number; readonly height: number /** RGBA, in base64 */; readonly data: string };
      /** The labels; null is a separator. */
      readonly menu: readonly (string | null)[];
    }
  | { readonly kind: "findWindow"; readonly pid: number }
  | { readonly kind: "setWindowVisible"; readonly isVisible: boolean }
  | { readonly kind: "isOnBattery" }
  | { readonly kind: "setAwake"; readonly isAwake: boolean };

/** One line of a helper's output: the result of a request, or a press of its hot key, tray icon or tray menu item. */
const helperEvent = z.discriminatedUnion("kind", [
  z.object({ kind: z.literal("done"), id: z.number(), isDone: z.boolean() }),
  z.object({ kind: z.literal("activated"), id: z.number(), item: z.number().optional() }),
]);
export type HelperEvent = z.infer<typeof helperEvent>;

/** A chord as the operating system's own key code and modifier flags. */
export interface SystemHotKey {
  readonly key: number;
  readonly modifiers: number;
}

interface PendingRequest {
  readonly id: number;
  /** Whether the helper succeeded; also false if the helper has exited. */
  readonly isDone: Promise<boolean>;
}

/**
 * Runs system calls that Node.js does not offer in a separate process, because they may block or crash. The helper
 * exits when its standard input closes, so it never outlives this process.
 */
export class DesktopHelper {
  /** Resolves when the helper has exited or could not start. */
  readonly ended: Promise<void>;
  readonly #write: (line: string) => void;
  readonly #waiting = new Map<number, (isDone: boolean) => void>();
  readonly #listeners = new Map<number, (item: number | undefined) => void>();
  #lastId = 0;
  #hasEnded = false;

  constructor(program: string, parameters: readonly string[]) {
    const child = spawn(program, parameters, { stdio: ["pipe", "pipe", "inherit"], windowsHide: true });
    child.stdin.on("error", () => {}); // The helper has already exited.
    this.#write = (line) => child.stdin.write(`${line}\n`);
    createInterface({ input: child.stdout }).on("line", (line) => {
      const event = readEvent(line);
      if (event) this.#receive(event);
    });
    this.ended = new Promise((resolve) => {
      const end = () => {
        this.#hasEnded = true;
        for (const settle of this.#waiting.values()) settle(false);
        resolve();
      };
      child.once("error", end);
      child.once("close", end);
    });
  }

  request(request: HelperRequest, activated?: (item: number | undefined) => void): PendingRequest {
    const id = ++this.#lastId;
    if (activated) this.#listeners.set(id, activated);
    const isDone = new Promise<boolean>((resolve) => {
      if (this.#hasEnded) return resolve(false);
      this.#waiting.set(id, resolve);
      this.#write(JSON.stringify({ id, ...request }));
    });
    return { id, isDone };
  }

  /**
   * Registers a system-wide hot key. Resolves to the function that releases it, or to undefined if another program has
   * registered it.
   */
  async grabHotKey(chord: SystemHotKey | undefined, pressed: () => void): Promise<(() => void) | undefined> {
    if (!chord) return undefined;
    const { id, isDone } = this.request({ kind: "grabHotKey", ...chord }, pressed);
    const release = () => {
      this.#listeners.delete(id);
      this.request({ kind: "releaseHotKey", grab: id });
    };
    return (await isDone) ? release : undefined;
  }

  #receive(event: HelperEvent): void {
    if (event.kind === "activated") this.#listeners.get(event.id)?.(event.item);
    else {
      this.#waiting.get(event.id)?.(event.isDone);
      this.#waiting.delete(event.id);
    }
  }
}

/** Parses one line of the helper's output. Returns undefined for other output, such as a library's notice. */
function readEvent(line: string): HelperEvent | undefined {
  try {
    return helperEvent.safeParse(JSON.parse(line)).data;
  } catch {
    return undefined;
  }
}
