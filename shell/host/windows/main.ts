import { createInterface } from "node:readline";
import type { HelperEvent, HelperRequest } from "../desktop-helper";
import { isOnBattery, setAwake } from "./windows-power";
import { WindowsTaskbar } from "./windows-taskbar";

// The Windows helper program, which `windows-desktop.ts` starts. It is a separate process because an open tray menu
// blocks the process that shows it.

/**
 * How often to poll for window messages, because Node.js has no event for them. This is the longest delay of a hot key.
 */
const POLL_INTERVAL_MS = 40;

const write = (event: HelperEvent) => process.stdout.write(`${JSON.stringify(event)}\n`);
const taskbar = new WindowsTaskbar((id, item) => write({ kind: "activated", id, item }));

function handle(id: number, request: HelperRequest): boolean {
  switch (request.kind) {
    case "grabHotKey":
      return taskbar.grabHotKey(id, request);
    case "releaseHotKey":
      return taskbar.releaseHotKey(request.grab);
    case "showTray":
      return taskbar.showTray(id, request);
    case "findWindow":
      return taskbar.findWindow(request.pid);
    case "setWindowVisible":
      return taskbar.setWindowVisible(request.isVisible);
    case "isOnBattery":
      return isOnBattery();
    case "setAwake":
      return setAwake(request.isAwake);
  }
}

createInterface({ input: process.stdin })
  .on("line", (line) => {
    const { id, ...request } = JSON.parse(line);
    write({ kind: "done", id, isDone: handle(id, request) });
  })
  .on("close", () => {
    taskbar.removeTray();
    process.exit();
  });
setInterval(() => taskbar.dispatchMessages(), POLL_INTERVAL_MS);
