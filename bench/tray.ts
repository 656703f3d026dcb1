import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { setTimeout as sleep } from "node:timers/promises";
import { canRunSession, openSession, type Session } from "../e2e/session";
import { build } from "../scripts/build.mjs";
import type { Browser } from "../shell/host/browser";
import { SessionBus } from "../shell/host/linux/session-bus";
import type { Benchmark } from "./benchmark";
import { openAppWindow, waitForPaint } from "./window";

const RUNS = 7;
const WATCHER = "org.kde.StatusNotifierWatcher";

/** An empty list if no desktop session can run, because the app then has no tray icon. */
export const benchmarks: readonly Benchmark[] = canRunSession
  ? [
      {
        name: "tray: from the start to the app's first painted frame, against a start without a session bus",
        limit: 1.05,
        measure: () =>
          withSession(async (_session, data) => {
            const withTray: number[] = [];
            const without: number[] = [];
            // Discard the first start with and without the tray, because it also creates the browser profile.
            for (let run = 0; run <= RUNS; run++) {
              withTray.push(await timeStart(join(data, "tray"), await SessionBus.open()));
              without.push(await timeStart(join(data, "none"), undefined));
            }
            return Math.min(...withTray.slice(1)) / Math.min(...without.slice(1));
          }),
      },
      {
        name: "tray: coming back from the tray, against a start",
        limit: 0.1,
        measure: () =>
          withSession(async (session, data) => {
            const bus = await SessionBus.open();
            const { browser, time } = await openAppWindow(data, bus);
            const returns: number[] = [];
            for (let run = 0; run < RUNS; run++) returns.push(await timeReturn(session, browser));
            await browser.close();
            bus?.close();
            return Math.min(...returns) / time;
          }),
      },
    ]
  : [];

async function withSession(measure: (session: Session, data: string) => Promise<number>): Promise<number> {
  await build();
  const session = await openSession();
  session.startPanel();
  const before = { ...process.env };
  Object.assign(process.env, session.environment);
  const data = mkdtempSync(join(tmpdir(), "orvane-bench-"));
  try {
    const ping = ["--session", "--print-reply", `--dest=${WATCHER}`, "/", "org.freedesktop.DBus.Peer.Ping"];
    while (!session.run("dbus-send", ...ping)) await sleep(100);
    return await measure(session, data);
  } finally {
    process.env = before;
    session.stop();
    rmSync(data, { recursive: true, force: true });
  }
}

async function timeStart(data: string, bus: SessionBus | undefined): Promise<number> {
  const { browser, time } = await openAppWindow(data, bus);
  await browser.close();
  bus?.close();
  return time;
}

/** Hides the window, and measures the time from a click on the icon to the next painted frame, in milliseconds. */
async function timeReturn(session: Session, { devtools, pageId }: Browser): Promise<number> {
  const { sessionId } = await devtools.send("Target.attachToTarget", { targetId: pageId, flatten: true });
  const evaluate = async (expression: string) =>
    (await devtools.send("Runtime.evaluate", { expression, returnByValue: true }, sessionId)).result.value;
  const bus = await SessionBus.open();
  const destination = await findIcon(bus);
  const isListed = () => session.run("wmctrl", "-l").includes(" Orvane");
  while (isListed()) {
    await evaluate("void vyr.windowControls.close()");
    await sleep(300);
  }
  const item = { path: "/StatusNotifierItem", destination, interface: "org.kde.StatusNotifierItem" };
  const startedAt = performance.now();
  const clicked = bus?.call({ ...item, member: "Activate", signature: "ii", body: [0, 0] });
  await waitForPaint(devtools, pageId, "!document.hidden");
  const time = performance.now() - startedAt;
  await clicked;
  bus?.close();
  return time;
}

/** Waits until the app has registered its tray icon. Returns the app's bus name. */
async function findIcon(bus: SessionBus | undefined): Promise<string> {
  const properties = {
    path: "/StatusNotifierWatcher",
    destination: WATCHER,
    interface: "org.freedesktop.DBus.Properties",
  };
  const body = [WATCHER, "RegisteredStatusNotifierItems"];
  for (;;) {
    const items = await bus?.call({ ...properties, member: "Get", signature: "ss", body });
    const [name] = /:[\d.]+/.exec(JSON.stringify(items)) ?? [];
    // The app hides its window only after the tray has responded.
    await sleep(500);
    if (name) return name;
  }
}
