import { randomUUID } from "node:crypto";
import { spawn } from "@lydell/node-pty";
import type { WebSocket } from "ws";
import { type Environment, type Machine, SHELL } from "../machine/machine";

/** How much may wait for a slow reader before the programs in the terminal have to wait too. */
const WAITING_MAX = 1024 * 1024;

/** A shell in a terminal of its own. */
export interface Terminal {
  readonly id: string;
  readonly command: string;
  readonly folder: string;
  resize(columns: number, rows: number): void;
  /** Connects a person's screen: it gets what was printed so far and all that follows. The shell ends with it. */
  connect(screen: WebSocket): void;
  /** Ends the shell, as closing a terminal window does. */
  close(): void;
}

export function openTerminal(
  machine: Machine,
  folder: string,
  environment: Environment,
  onClosed: (terminal: Terminal) => void,
): Terminal {
  const { file, args, cwd, env } = machine.launch([SHELL], folder, { TERM: "xterm-256color", ...environment });
  const shell = spawn(file, args, { cwd, env, cols: 80, rows: 24 });
  machine.started(shell.pid);
  let screen: WebSocket | undefined;
  let isClosed = false;
  let unseen = "";

  const terminal: Terminal = {
    id: `zpty_${randomUUID()}`,
    command: SHELL,
    folder,
    resize(columns, rows) {
      if (!isClosed) shell.resize(columns, rows);
    },
    connect(connected) {
      screen?.close();
      screen = connected;
      show(unseen);
      unseen = "";
      connected.on("message", (typed: Buffer) => shell.write(typed.toString("utf8")));
      connected.once("close", () => {
        if (screen === connected) terminal.close();
      });
      if (isClosed) connected.close();
    },
    close() {
      if (!isClosed) shell.kill();
    },
  };
  shell.onData((text) => {
    if (screen) show(text);
    else unseen = (unseen + text).slice(-WAITING_MAX);
  });
  shell.onExit(() => {
    isClosed = true;
    screen?.close();
    onClosed(terminal);
  });
  return terminal;

  function show(text: string): void {
    const to = screen;
    if (!to || text === "") return;
    to.send(text, () => {
      if (to.bufferedAmount < WAITING_MAX / 2) shell.resume();
    });
    if (to.bufferedAmount > WAITING_MAX) shell.pause();
  }
}
