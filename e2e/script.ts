import { spawn } from "node:child_process";
import { once } from "node:events";

/** One of the project's start scripts, running as a child process. */
export interface RunningScript {
  readonly output: () => string;
  readonly exitCode: Promise<number | null>;
  /** Waits for the "ready" line and returns the page's address. */
  waitUntilReady(): Promise<string>;
  stop(): Promise<void>;
}

export function runScript(name: "start" | "dev", args: readonly string[], env: NodeJS.ProcessEnv = {}): RunningScript {
  const child = spawn(process.execPath, [`scripts/${name}.mjs`, ...args], { env: { ...process.env, ...env } });
  let output = "";
  for (const stream of [child.stdout, child.stderr]) stream.on("data", (text) => (output += text));
  const exitCode = once(child, "close").then(() => child.exitCode);
  return {
    output: () => output,
    exitCode,
    async waitUntilReady() {
      for (;;) {
        const address = /Orvane is ready: (\S+).*\n/.exec(output)?.[1];
        if (address) return address;
        const hasExited = await Promise.race([exitCode.then(() => true), once(child.stdout, "data").then(() => false)]);
        if (hasExited) throw new Error(`${name} exited before it was ready: ${output}`);
      }
    },
    async stop() {
      child.kill("SIGTERM");
      await exitCode;
    },
  };
}
