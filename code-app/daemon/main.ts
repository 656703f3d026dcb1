import { randomBytes } from "node:crypto";
import { existsSync } from "node:fs";
import { ignored } from "@shared/errors/ignored";
import { takeLock } from "@shared/start/lock-file";
import { VERSION } from "../version";
import { lockFileOf, resolveHavrelHome } from "./control";
import { Daemon } from "./daemon";
import { listen } from "./server";

const HOME_CHECK_MS = 5000;

async function main(): Promise<void> {
  // Without a listener, the process would exit when its log file cannot be written, for example on a full disk.
  process.stderr.on("error", ignored("the log is only for troubleshooting"));
  const home = resolveHavrelHome();
  const lock = await takeLock(lockFileOf(home));
  if ("takenBy" in lock) return;
  const daemon = new Daemon(home);
  const credential = randomBytes(32).toString("hex");
  const { port } = await listen(daemon, credential);
  lock.publishAddress(`http://127.0.0.1:${port}`, { credential, version: VERSION });

  // An error in the background work for one agent must not end all others.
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
