import { readFileSync } from "node:fs";
import { setTimeout as wait } from "node:timers/promises";
import { ignored } from "@shared/errors/ignored";
import { XDisplay } from "@shared/linux/x-display";

const POLL_MS = 10;
/** How long to go on after the action or the first return of the focus: a new tab activates the window again. */
const ACTIVATION_MS = 300;

let display: Promise<XDisplay | undefined> | undefined;

/**
 * Runs an action in a bot's own browser without taking the focus from the user. With X11, each click activates the
 * browser's window, and what the user types in another program would go to the bot's page. The focus is therefore
 * returned at once, unless the user has clicked the browser's window.
 */
export async function keepFocus<Result>(action: () => Promise<Result>): Promise<Result> {
  display ??= XDisplay.open();
  const server = await display;
  const active = await server?.activeWindow().catch(ignored("the action matters more than the focus"));
  if (!server || !active || (await isOwnBrowser(server, active))) return action();
  const running = action();
  returnFocus(server, active, running).catch(ignored("the X server has ended"));
  return running;
}

async function returnFocus(server: XDisplay, active: number, action: Promise<unknown>): Promise<void> {
  let usersWindow = active;
  let end = Number.POSITIVE_INFINITY;
  // A click that opens a dialog ends only with the dialog, and the user may switch to the browser to answer it.
  const endSoon = () => {
    end = Math.min(end, Date.now() + ACTIVATION_MS);
  };
  action.then(endSoon, endSoon);
  while (Date.now() < end) {
    await wait(POLL_MS);
    const now = await server.activeWindow();
    if (!now || now === usersWindow) continue;
    if (!(await isOwnBrowser(server, now))) usersWindow = now;
    else if (await server.isMouseButtonPressed()) return;
    else {
      await server.activate(usersWindow);
      endSoon();
    }
  }
}

/** Whether the window belongs to a browser that this process has started. */
async function isOwnBrowser(server: XDisplay, window: number): Promise<boolean> {
  const pid = await server.processOf(window).catch(ignored("the window is closed"));
  try {
    const status = readFileSync(`/proc/${pid}/status`, "utf8");
    return Number(/^PPid:\s*(\d+)/m.exec(status)?.[1]) === process.pid;
  } catch {
    return false;
  }
}
