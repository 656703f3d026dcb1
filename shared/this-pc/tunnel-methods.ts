import { z } from "zod";
import { PROCESS_TOOLS } from "./process-tools";
import type { TunnelCapability } from "./tunnel-protocol";

/** What the worker can be asked to do, with the schema of each method's arguments. Paths are absolute. */
export const TUNNEL_METHODS = {
  "fs.read": z.object({
    path: z.string(),
    encoding: z.enum(["utf-8", "base64"]).default("utf-8"),
    /** In bytes. */
    offset: z.number().int().min(0).default(0),
    /** In bytes; without it, the rest of the file. */
    length: z.number().int().min(0).optional(),
  }),
  /** Creates missing folders. The file is replaced as a whole or not at all. */
  "fs.write": z.object({
    path: z.string(),
    content: z.string(),
    encoding: z.enum(["utf-8", "base64"]).default("utf-8"),
  }),
  "fs.list": z.object({ path: z.string() }),
  "fs.stat": z.object({ path: z.string() }),
  /** Deletes a file, or a folder with its contents. */
  "fs.delete": z.object({ path: z.string() }),
  /** Runs a program, without a shell, that ends within about 25 seconds. */
  "shell.exec": z.object({
    command: z.string().min(1),
    args: z.array(z.string()).default([]),
    cwd: z.string(),
  }),
  /** Calls one of the process, browser or desktop tools. Its arguments are the tool's own. */
  "zoravar.cua.call": z.object({ tool: z.string().min(1), args: z.record(z.string(), z.unknown()).default({}) }),
} as const;

export type TunnelMethod = keyof typeof TUNNEL_METHODS;

export function isTunnelMethod(name: string): name is TunnelMethod {
  return Object.hasOwn(TUNNEL_METHODS, name);
}

const fileStat = z.object({
  kind: z.enum(["file", "folder", "other"]),
  /** In bytes; 0 for folders. */
  size: z.number(),
  /** In milliseconds since the epoch. */
  modifiedAt: z.number(),
});

/** The results of the file and command methods. */
export const TUNNEL_RESULTS = {
  /** `size` is the whole file's, in bytes. */
  "fs.read": z.object({ content: z.string(), encoding: z.enum(["utf-8", "base64"]), size: z.number() }),
  "fs.write": z.object({ size: z.number() }),
  /** Sorted by name. Links are listed as what they point to. */
  "fs.list": z.object({ entries: z.array(fileStat.extend({ name: z.string() })) }),
  "fs.stat": fileStat,
  "fs.delete": z.object({}),
  "shell.exec": z.object({
    stdout: z.string(),
    stderr: z.string(),
    /** Null if a signal ended the program. */
    exitCode: z.number().nullable(),
    /** True if the program took too long and was ended. */
    timedOut: z.boolean().default(false),
    /** True if only the last part of the output is here. */
    truncated: z.boolean().default(false),
  }),
} as const;

export type TunnelResult<Method extends keyof typeof TUNNEL_RESULTS> = z.infer<(typeof TUNNEL_RESULTS)[Method]>;

/** The capability that a call needs; undefined if being paired is enough, as for the bot's own browser. */
export function neededCapability(method: TunnelMethod, tool = ""): TunnelCapability | undefined {
  if (method.startsWith("fs.")) return "filesystem";
  if (method === "shell.exec" || Object.hasOwn(PROCESS_TOOLS, tool)) return "shell";
  return tool.startsWith("browser_") || tool === "action_log" ? undefined : "zoravar";
}
