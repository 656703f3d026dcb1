import { z } from "zod";
import { PROCESS_TOOLS } from "./process-tools";
import type { TunnelCapability } from "./tunnel-protocol";

/**
 * The methods that the platform can call on the worker, with the schema of each method's arguments. Paths are absolute.
 */
export const TUNNEL_METHODS = {
  "fs.read": z.object({
    path: z.string(),
    encoding: z.enum(["utf-8", "base64"]).default("utf-8"),
    /** The position of the first byte to read. */
    offset: z.number().int().min(0).default(0),
    /** The number of bytes to read; by default, the rest of the file. */
    length: z.number().int().min(0).optional(),
  }),
  /** Writes a file, replacing it either completely or not at all. Missing folders are created. */
  "fs.write": z.object({
    path: z.string(),
    content: z.string(),
    encoding: z.enum(["utf-8", "base64"]).default("utf-8"),
  }),
  "fs.list": z.object({ path: z.string() }),
  "fs.stat": z.object({ path: z.string() }),
  /** Deletes a file, or a folder with its contents. */
  "fs.delete": z.object({ path: z.string() }),
  /** Runs a program without a shell. It must end within about 25 seconds. */
  "shell.exec": z.object({
    command: z.string().min(1),
    args: z.array(z.string()).default([]),
    cwd: z.string(),
  }),
  /** Calls one of the process, browser or desktop tools. `args` are the arguments of that tool. */
  "zoravar.cua.call": z.object({ tool: z.string().min(1), args: z.record(z.string(), z.unknown()).default({}) }),
} as const;

export type TunnelMethod = keyof typeof TUNNEL_METHODS;

export function isTunnelMethod(name: string): name is TunnelMethod {
  return Object.hasOwn(TUNNEL_METHODS, name);
}

const fileStat = z.object({
  kind: z.enum(["file", "folder", "other"]),
  /** The file's size in bytes; 0 for folders. */
  size: z.number(),
  /** The time of the last change, in milliseconds since the epoch. */
  modifiedAt: z.number(),
});

/** The results of the file and command methods. */
export const TUNNEL_RESULTS = {
  /** `size` is the size of the whole file in bytes, even if only a part was read. */
  "fs.read": z.object({ content: z.string(), encoding: z.enum(["utf-8", "base64"]), size: z.number() }),
  "fs.write": z.object({ size: z.number() }),
  /** The entries are sorted by name. Symlinks are listed with the type of their target. */
  "fs.list": z.object({
    /** `isDirectory` repeats `kind`, because the chat and the Live tab read this field to tell folders from files. */
    entries: z.array(fileStat.extend({ name: z.string(), isDirectory: z.boolean() })),
  }),
  "fs.stat": fileStat,
  "fs.delete": z.object({}),
  "shell.exec": z.object({
    stdout: z.string(),
    stderr: z.string(),
    /** The program's exit code; null if a signal ended it. */
    exitCode: z.number().nullable(),
    /** Whether the program was ended because it took too long. */
    timedOut: z.boolean().default(false),
    /** Whether only the last part of the output is included. */
    truncated: z.boolean().default(false),
  }),
} as const;

export type TunnelResult<Method extends keyof typeof TUNNEL_RESULTS> = z.infer<(typeof TUNNEL_RESULTS)[Method]>;

/** Returns the capability that a call needs. Undefined means that pairing is enough, as for the bot's own browser. */
export function neededCapability(method: TunnelMethod, tool = ""): TunnelCapability | undefined {
  if (method.startsWith("fs.")) return "filesystem";
  if (method === "shell.exec" || Object.hasOwn(PROCESS_TOOLS, tool)) return "shell";
  return tool.startsWith("browser_") || tool === "action_log" ? undefined : "zoravar";
}
