import { type ChildProcess, spawn } from "node:child_process";
import { existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { delimiter, join } from "node:path";
import { type Browser, chromium, type Page } from "playwright-core";
import { findBrowser } from "../scripts/browser.mjs";
import { openDisplay } from "./display";

const PAGE = "http://orvanebot.localhost/";
const DIALOG = "http://orvane-dialog.localhost/";

/** A computer of a journey's own: a screen, a home folder, and programs that note what they were asked to open. */
export interface Desktop {
  readonly home: string;
  readonly data: string;
  /** Starts the app as a person does, and waits until it has ended or shows its page. */
  start(...links: string[]): Promise<DesktopApp>;
  /** What other programs were asked to open, one line each. */
  opened(): string;
  stop(): Promise<void>;
}

export interface DesktopApp {
  readonly output: () => string;
  readonly ended: Promise<number | null>;
  /** The page in the window. Ask again after its process died. */
  page(): Promise<Page>;
  /** The next dialog that the window opens. */
  dialog(): Promise<Page>;
}

/** The environment that selects a hosted platform, and the subfolder of the data folder that the app then uses. */
interface HostedPlatform {
  readonly variables: NodeJS.ProcessEnv;
  readonly subfolder: string;
}

export async function openDesktop(hosted?: HostedPlatform): Promise<Desktop> {
  const display = await openDisplay();
  const home = mkdtempSync(join(tmpdir(), "orvane-desktop-"));
  const data = join(home, "data");
  const programs = join(home, "programs");
  const opened = join(home, "opened");
  mkdirSync(programs);
  const program = (name: string, script: string) =>
    writeFileSync(join(programs, name), `#!/bin/sh\n${script}\n`, { mode: 0o755 });
  program("xdg-open", `echo "$1" >> '${opened}'`);
  program("dbus-send", `echo "$*" >> '${opened}'`);
  // The app speaks to its browser through a pipe; the port is for this test.
  program("browser", `exec '${findBrowser()}' "$@" --remote-debugging-port=0`);

  const environment = {
    ...process.env,
    ...display.environment,
    ...hosted?.variables,
    HOME: home,
    XDG_CONFIG_HOME: join(home, "config"),
    PATH: programs + delimiter + process.env.PATH,
    ORVANE_BROWSER: join(programs, "browser"),
  };
  const running = new Set<ChildProcess>();

  return {
    home,
    data,
    opened: () => (existsSync(opened) ? readFileSync(opened, "utf8") : ""),
    async start(...links) {
      const options = ["--port", "0", "--data", data, "--faults", ...links];
      const child = spawn(process.execPath, ["scripts/start.mjs", ...options], { env: environment });
      running.add(child);
      let output = "";
      for (const stream of [child.stdout, child.stderr]) stream.on("data", (text) => (output += text));
      const ended = new Promise<number | null>((resolve) =>
        child.once("exit", (code) => {
          running.delete(child);
          resolve(code);
        }),
      );
      const { page, dialog } = reachPages(join(data, hosted?.subfolder ?? ""));
      return { output: () => output, ended, page, dialog };
    },
    async stop() {
      for (const child of running) {
        child.kill("SIGTERM");
        await new Promise((resolve) => child.once("exit", resolve));
      }
      display.stop();
      rmSync(home, { recursive: true, force: true, maxRetries: 5, retryDelay: 100 });
    },
  };
}

function reachPages(data: string) {
  const portFile = join(data, "browser", "DevToolsActivePort");
  const find = async (start: string) => {
    for (;;) {
      const browser = await connect(portFile);
      const page = browser
        ?.contexts()[0]
        ?.pages()
        .find((candidate) => candidate.url().startsWith(start));
      if (page) return page;
      await browser?.close();
      await new Promise((resolve) => setTimeout(resolve, 50));
    }
  };
  return { page: () => find(PAGE), dialog: () => find(DIALOG) };
}

async function connect(portFile: string): Promise<Browser | undefined> {
  const port = existsSync(portFile) && /^\d+(?=\n)/.exec(readFileSync(portFile, "utf8"))?.[0];
  // Downloads and focus stay as the app has them. A page that has died never answers: it is looked for again.
  const how = { noDefaults: true, timeout: 10_000 };
  return port ? chromium.connectOverCDP(`http://127.0.0.1:${port}`, how).catch(() => undefined) : undefined;
}
