import { type ChildProcess, spawn, spawnSync } from "node:child_process";
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { canShowWindows, type Display, openDisplay } from "./display";

const PROGRAMS = ["dbus-daemon", "openbox", "lxqt-panel", "xdotool", "wmctrl"];

/** Whether a desktop session can run here. `npm test` installs its programs if it has permission. */
export const canRunSession =
  canShowWindows &&
  process.platform === "linux" &&
  PROGRAMS.every((program) => spawnSync("which", [program]).status === 0);

/** A display with a session bus, a window manager, and a panel with a tray. */
export interface Session extends Display {
  /** Runs a program in the session and returns its trimmed output. */
  run(program: string, ...parameters: string[]): string;
  startPanel(): void;
  killPanel(): Promise<void>;
}

const PANEL = `[General]
__userfile__=true
[panel1]
plugins=taskbar, statusnotifier
position=Bottom
panelSize=32
[taskbar]
type=taskbar
[statusnotifier]
type=statusnotifier
`;

export async function openSession(): Promise<Session> {
  const display = await openDisplay();
  const home = mkdtempSync(join(tmpdir(), "orvane-session-"));
  const bus = spawn("dbus-daemon", ["--session", "--nofork", "--print-address=3"], {
    stdio: ["ignore", "ignore", "ignore", "pipe"],
  });
  const address = await new Promise<string>((resolve) =>
    bus.stdio[3]?.once("data", (text) => resolve(String(text).trim())),
  );
  const environment = { ...display.environment, DBUS_SESSION_BUS_ADDRESS: address };
  const env = { ...process.env, ...environment, HOME: home, XDG_CONFIG_HOME: home, XDG_RUNTIME_DIR: home };
  const start = (program: string) => spawn(program, [], { env, stdio: "ignore" });
  mkdirSync(join(home, "lxqt"));
  writeFileSync(join(home, "lxqt", "panel.conf"), PANEL);
  const manager = start("openbox");
  let panel: ChildProcess | undefined;
  return {
    environment,
    run: (program, ...parameters) => spawnSync(program, parameters, { env, encoding: "utf8" }).stdout.trim(),
    startPanel() {
      panel = start("lxqt-panel");
    },
    async killPanel() {
      const ended = new Promise((resolve) => panel?.once("exit", resolve));
      panel?.kill("SIGKILL");
      await ended;
    },
    stop() {
      for (const program of [panel, manager, bus]) program?.kill("SIGKILL");
      display.stop();
      rmSync(home, { recursive: true, force: true, maxRetries: 10, retryDelay: 200 });
    },
  };
}
