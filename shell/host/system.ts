import { spawn } from "node:child_process";
import { readFileSync } from "node:fs";
import { homedir } from "node:os";
import { dirname, join, win32 } from "node:path";
import { pathToFileURL } from "node:url";
import { ignored } from "@shared/errors/ignored";

type Command = readonly [program: string, ...parameters: string[]];

/** A launcher that is still running after this time is assumed to have succeeded. */
const LAUNCH_TIMEOUT_MS = 1500;

/**
 * Opens a URL with the user's default program. If that fails, an http(s) URL falls back to `browser`; anything else
 * rejects.
 */
export async function openWithSystem(address: string, browser?: string): Promise<void> {
  try {
    await run(openCommand(address));
  } catch (error) {
    if (!browser || !/^https?:/i.test(address)) throw error;
    await run([browser, ...(process.getuid?.() === 0 ? ["--no-sandbox", "--test-type"] : []), address]);
  }
}

/** Reveals a file or folder in the file manager, without opening or running it. */
export async function showInFileManager(path: string): Promise<void> {
  if (process.platform === "darwin") return run(["open", "-R", path]);
  if (process.platform === "win32") {
    // Links to files often contain forward slashes. Explorer would open the Documents folder for such a path.
    const item = win32.normalize(path);
    return run(["explorer.exe", "/select,", item]).catch(ignored("it exits with 1 even on success"));
  }
  const manager = "org.freedesktop.FileManager1";
  // `dbus-send` splits array items at commas.
  const item = pathToFileURL(path).href.replaceAll(",", "%2C");
  const call = ["--session", "--print-reply", `--dest=${manager}`, "/org/freedesktop/FileManager1"];
  await run(["dbus-send", ...call, `${manager}.ShowItems`, `array:string:${item}`, "string:"]).catch(() =>
    run(openCommand(dirname(path))),
  );
}

export function downloadsFolder(home = homedir()): string {
  return (process.platform === "linux" && linuxDownloads(home)) || join(home, "Downloads");
}

function linuxDownloads(home: string): string | undefined {
  try {
    const file = join(process.env.XDG_CONFIG_HOME || join(home, ".config"), "user-dirs.dirs");
    const [, path] = /^XDG_DOWNLOAD_DIR="(.+)"$/m.exec(readFileSync(file, "utf8")) ?? [];
    return path?.replace("$HOME", home);
  } catch {
    return undefined;
  }
}

function openCommand(address: string): Command {
  if (process.platform === "darwin") return ["open", address];
  if (process.platform === "win32") return ["rundll32.exe", "url.dll,FileProtocolHandler", address];
  return ["xdg-open", address];
}

function run([program, ...parameters]: Command): Promise<void> {
  return new Promise((resolve, reject) => {
    const child = spawn(program, parameters, { stdio: "ignore", detached: true });
    const timer = setTimeout(resolve, LAUNCH_TIMEOUT_MS);
    child.once("error", (error: NodeJS.ErrnoException) => {
      clearTimeout(timer);
      reject(error.code === "ENOENT" ? new Error(`${program} is not installed on this computer`) : error);
    });
    child.once("exit", (code) => {
      clearTimeout(timer);
      if (code === 0) resolve();
      else reject(new Error(`${program} could not open that`));
    });
    child.unref();
  });
}
