import { randomBytes } from "node:crypto";
import { rmSync } from "node:fs";
import { connect, createServer, type Socket } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { type Lock, takeLock } from "@shared/start/lock-file";

const LONGEST_MESSAGE = 100_000;
const LONGEST_SOCKET_PATH = 100;
const ANSWERING_LASTS_MS = 5000;

/** The one start of the app that has this data folder. */
export interface Instance {
  /** From now on, what later starts were given on their command lines arrives here. */
  receive(take: (parameters: readonly string[]) => void): void;
  /** Lets the next start have the folder, also while this process is still busy ending. */
  release(): void;
}

/** Takes the folder, or hands the command line to the start that has it and answers nothing. */
export async function takeInstance(folder: string, parameters: readonly string[]): Promise<Instance | undefined> {
  for (;;) {
    const lock = await takeLock(join(folder, "window-in-use.json"));
    if (!("takenBy" in lock)) return listen(lock, socketAddress(folder));
    if (await handOver(lock.takenBy.address, parameters)) return undefined;
    // That one was just ending: its lock is free now, or soon will be.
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
        take(asTexts(line));
        socket.end("taken\n");
      })
      .catch(() => socket.destroy());
  });
  if (process.platform !== "win32") rmSync(address, { force: true });
  await new Promise<void>((resolve, reject) => {
    server.once("error", reject);
    server.listen(address, resolve);
  });
  lock.announce(address);
  return {
    receive(handler) {
      take = handler;
      for (const parameters of early.splice(0)) handler(parameters);
    },
    release() {
      lock.release();
      server.close();
      if (process.platform !== "win32") rmSync(address, { force: true });
    },
  };
}

function handOver(address: string, parameters: readonly string[]): Promise<boolean> {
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
    socket.setTimeout(ANSWERING_LASTS_MS, () => socket.destroy());
    socket.on("data", (part) => {
      text += part;
      if (text.endsWith("\n")) resolve(text);
      else if (text.length > LONGEST_MESSAGE) socket.destroy();
    });
    socket.on("error", reject);
    socket.on("close", () => reject(new Error("The other start said nothing")));
  });
}

function asTexts(line: string): string[] {
  const value: unknown = JSON.parse(line);
  return Array.isArray(value) ? value.filter((part) => typeof part === "string") : [];
}

/** Only this person can write to it. The system limits how long the path of a socket may be. */
function socketAddress(folder: string): string {
  const name = `orvane-${randomBytes(8).toString("hex")}`;
  if (process.platform === "win32") return `\\\\.\\pipe\\${name}`;
  const beside = join(folder, "window.sock");
  return Buffer.byteLength(beside) < LONGEST_SOCKET_PATH ? beside : join(tmpdir(), `${name}.sock`);
}
