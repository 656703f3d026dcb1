import { randomUUID } from "node:crypto";
import { spawn } from "@lydell/node-pty";
import type { WebSocket } from "ws";
import { type Environment, type Machine, SHELL } from "../machine/machine";
import { hangUp, MARK } from "./end-program";

/** How much output may be buffered for a slow client before the terminal is paused. */
const WAITING_MAX = 1024 * 1024;

/**
 * Output is sent in batches of about this many characters, at this interval in milliseconds. An endless output would
 * otherwise send so many messages that the page showing it stops responding.
 */
const BATCH_MAX = 64 * 1024;
const BATCH_INTERVAL_MS = 10;

/** A shell running in a pseudo-terminal. */
export interface Terminal {
  readonly id: string;
  readonly command: string;
  readonly folder: string;
  readonly ended: Promise<void>;
  resize(columns: number, rows: number): void;
  /**
   * Connects a client, which receives the buffered output and everything that follows. The shell ends when the socket
   * closes.
   */
  connect(screen: WebSocket): void;
  /** Ends the shell as if its terminal window were closed. */
  close(): void;
}

/** Opens a terminal. `onUse` is called on every input and output. */
export function openTerminal(machine: Machine, folder: string, environment: Environment, onUse: () => void): Terminal {
  const id = `zpty_${randomUUID()}`;
  const variables = { TERM: "xterm-256color", ...environment, [MARK]: id };
  const { file, args, cwd, env } = machine.launch([SHELL], folder, variables);
  const shell = spawn(file, args, { cwd, env, cols: 80, rows: 24 });
  machine.adopt(shell.pid);
  let screen: WebSocket | undefined;
  /** Output that no client has received yet. */
  let unseen = "";
  let batchTimer: ReturnType<typeof setTimeout> | undefined;
  let isOver = false;
  const ended = new Promise<void>((resolve) => {
    shell.onExit(() => {
      isOver = true;
      sendBatch();
      screen?.close();
      resolve();
    });
  });
  shell.onData((text) => {
    onUse();
    unseen += text;
    if (!screen) unseen = unseen.slice(-WAITING_MAX);
    else if (!batchTimer) sendBatch();
    else if (unseen.length > BATCH_MAX) shell.pause();
  });
  ended.then(machine.onLimitExceeded((message) => screen?.send(`\r\n${message}\r\n`)));
  const close = () => {
    if (isOver) return;
    if (process.platform === "win32") shell.kill();
    else hangUp(shell.pid, id);
  };

  return {
    id,
    command: SHELL,
    folder,
    ended,
    close,
    resize(columns, rows) {
      if (!isOver) shell.resize(columns, rows);
    },
    connect(connected) {
      screen?.close();
      screen = connected;
      sendBatch();
      connected.on("error", () => connected.terminate());
      connected.on("message", (typed) => {
        onUse();
        if (!isOver) shell.write(typed.toString());
      });
      connected.once("close", () => {
        if (screen === connected) close();
      });
      if (isOver) connected.close();
    },
  };

  function sendBatch(): void {
    batchTimer = undefined;
    if (!unseen || !screen) return;
    const to = screen;
    to.send(unseen, () => {
      if (to.bufferedAmount < WAITING_MAX / 2 && !isOver) shell.resume();
    });
    unseen = "";
    if (to.bufferedAmount > WAITING_MAX) shell.pause();
    batchTimer = setTimeout(sendBatch, BATCH_INTERVAL_MS);
  }
}
