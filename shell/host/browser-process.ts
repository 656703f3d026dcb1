import { spawn } from "node:child_process";
import type { Readable, Writable } from "node:stream";
import { ignored } from "@shared/errors/ignored";
import { DevTools } from "./devtools";

const CLOSE_TIMEOUT_MS = 5000;

const SWITCHES = [
  "--remote-debugging-pipe",
  "--no-first-run",
  "--no-default-browser-check",
  "--disable-background-networking",
  "--disable-component-update",
  "--disable-sync",
];

export interface BrowserProcess {
  readonly devtools: DevTools;
  readonly pid: number | undefined;
  readonly ended: Promise<void>;
  exitCode(): number | null;
  /** Closes the browser gracefully, so that it saves its state, and kills it after a timeout. */
  close(): Promise<void>;
}

/** Starts the browser with a DevTools pipe. It ends with this process at the latest. */
export function launchBrowser(
  program: string,
  { profile, switches, environment }: { profile: string; switches: readonly string[]; environment?: NodeJS.ProcessEnv },
): BrowserProcess {
  // The browser's sandbox does not run as root; `--test-type` hides the warning about disabling it.
  const asRoot = process.getuid?.() === 0 ? ["--no-sandbox", "--test-type"] : [];
  const child = spawn(program, [`--user-data-dir=${profile}`, ...SWITCHES, ...switches, ...asRoot], {
    stdio: ["ignore", "ignore", "ignore", "pipe", "pipe"],
    ...(environment && { env: environment }),
  });
  const devtools = new DevTools(child.stdio[3] as Writable, child.stdio[4] as Readable);
  const killBrowser = () => child.kill();
  process.once("exit", killBrowser);
  const ended = new Promise<void>((resolve) => {
    const end = () => {
      process.off("exit", killBrowser);
      resolve();
    };
    child.once("exit", end);
    child.once("error", end);
  });
  const close = async () => {
    const force = setTimeout(() => child.kill("SIGKILL"), CLOSE_TIMEOUT_MS);
    devtools.send("Browser.close", {}).catch(ignored("the process is killed if it does not exit"));
    await ended;
    clearTimeout(force);
  };
  return { devtools, pid: child.pid, ended, close, exitCode: () => child.exitCode };
}
