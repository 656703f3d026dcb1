import { type ChildProcess, spawn } from "node:child_process";
import { once } from "node:events";
import { closeSync, existsSync, mkdirSync, openSync } from "node:fs";
import { join } from "node:path";
import { setTimeout as sleep } from "node:timers/promises";
import type { CodeRuntime, DaemonStatus } from "@shared/code/desktop-modules";
import { stopHolder } from "@shared/start/lock-file";
import {
  findDaemon,
  lockFileOf,
  readLocalCredentialForTarget,
  resolveHavrelHome,
  waitForDaemonReady,
} from "../../daemon/control";
import { inheritLoginShellEnv } from "../login-shell-env";
import { settingsStore } from "../settings/desktop-settings";
import { installCli } from "./command-line";
import { assertTransportOpen } from "./local-transport";

export { cliPaths, installCli } from "./command-line";

const START_TIMEOUT_MS = 45_000;
const STOP_TIMEOUT_MS = 15_000;
const POLL_INTERVAL_MS = 25;

/** The daemon that this process has started. Undefined if it uses one that an earlier run of the app left running. */
let own: ChildProcess | undefined;
let starting: Promise<void> | undefined;
let claimHome: CodeRuntime["claimHome"];

/** Registers the channel for the code page's commands. */
export function register(runtime: CodeRuntime, overrides: Readonly<Record<string, () => unknown>>): void {
  claimHome = runtime.claimHome;
  const commands = new Map<unknown, (input: unknown) => unknown>(
    Object.entries({
      connect_daemon: connectDaemon,
      get_settings: settingsStore.read,
      set_settings: settingsStore.write,
      install_cli: () => installCli(),
      ...overrides,
    }),
  );
  runtime.handle("havrel:invoke", (_page, name, input) => {
    const command = commands.get(name);
    if (!command) throw new Error(`Unknown command ${name}`);
    return command(input);
  });
}

export async function daemonStatus(): Promise<DaemonStatus> {
  const daemon = await findDaemon(resolveHavrelHome());
  if (!daemon) return { status: "stopped" };
  return { status: daemon.listen ? "running" : "starting", listen: daemon.listen, version: daemon.version };
}

export function prewarmDaemon(): Promise<void> {
  starting ??= start().finally(() => {
    starting = undefined;
  });
  return starting;
}

/**
 * Whether a daemon of the app runs. An earlier run of the app may have left it running, on purpose or because of a
 * crash.
 */
export function isOwnDaemonRunning(): boolean {
  return own !== undefined || existsSync(lockFileOf(resolveHavrelHome()));
}

/** Asks the daemon to stop its turns and exit. Kills it if it does not respond. */
export async function stopDaemon(): Promise<void> {
  const daemon = own;
  if (!daemon) return stopHolder(lockFileOf(resolveHavrelHome()), STOP_TIMEOUT_MS);
  const force = setTimeout(() => daemon.kill("SIGKILL"), STOP_TIMEOUT_MS);
  daemon.kill("SIGTERM");
  await once(daemon, "exit").finally(() => clearTimeout(force));
}

/**
 * Ensures that no process uses the application's files while an update replaces them. Stopping the daemon suffices,
 * because the engines run inside it. Without `alwaysStopDaemon`, a daemon that an earlier run left running continues.
 */
export async function prepareForUpdateInstall({ alwaysStopDaemon }: { readonly alwaysStopDaemon: boolean }) {
  if (alwaysStopDaemon || own) await stopDaemon();
}

/** Resolves to the daemon's address and credential. Restarts the daemon if it has died. */
export async function connectDaemon(): Promise<{ url: string; credential: string | null }> {
  const home = resolveHavrelHome();
  if (process.platform !== "win32" && !(await findDaemon(home))) await inheritLoginShellEnv();
  await prewarmDaemon();
  const listen = await waitForDaemonReady(home, { timeoutMs: START_TIMEOUT_MS });
  return { url: `ws://${listen}/ws`, credential: await readLocalCredentialForTarget(home, listen) };
}

async function start(): Promise<void> {
  await claimHome();
  const home = resolveHavrelHome();
  let hasLaunched = false;
  for (const deadline = Date.now() + START_TIMEOUT_MS; Date.now() < deadline; await sleep(POLL_INTERVAL_MS)) {
    const daemon = await findDaemon(home);
    assertTransportOpen();
    if (daemon?.listen) return;
    if (daemon || own) continue;
    if (hasLaunched) break;
    launch(home);
    hasLaunched = true;
  }
  throw new Error(`The daemon did not start. See ${join(home, "daemon.log")}.`);
}

/** Starts the daemon as a detached process, so that it can outlive the app. */
function launch(home: string): void {
  mkdirSync(home, { recursive: true, mode: 0o700 });
  const log = openSync(join(home, "daemon.log"), "a", 0o600);
  const options = { cwd: home, detached: true, windowsHide: true };
  const daemon = spawn(process.execPath, [join(__dirname, "main.js")], { ...options, stdio: ["ignore", log, log] });
  closeSync(log);
  own = daemon;
  for (const event of ["exit", "error"]) {
    daemon.once(event, () => {
      if (own === daemon) own = undefined;
    });
  }
}
