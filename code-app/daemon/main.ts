import { randomBytes } from "node:crypto";
import { existsSync } from "node:fs";
import { takeLock } from "@shared/start/lock-file";
import { ignoreOutputErrors } from "@shared/start/safe-output";
import { VERSION } from "../version";
import { lockFileOf, resolveHavrelHome } from "./control";
import { Daemon } from "./daemon";
import { listen } from "./server";

const HOME_CHECK_MS = 5000;

async function main(): Promise<void> {
  ignoreOutputErrors();
  const home = resolveHavrelHome();
  const lock = await takeLock(lockFileOf(home));
  if ("takenBy" in lock) return;
  const daemon = new Daemon(home);
  const credential = randomBytes(32).toString("hex");
  const { port } = await listen(daemon, credential);
  lock.publishAddress(`http://127.0.0.1:${port}`, { credential, version: VERSION });

  // Without these listeners, an error in the background work for one agent would end the daemon and all other agents.
  for (const event of ["unhandledRejection", "uncaughtException"] as const)
    process.on(event, (error) => console.error("background work failed:", error));
  for (const signal of ["SIGTERM", "SIGINT"] as const) {
    process.once(signal, async () => {
      await daemon.stop();
      lock.release();
      process.exit();
    });
  }
  // Exit if the lock file disappears, because nothing could find and stop this process any more.
  setInterval(() => existsSync(lockFileOf(home)) || process.exit(), HOME_CHECK_MS);
}

main();
