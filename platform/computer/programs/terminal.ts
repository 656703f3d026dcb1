import { randomUUID } from "node:crypto";
import { spawn } from "@lydell/node-pty";
import type { WebSocket } from "ws";
import { type Environment, type Machine, SHELL } from "../machine/machine";
import { hangUp, MARK } from "./end-program";

/** How much output may be buffered for a slow client before the terminal is paused. */
const WAITING_MAX = 1024 * 1024;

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
  let unseen = "";
  let isOver = false;
  const ended = new Promise<void>((resolve) => {
    shell.onExit(() => {
      isOver = true;
      screen?.close();
      resolve();
    });
  });
  shell.onData((text) => {
    onUse();
    if (screen) sendOutput(screen, text);
    else unseen = (unseen + text).slice(-WAITING_MAX);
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
      if (unseen) sendOutput(connected, unseen);
      unseen = "";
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

  function sendOutput(to: WebSocket, text: string): void {
    to.send(text, () => {
      if (to.bufferedAmount < WAITING_MAX / 2 && !isOver) shell.resume();
    });
    if (to.bufferedAmount > WAITING_MAX) shell.pause();
  }
}
