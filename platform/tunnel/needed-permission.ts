import { posix, win32 } from "node:path";
import { neededCapability, type TunnelMethod } from "@shared/this-pc/tunnel-methods";
import type { TunnelCapability, TunnelPermissionRequest } from "@shared/this-pc/tunnel-protocol";
import { z } from "zod";
import type { Permission } from "./tunnels";

const subject = z.object({
  path: z.string().optional().catch(undefined),
  cwd: z.string().optional().catch(undefined),
  command: z.string().optional().catch(undefined),
  args: z.array(z.string()).catch([]),
});

export interface NeededPermission {
  readonly capability: TunnelCapability;
  /** The file, folder or working folder that the call is about, if it is about one. */
  readonly path: string | undefined;
  /** What to ask the user for. */
  readonly scope: TunnelPermissionRequest["requestedScope"];
}

/** The permission that a call needs; undefined if it needs none. `args` are the tool's, if the method calls one. */
export function neededPermission(
  call: { readonly method: TunnelMethod; readonly tool?: string | undefined; readonly args: unknown },
  platform: string,
): NeededPermission | undefined {
  const capability = neededCapability(call.method, call.tool);
  const { path, cwd, command, args } = subject.parse(call.args);
  switch (capability) {
    case undefined:
      return undefined;
    case "filesystem": {
      const folder = call.method === "fs.list" ? path : path && rulesOf(platform).dirname(path);
      return { capability, path, scope: { paths: folder ? [folder] : [] } };
    }
    case "shell": {
      if (cwd === undefined) return undefined; // a tool for processes that run already
      const commands = command ? [[command, ...args].map(quoteWord).join(" ")] : [];
      return { capability, path: cwd, scope: { workingDir: cwd, commands } };
    }
    case "zoravar":
      return { capability, path: undefined, scope: {} };
  }
}

/**
 * Whether one of the permissions covers the call, by the spelling of its path. The worker resolves links and checks
 * again.
 */
export function isPermitted(
  permissions: readonly Permission[],
  { capability, path }: NeededPermission,
  platform: string,
): boolean {
  const granted = permissions.filter((permission) => permission.capability === capability);
  if (path === undefined) return granted.length > 0;
  const rules = rulesOf(platform);
  if (!rules.isAbsolute(path)) return false;
  return granted.flatMap(foldersOf).some((folder) => {
    const inside = rules.relative(folder, path);
    return inside !== ".." && !inside.startsWith(`..${rules.sep}`) && !rules.isAbsolute(inside);
  });
}

/** `platform` is the `process.platform` of the computer that has the path. */
export function isAbsolutePath(path: string, platform: string): boolean {
  return rulesOf(platform).isAbsolute(path);
}

function foldersOf(permission: Permission): readonly string[] {
  switch (permission.capability) {
    case "filesystem":
      return permission.scope.paths;
    case "shell":
      return [permission.scope.workingDir];
    case "zoravar":
      return [];
  }
}

function rulesOf(platform: string): typeof posix {
  return platform === "win32" ? win32 : posix;
}

function quoteWord(word: string): string {
  return /^[^\s"']+$/.test(word) ? word : JSON.stringify(word);
}
