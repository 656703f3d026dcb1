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
  /** The path of the file or folder that the call accesses, or its working folder, if it has one. */
  readonly path: string | undefined;
  readonly scope: TunnelPermissionRequest["requestedScope"];
}

/**
 * Returns the permission that a call needs; undefined if it needs none. `args` are the tool's arguments, if the method
 * calls a tool.
 */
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
      const folder = call.method === "fs.list" ? path : path && pathRulesOf(platform).dirname(path);
      return { capability, path, scope: { paths: folder ? [folder] : [] } };
    }
    case "shell": {
      if (cwd === undefined) return undefined; // The tool accesses a process that is already running.
      const commands = command ? [[command, ...args].map(quoteWord).join(" ")] : [];
      return { capability, path: cwd, scope: { workingDir: cwd, commands } };
    }
    case "zoravar":
      return { capability, path: undefined, scope: {} };
  }
}

/**
 * Whether one of the permissions covers the call. Compares paths as strings only; the worker resolves symbolic links
 * and checks again.
 */
export function permissionsCover(
  permissions: readonly Permission[],
  { capability, path }: NeededPermission,
  platform: string,
): boolean {
  const granted = permissions.filter((permission) => permission.capability === capability);
  if (path === undefined) return granted.length > 0;
  const rules = pathRulesOf(platform);
  if (!rules.isAbsolute(path)) return false;
  return granted.flatMap(permittedFolders).some((folder) => {
    const inside = rules.relative(folder, path);
    return inside !== ".." && !inside.startsWith(`..${rules.sep}`) && !rules.isAbsolute(inside);
  });
}

/** Whether a path is absolute on a computer with this `process.platform`. */
export function isAbsolutePath(path: string, platform: string): boolean {
  return pathRulesOf(platform).isAbsolute(path);
}

function permittedFolders(permission: Permission): readonly string[] {
  switch (permission.capability) {
    case "filesystem":
      return permission.scope.paths;
    case "shell":
      return [permission.scope.workingDir];
    case "zoravar":
      return [];
  }
}

function pathRulesOf(platform: string): typeof posix {
  return platform === "win32" ? win32 : posix;
}

function quoteWord(word: string): string {
  return /^[^\s"']+$/.test(word) ? word : JSON.stringify(word);
}
