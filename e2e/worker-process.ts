import { type ChildProcess, fork } from "node:child_process";
import { mkdirSync, mkdtempSync, realpathSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join, resolve } from "node:path";
import { type FromWorker, fromWorker, type ToWorker, type WorkerStart } from "@shared/this-pc/worker-messages";
import { type CallResponse, TunnelStandIn } from "./tunnel-stand-in";

const PROGRAM = resolve("dist/worker/main.js");
const NO_APPS = { browser: null, editor: null, terminal: null, options: { browser: [], editor: [], terminal: [] } };

type Pairing = Pick<WorkerStart, "tunnelId" | "token" | "apiUrl">;

interface CallOptions {
  readonly thread?: string | undefined;
  readonly actionId?: string;
}

/**
 * Runs the built This PC worker, and simulates both the platform and the shell. Every folder of a thread is approved,
 * unless a test sends other settings.
 */
export class WorkerProcess {
  /** A temporary folder that contains the app's data folder, `data`, and a shared folder, `project`. */
  readonly folder = realpathSync(mkdtempSync(join(tmpdir(), "orvane-worker-")));
  readonly project = join(this.folder, "project");
  readonly thread = "thread-1";
  readonly tunnel = new TunnelStandIn();
  readonly #messages: FromWorker[] = [];
  readonly #listeners: (() => void)[] = [];
  #child: ChildProcess | undefined;

  constructor(dataFolder = "data") {
    this.dataFolder = join(this.folder, dataFolder);
    mkdirSync(this.project);
    mkdirSync(this.dataFolder);
  }

  readonly dataFolder: string;

  get pid(): number {
    return this.#child?.pid ?? 0;
  }

  /** Starts the worker and waits until it is connected, by default to a stand-in for the platform. */
  async start(env: NodeJS.ProcessEnv = {}, pairing?: Pairing): Promise<void> {
    const child = fork(PROGRAM, [], {
      stdio: ["ignore", "ignore", "inherit", "ipc"],
      // The developer's own shell may start slowly.
      env: { ...process.env, SHELL: "/bin/sh", ORVANE_PC_TASK: `test-${this.folder.split("-").at(-1)}`, ...env },
    });
    this.#child = child;
    this.#messages.length = 0;
    child.on("message", (message) => {
      this.#messages.push(fromWorker.parse(message));
      for (const listener of this.#listeners.splice(0)) listener();
    });
    this.send({ type: "zoravar", enabled: false });
    this.send({ type: "defaults", defaults: NO_APPS });
    this.send({ type: "threads", folders: { [this.thread]: [this.project] } });
    this.send({ type: "fast", key: null, enabled: true, apiUrl: "" });
    this.send({
      ...{
        type: "start",
        ...(pairing ?? { tunnelId: "tunnel", token: "token", apiUrl: await this.tunnel.address() }),
      },
      ...{ folders: [this.project], bundledBrowsers: null, driverDir: null },
      ...{ profileRoot: this.dataFolder, browserRoot: this.dataFolder },
      ledgerFile: join(this.dataFolder, "action-ledger.json"),
    });
    await this.waitForMessage("status", ({ state }) => state === "connected");
  }

  send(message: ToWorker): void {
    this.#child?.send(message);
  }

  /** Replaces the approved folders and those of the threads. */
  async shareFolders(folders: readonly string[], threads: Readonly<Record<string, readonly string[]>>): Promise<void> {
    this.send({ type: "folders", folders });
    this.send({ type: "threads", folders: threads });
    await this.resume();
  }

  /** Resumes the computer. Resolves when the worker has handled this and all earlier messages. */
  async resume(): Promise<void> {
    this.#messages.length = 0;
    this.send({ type: "resume" });
    await this.waitForMessage("halted", ({ halted }) => !halted);
  }

  /** Resolves to the first matching message of this type since the start. */
  async waitForMessage<Type extends FromWorker["type"]>(
    type: Type,
    fits: (message: Extract<FromWorker, { type: Type }>) => boolean = () => true,
  ): Promise<Extract<FromWorker, { type: Type }>> {
    const isWanted = (message: FromWorker): message is Extract<FromWorker, { type: Type }> =>
      message.type === type && fits(message as Extract<FromWorker, { type: Type }>);
    for (;;) {
      const found = this.#messages.find(isWanted);
      if (found) return found;
      await new Promise<void>((heard) => this.#listeners.push(heard));
    }
  }

  /** Calls a method or a tool of the worker, as the platform does. */
  call(name: string, args: object, { thread = this.thread, actionId = "" }: CallOptions = {}): Promise<CallResponse> {
    return this.tunnel.call(name, args, { thread, actionId });
  }

  async run(command: string, args: readonly string[] = [], options?: CallOptions) {
    return this.call("shell.exec", { command, args, cwd: this.project }, options);
  }

  /** Kills the worker, as in a crash. */
  async kill(): Promise<void> {
    await this.#end(() => this.#child?.kill("SIGKILL"));
  }

  async quit(): Promise<void> {
    await this.#end(() => this.send({ type: "shutdown" }));
  }

  async close(): Promise<void> {
    await this.quit();
    this.tunnel.close();
    rmSync(this.folder, { recursive: true, force: true });
  }

  async #end(end: () => void): Promise<void> {
    const child = this.#child;
    if (!child || child.exitCode !== null || child.signalCode !== null) return;
    const exited = new Promise((resolve) => child.once("exit", resolve));
    end();
    await exited;
  }
}
