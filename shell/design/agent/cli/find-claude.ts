import { existsSync } from "node:fs";
import { homedir } from "node:os";
import path from "node:path";

/**
 * The path of the agent's executable in a global package install. Unlike the package's command, it can be started
 * without a shell.
 */
const PACKAGE_EXECUTABLE = ["node_modules", "@anthropic-ai", "claude-code", "bin", "claude.exe"];

/** Finds the command-line agent that the user installed: on PATH, then where its installers put it. */
export function findClaude({
  env = process.env,
  platform = process.platform,
  exists = existsSync,
  home = homedir(),
}: {
  readonly env?: Readonly<Record<string, string | undefined>>;
  readonly platform?: string;
  readonly exists?: (file: string) => boolean;
  readonly home?: string;
} = {}): string | undefined {
  const isWindows = platform === "win32";
  const { join, isAbsolute } = isWindows ? path.win32 : path.posix;
  const program = isWindows ? "claude.exe" : "claude";
  // The agent is started in the design's folder, where a relative path would find a program that came with the design.
  const folders = (env.PATH ?? env.Path ?? "").split(isWindows ? ";" : ":").filter(isAbsolute);
  const candidates = folders.flatMap((folder) => [
    join(folder, program),
    ...(isWindows ? [join(folder, ...PACKAGE_EXECUTABLE)] : []),
  ]);
  candidates.push(join(home, ".local", "bin", program));
  if (isWindows && env.APPDATA) candidates.push(join(env.APPDATA, "npm", ...PACKAGE_EXECUTABLE));
  return candidates.find((file) => exists(file));
}
