import { readFileSync } from "node:fs";
import { setTimeout as wait } from "node:timers/promises";
import { ignored } from "@shared/errors/ignored";
import { XDisplay } from "@shared/linux/x-display";

/** An X server that is busy or has ended must not delay each click for longer. */
const MAX_DELAY_MS = 500;
const POLL_MS = 10;
/** How long to go on after the action or the first return of the focus: a new tab activates the window again. */
const ACTIVATION_MS = 300;

interface FocusedWindow {
  readonly server: XDisplay;
  readonly window: number;
}

let display: Promise<XDisplay | undefined> | undefined;

/**
 * Runs an action in a bot's own browser without taking the focus from the user. With X11, each click activates the
 * browser's window, and what the user types in another program would go to the bot's page. The focus is therefore
 * returned at once, unless the user has clicked the browser's window.
 */
export async function keepFocus<Result>(action: () => Promise<Result>): Promise<Result> {
  const program = await Promise.race([findUsersProgram(), wait(MAX_DELAY_MS)]);
  if (!program) return action();
  const running = action();
  returnFocus(program, running).catch(ignored("the X server has ended"));
  return running;
}

/** Returns the window that has the focus; undefined if it is a bot's own browser or there is no X server. */
async function findUsersProgram(): Promise<FocusedWindow | undefined> {
  display ??= XDisplay.open();
  const server = await display;
  try {
    const window = await server?.activeWindow();
    return server && window && !(await isOwnBrowser(server, window)) ? { server, window } : undefined;
  } catch {
    display = undefined; // connect again, because the X server may have restarted
    return undefined;
  }
}

async function returnFocus({ server, window }: FocusedWindow, action: Promise<unknown>): Promise<void> {
  let usersWindow = window;
  let end = Number.POSITIVE_INFINITY;
  // Stop soon after the focus was returned, even if the action is still running: a click that opens a dialog ends only
  // when the dialog is closed, and the user must be able to switch to the browser to answer it.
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
