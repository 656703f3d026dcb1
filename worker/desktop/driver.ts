import { spawn } from "node:child_process";
import { createInterface } from "node:readline";
import { tryParseJson } from "@shared/values/try-parse-json";
import { z } from "zod";
import { ToolError } from "../tools/tool";

export interface Point {
  readonly x: number;
  readonly y: number;
}

export interface Rectangle extends Point {
  readonly w: number;
  readonly h: number;
}

export interface DesktopWindow extends Rectangle {
  readonly id: number;
  readonly title: string;
  /** The name of the program that owns the window. */
  readonly app: string;
  readonly process: number;
  readonly isFocused: boolean;
}

export interface Control extends Rectangle {
  readonly id: number;
  readonly role: string;
  readonly name: string;
  readonly value: string;
  readonly enabled: boolean;
}

export interface TextLine extends Rectangle {
  readonly text: string;
}

/** The driver's requests. All positions are in physical screen pixels. */
interface Requests {
  readonly displays: object;
  /** Takes a screenshot of an area, scaled down to at most `maxWidth` by `maxHeight`. */
  readonly capture: Rectangle & { readonly maxWidth: number; readonly maxHeight: number };
  readonly readText: Rectangle;
  readonly windows: object;
  readonly focusWindow: { readonly window: number };
  readonly controls: { readonly window: number };
  readonly press: { readonly control: number };
  readonly setValue: { readonly control: number; readonly text: string };
  readonly focusControl: { readonly control: number };
  /** Moves the pointer along the points. With a button, presses it at the first point and releases it at the last. */
  readonly pointer: {
    readonly points: readonly Point[];
    readonly button?: "left" | "right" | "middle";
    readonly clicks?: number;
  };
  /** Scrolls; down if `dy` is positive. */
  readonly scroll: Point & { readonly dx: number; readonly dy: number };
  readonly typeText: { readonly text: string };
  /** Presses the keys together. */
  readonly keys: { readonly keys: readonly string[] };
  /** Releases all keys and buttons that are held down. */
  readonly release: object;
  readonly apps: object;
  readonly launch: { readonly target: string; readonly args: string };
  /** Returns the granted permissions. With `asks`, the system asks the user for missing ones. */
  readonly permissions: { readonly asks: boolean };
}

interface Results {
  /** The displays, primary first. */
  readonly displays: readonly Rectangle[];
  /** `image` is a JPEG file in base64. */
  readonly capture: { readonly image: string; readonly width: number; readonly height: number };
  readonly readText: readonly TextLine[];
  /** The windows, front to back. */
  readonly windows: readonly DesktopWindow[];
  /** The controls of a window. Their ids are valid until the next list. */
  readonly controls: readonly Control[];
  /** The installed apps. `target` is the argument for `launch`. */
  readonly apps: readonly { readonly name: string; readonly target: string }[];
  readonly permissions: { readonly screenRecording: boolean; readonly accessibility: boolean };
  readonly focusWindow: object;
  readonly press: object;
  readonly setValue: object;
  readonly focusControl: object;
  readonly pointer: object;
  readonly scroll: object;
  readonly typeText: object;
  readonly keys: object;
  readonly release: object;
  readonly launch: object;
}

const area = { x: z.number(), y: z.number(), w: z.number(), h: z.number() };
const done = z.object({});

const RESULTS: { readonly [Kind in keyof Results]: z.ZodType<Results[Kind]> } = {
  displays: z.array(z.object(area)).min(1),
  capture: z.object({ image: z.string(), width: z.number(), height: z.number() }),
  readText: z.array(z.object({ ...area, text: z.string() })),
  /** The windows, front to back. */
  windows: z.array(
    z.object({
      ...{ ...area, id: z.number(), title: z.string(), app: z.string(), process: z.number(), isFocused: z.boolean() },
    }),
  ),
  controls: z.array(
    z.object({
      ...{ ...area, id: z.number(), role: z.string(), name: z.string(), value: z.string(), enabled: z.boolean() },
    }),
  ),
  apps: z.array(z.object({ name: z.string(), target: z.string() })),
  permissions: z.object({ screenRecording: z.boolean(), accessibility: z.boolean() }),
  ...{ focusWindow: done, press: done, setValue: done, focusControl: done, pointer: done, scroll: done },
  ...{ typeText: done, keys: done, release: done, launch: done },
};

/** Reads and controls the desktop. Failed requests reject with a `ToolError`. */
export interface Driver {
  request<Kind extends keyof Requests>(kind: Kind, parameters: Requests[Kind]): Promise<Results[Kind]>;
  close(): void;
}

const responseSchema = z.object({ id: z.number(), result: z.unknown().optional(), error: z.string().optional() });

type Response = z.infer<typeof responseSchema>;

const TIMEOUT_MS = 15_000;

interface DriverProgram {
  readonly program: string;
  readonly parameters: readonly string[];
  readonly env: NodeJS.ProcessEnv;
}

/**
 * Starts the driver's program. Requests and responses are lines of JSON. The program exits when its standard input
 * closes, and then releases all keys and buttons.
 */
export function startDriver({ program, parameters, env }: DriverProgram, ended: () => void): Driver {
  const child = spawn(program, parameters, { env, stdio: ["pipe", "pipe", "ignore"], windowsHide: true });
  const waiting = new Map<number, (response: Response) => void>();
  let lastId = 0;
  const end = () => {
    for (const [id, settle] of waiting) settle({ id, error: "The desktop driver has ended" });
    ended();
  };
  child.stdin.on("error", () => {}); // The program has already exited.
  child.once("error", end);
  child.once("exit", end);
  createInterface({ input: child.stdout }).on("line", (line) => {
    const { data } = responseSchema.safeParse(tryParseJson(line));
    if (data) waiting.get(data.id)?.(data);
  });
  return {
    async request(kind, parameters) {
      const id = ++lastId;
      const answered = new Promise<Response>((resolve) => waiting.set(id, resolve));
      const timer = setTimeout(() => waiting.get(id)?.({ id, error: "The desktop did not respond" }), TIMEOUT_MS);
      child.stdin.write(`${JSON.stringify({ ...parameters, id, kind })}\n`);
      const { result, error } = await answered;
      clearTimeout(timer);
      waiting.delete(id);
      if (error !== undefined) throw new ToolError("FAILED", error, "unknown");
      return RESULTS[kind].parse(result);
    },
    close: () => child.stdin.end(),
  };
}
