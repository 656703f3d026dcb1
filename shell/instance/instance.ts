import { randomBytes } from "node:crypto";
import { rmSync } from "node:fs";
import { connect, createServer, type Socket } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { type Lock, takeLock } from "@shared/start/lock-file";

/** The maximum length of a message, which exceeds that of any command line. */
const MAX_MESSAGE_LENGTH = 10_000_000;
const MAX_SOCKET_PATH_BYTES = 100;
const SOCKET_TIMEOUT_MS = 5000;

/** The single running instance of the app for a data folder. */
export interface Instance {
  /** Sets the listener for the command-line arguments that later launches forward. */
  onCommandLine(take: (parameters: readonly string[]) => void): void;
  /** Call this when the app starts to quit. Later launches then wait for the release and start the app again. */
  stopReceiving(): void;
  /** Releases the data folder, so that a new instance can start while this process is still shutting down. */
  release(): void;
}

/** Locks the data folder. If another instance holds it, forwards the arguments to that one and returns undefined. */
export async function acquireInstance(folder: string, parameters: readonly string[]): Promise<Instance | undefined> {
  for (;;) {
    const lock = await takeLock(join(folder, "window-in-use.json"));
    if (!("takenBy" in lock)) return listen(lock, socketAddress(folder));
    if (await forwardToRunningInstance(lock.takenBy.address, parameters)) return undefined;
    // The other instance was shutting down, so retry the lock.
  }
}

async function listen(lock: Lock, address: string): Promise<Instance> {
  const early: (readonly string[])[] = [];
  let take = (parameters: readonly string[]): void => {
    early.push(parameters);
  };
  const server = createServer((socket) => {
    readLine(socket)
      .then((line) => {
        take(parseArguments(line));
        socket.end("taken\n");
      })
      .catch(() => socket.destroy());
  });
  if (process.platform !== "win32") rmSync(address, { force: true });
  await new Promise<void>((resolve, reject) => {
    server.once("error", reject);
    server.listen(address, resolve);
  });
  lock.publishAddress(address);
  return {
    onCommandLine(handler) {
      take = handler;
      for (const parameters of early.splice(0)) handler(parameters);
    },
    stopReceiving() {
      lock.withdraw();
      server.close();
    },
    release() {
      server.close();
      if (process.platform !== "win32") rmSync(address, { force: true });
      lock.release();
    },
  };
}

function forwardToRunningInstance(address: string, parameters: readonly string[]): Promise<boolean> {
  return new Promise((resolve) => {
    const socket = connect(address);
    socket.once("error", () => resolve(false));
    socket.write(`${JSON.stringify(parameters)}\n`);
    readLine(socket).then(
      () => resolve(true),
      () => resolve(false),
    );
  });
}

function readLine(socket: Socket): Promise<string> {
  return new Promise((resolve, reject) => {
    let text = "";
    socket.setEncoding("utf8");
    socket.setTimeout(SOCKET_TIMEOUT_MS, () => socket.destroy());
    socket.on("data", (part) => {
      text += part;
      if (text.endsWith("\n")) resolve(text);
      else if (text.length > MAX_MESSAGE_LENGTH) socket.destroy();
    });
    socket.on("error", reject);
    socket.on("close", () => reject(new Error("The other start said nothing")));
  });
}

function parseArguments(line: string): string[] {
  const value: unknown = JSON.parse(line);
  return Array.isArray(value) ? value.filter((part) => typeof part === "string") : [];
}

/**
 * Returns a socket path in the data folder, or in the temporary folder if the path would exceed the length limit of
 * sockets.
 */
function socketAddress(folder: string): string {
  const name = `orvane-${randomBytes(8).toString("hex")}`;
  if (process.platform === "win32") return `\\\\.\\pipe\\${name}`;
  const beside = join(folder, "window.sock");
  return Buffer.byteLength(beside) < MAX_SOCKET_PATH_BYTES ? beside : join(tmpdir(), `${name}.sock`);
}
