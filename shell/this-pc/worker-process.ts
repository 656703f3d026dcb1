import { type ChildProcess, fork } from "node:child_process";
import { createHash } from "node:crypto";
import { type FromWorker, fromWorker, TASK_VARIABLE, type ToWorker } from "@shared/this-pc/worker-messages";

interface Options {
  /** The path of the built worker. */
  readonly program: string;
  readonly dataFolder: string;
  readonly receive: (message: FromWorker) => void;
  readonly exited: (code: number | null) => void;
}

/** How long the worker may take to end its programs before it is killed. */
const SHUTDOWN_MS = 1500;

/** One run of the This PC worker. */
export class WorkerProcess {
  readonly #options: Options;
  readonly #child: ChildProcess;
  readonly #exited: Promise<unknown>;

  constructor(options: Options) {
    this.#options = options;
    this.#child = startWorker(options);
    this.#child.on("message", (message) => {
      const { data } = fromWorker.safeParse(message);
      if (data) options.receive(data);
    });
    this.#exited = new Promise((resolve) => {
      const exit = (code: number | null) => {
        resolve(code);
        options.exited(code);
      };
      this.#child.once("exit", exit);
      this.#child.on("error", (error) => {
        console.warn("[local-computer] the worker failed:", error.message);
        if (this.#child.pid === undefined) exit(null); // The process never started, so no "exit" event follows.
      });
    });
  }

  send(message: ToWorker): void {
    if (this.#child.connected) this.#child.send(message);
  }

  /** Kills the worker. The next worker for the same data folder ends its remaining processes. */
  kill(): void {
    this.#child.kill("SIGKILL");
  }

  /** Ends the worker and all processes that it started, even if it does not respond. */
  async shutDown(): Promise<void> {
    this.send({ type: "shutdown" });
    const timer = setTimeout(() => this.kill(), SHUTDOWN_MS);
    await this.#exited;
    clearTimeout(timer);
    if (this.#child.signalCode !== null) await endLeftoverProcesses(this.#options);
  }
}

/** Ends the processes that a crashed or killed worker left running. A new worker does this first too. */
export async function endLeftoverProcesses(options: Pick<Options, "program" | "dataFolder">): Promise<void> {
  const worker = startWorker(options);
  const ended = new Promise((resolve) => worker.once("exit", resolve).once("error", resolve));
  worker.send({ type: "shutdown" } satisfies ToWorker);
  await ended;
}

function startWorker({ program, dataFolder }: Pick<Options, "program" | "dataFolder">): ChildProcess {
  const task = `this-pc-${createHash("sha256").update(dataFolder).digest("hex").slice(0, 16)}`;
  return fork(program, [], {
    stdio: ["ignore", "ignore", "ignore", "ipc"],
    env: { ...process.env, [TASK_VARIABLE]: task },
  });
}
