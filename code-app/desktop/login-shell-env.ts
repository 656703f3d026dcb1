import { execFile } from "node:child_process";
import { delimiter } from "node:path";
import { promisify } from "node:util";
import { ignored } from "@shared/errors/ignored";

const TIMEOUT_MS = 3000;

/** Adds the PATH of the user's login shell, because an app started from a launcher does not inherit it. */
export async function inheritLoginShellEnv(): Promise<void> {
  const login = promisify(execFile)(process.env.SHELL || "/bin/sh", ["-lc", "env"], { timeout: TIMEOUT_MS });
  const path = /^PATH=(.*)$/m.exec((await login.catch(ignored("the shell's own PATH stays")))?.stdout ?? "")?.[1];
  const folders = [process.env.PATH, path].flatMap((list) => list?.split(delimiter) ?? []);
  process.env.PATH = [...new Set(folders)].join(delimiter);
}
