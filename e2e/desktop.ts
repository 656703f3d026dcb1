import { type ChildProcess, spawn } from "node:child_process";
import { existsSync, mkdirSync, mkdtempSync, readFileSync, writeFileSync } from "node:fs";
import { rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { delimiter, join } from "node:path";
import { type Browser, chromium, type Page } from "playwright-core";
import { findBrowser } from "../scripts/browser.mjs";
import { prepareContext, SLOW_TEST } from "./browser";
import { type Display, openDisplay } from "./display";

const PAGE = "http://orvanebot.localhost/";
const DIALOG = "http://orvane-dialog.localhost/";
/** Long enough for a busy machine, and shorter than the tests' timeouts, whose errors would not contain the output. */
const PAGE_TIMEOUT_MS = 200_000;

/** An isolated desktop: a display, a home folder, and fake system openers that record their arguments. */
export interface Desktop {
  readonly home: string;
  readonly data: string;
  /** Environment variables for later starts of the app. Tests may change them. */
  readonly environment: NodeJS.ProcessEnv;
  /** Spawns the real start script, with optional deep links as arguments. */
  start(...links: string[]): Promise<DesktopApp>;
  /** Like `start`, but runs the unpacked release in `folder`. */
  startRelease(folder: string): Promise<DesktopApp>;
  /** Like `start`, but runs a launcher script in `cwd`, with `args` before the usual options. */
  launch(script: string, cwd: string, ...args: string[]): Promise<DesktopApp>;
  /** The calls to the fake system openers, one per line. */
  openedAddresses(): string;
  stop(): Promise<void>;
}

export interface DesktopApp {
  readonly output: () => string;
  readonly ended: Promise<number | null>;
  /** Waits for the window's page. Call it again after a renderer crash. */
  page(): Promise<Page>;
  /** Waits for a dialog window and returns its page. */
  dialog(): Promise<Page>;
  /** Asks the app to quit, as the system does on shutdown. */
  quit(): void;
  killShell(): void;
}

/** The environment variables that select a hosted platform, and the resulting subfolder of the data folder. */
interface HostedPlatform {
  readonly variables: NodeJS.ProcessEnv;
  readonly subfolder: string;
}

/** Opens an isolated desktop. `microphone` is a WAV file that each new recording plays once from the start. */
export async function openDesktop(hosted?: HostedPlatform, microphone?: string, session?: Display): Promise<Desktop> {
  const display = session ?? (await openDisplay());
  const home = mkdtempSync(join(tmpdir(), "orvane-desktop-"));
  const data = join(home, "data");
  const programs = join(home, "programs");
  const opened = join(home, "opened");
  mkdirSync(programs);
  const writeProgram = (name: string, script: string) =>
    writeFileSync(join(programs, name), `#!/bin/sh\n${script}\n`, { mode: 0o755 });
  writeProgram("xdg-open", `echo "$1" >> '${opened}'`);
  writeProgram("dbus-send", `echo "$*" >> '${opened}'`);
  // The app drives its browser over a pipe; the wrapper adds a debugging port and software WebGL for the test.
  const switches = [
    "--remote-debugging-port=0 --use-fake-device-for-media-stream --enable-unsafe-swiftshader",
    microphone && `--use-file-for-fake-audio-capture='${microphone}%noloop'`,
  ].join(" ");
  writeProgram("browser", `exec '${findBrowser()}' "$@" ${switches}`);

  const environment: NodeJS.ProcessEnv = {
    ...process.env,
    ...display.environment,
    ...hosted?.variables,
    HOME: home,
    XDG_CONFIG_HOME: join(home, "config"),
    XDG_DATA_HOME: join(home, "share"),
    PATH: programs + delimiter + process.env.PATH,
    ORVANE_BROWSER: join(programs, "browser"),
  };
  const running = new Set<ChildProcess>();

  const options = ["--port", "0", "--data", data, "--faults"];

  async function start(cwd: string, program: string, args: readonly string[]): Promise<DesktopApp> {
    const child = spawn(program, args, { cwd, env: environment });
    running.add(child);
    let output = "";
    for (const stream of [child.stdout, child.stderr]) stream.on("data", (text) => (output += text));
    const ended = new Promise<number | null>((resolve) =>
      child.once("exit", (code) => {
        running.delete(child);
        resolve(code);
      }),
    );
    const shellData = join(data, hosted?.subfolder ?? "");
    const shellPid = () => JSON.parse(readFileSync(join(shellData, "window-in-use.json"), "utf8")).pid;
    return {
      ...pageFinders(shellData, () => output),
      output: () => output,
      ended,
      quit: () => child.kill("SIGTERM"),
      killShell: () => process.kill(shellPid(), "SIGKILL"),
    };
  }

  return {
    home,
    data,
    environment,
    openedAddresses: () => (existsSync(opened) ? readFileSync(opened, "utf8") : ""),
    start: (...links) => start(".", process.execPath, ["scripts/start.mjs", ...options, ...links]),
    startRelease: (folder) => start(folder, process.execPath, ["scripts/start.mjs", ...options]),
    launch: (script, cwd, ...args) => start(cwd, script, [...args, ...options]),
    async stop() {
      for (const child of running) {
        child.kill("SIGTERM");
        await new Promise((resolve) => child.once("exit", resolve));
      }
      display.stop();
      // A browser whose shell was killed continues to write to its profile for a moment.
      await rm(home, { recursive: true, force: true, maxRetries: 10, retryDelay: 200 });
    },
  };
}

/** Presses a button that closes a dialog window of the shell. */
export async function pressInDialog(dialog: Page, name: string): Promise<void> {
  const closed = dialog.waitForEvent("close");
  // The click closes the dialog, sometimes before Playwright has acknowledged it.
  await dialog
    .getByRole("button", { name, exact: true })
    .click()
    .catch(() => {});
  await closed;
}

function pageFinders(data: string, output: () => string) {
  const portFile = join(data, "browser", "DevToolsActivePort");
  const findPage = async (start: string) => {
    const startedAt = performance.now();
    for (;;) {
      // Use a timeout for each attempt, because a crashed page never responds. Later attempts get more time, for slow
      // machines.
      const browser = await connect(portFile, Math.max(10_000, performance.now() - startedAt));
      const context = browser?.contexts()[0];
      const page = context?.pages().find((candidate) => candidate.url().startsWith(start));
      // Add a listener, because Playwright would otherwise close the `beforeunload` dialog that the shell must handle.
      if (context && page) {
        prepareContext(context);
        return page.on("dialog", () => {});
      }
      await browser?.close();
      if (performance.now() - startedAt > PAGE_TIMEOUT_MS) throw new Error(`No window shows ${start}: ${output()}`);
      await new Promise((resolve) => setTimeout(resolve, 50));
    }
  };
  return { page: () => findPage(PAGE), dialog: () => findPage(DIALOG) };
}

async function connect(portFile: string, timeout: number): Promise<Browser | undefined> {
  const port = existsSync(portFile) && /^\d+(?=\n)/.exec(readFileSync(portFile, "utf8"))?.[0];
  // `noDefaults` leaves the app's download and focus settings alone.
  const options = { noDefaults: true, timeout, slowMo: SLOW_TEST };
  return port ? chromium.connectOverCDP(`http://127.0.0.1:${port}`, options).catch(() => undefined) : undefined;
}
