import { fork } from "node:child_process";
import { existsSync, mkdirSync, mkdtempSync, readdirSync, renameSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { dirname, join, relative, sep } from "node:path";
import { setTimeout as wait } from "node:timers/promises";

const START_TIMEOUT_MS = 120_000;

/** How long another start of the app, which waits until this one has quit, may take to lock the data folder. */
const REOPEN_TIMEOUT_MS = 300;

/** Delays before retrying a rename. On Windows, a virus scanner or an exiting process can briefly lock a file. */
const WINDOWS_RETRY_DELAYS_MS = [100, 400, 1000, 3000];

/** Whether a termination signal has arrived since the new version was started. */
let isInterrupted = false;

/**
 * `staged` is the unpacked new version, alone with its archive in a work folder. `args` are the app's options.
 * @typedef {{ installed: string, staged: string, data: string, args: string[], restart: boolean }} Update
 * @typedef {[from: string, to: string]} Rename
 */

/**
 * Replaces the installed app, whose processes must have ended, and puts it back if the new version does not start.
 * After a restart, resolves with the exit code of the restarted app. If another start of the app has locked the data
 * folder since the quit, discards the update, because the running app would load the files of two versions.
 * @param {Update} update
 */
export async function installUpdate(update) {
  const { installed, staged, data, args, restart } = update;
  const workFolder = dirname(staged);
  process.chdir(dirname(installed));
  await wait(REOPEN_TIMEOUT_MS);
  if (existsSync(join(data, "window-in-use.json"))) {
    console.log("[orvane updater] the app is open again, so the update waits");
    removeFolder(workFolder);
    return 0;
  }
  /** @type {Rename[]} */
  const done = [];
  try {
    for (const rename of planSwap(update, process.platform)) {
      await renameWithRetries(rename);
      done.push(rename);
    }
    const app = await (restart ? startApp(installed, args) : tryApp(installed));
    removeFolder(workFolder);
    console.log("[orvane updater] the update is installed");
    return await app.exited;
  } catch (error) {
    const message = `The update could not be installed (${error instanceof Error ? error.message : error}). The previous version is back.`;
    for (const [from, to] of done.reverse()) await renameWithRetries([to, from]);
    removeFolder(workFolder);
    console.warn(`[orvane updater] ${message}`);
    saveErrorForNextStart(data, message);
    return restart && !isInterrupted ? (await startApp(installed, args)).exited : 1;
  }
}

/**
 * Returns the renames that swap the two versions. Normally, the two folders themselves are renamed. Their entries are
 * renamed one by one in two cases: on Windows, which cannot rename a folder that is the working directory of the user's
 * terminal, and if the app's folder also holds files that are not the app's, such as the data folder, which must stay.
 * @param {Pick<Update, "installed" | "staged" | "data">} update
 * @param {string} platform
 * @returns {Rename[]}
 */
export function planSwap({ installed, staged, data }, platform) {
  const previous = join(dirname(staged), "previous");
  const entries = readdirSync(staged);
  const [dataEntry] = relative(installed, data).split(sep);
  if (dataEntry && entries.includes(dataEntry))
    throw new Error(`the data folder is inside ${join(installed, dataEntry)}`);
  const present = readdirSync(installed);
  if (platform !== "win32" && present.every((name) => entries.includes(name)))
    return [
      [installed, previous],
      [staged, installed],
    ];

  const replaced = present.filter((name) => entries.includes(name));
  /** @type {(from: string, to: string) => (name: string) => Rename} */
  const move = (from, to) => (name) => [join(from, name), join(to, name)];
  return [...replaced.map(move(installed, previous)), ...entries.map(move(staged, installed))];
}

async function renameWithRetries(/** @type {Rename} */ [from, to]) {
  mkdirSync(dirname(to), { recursive: true });
  for (const delay of process.platform === "win32" ? WINDOWS_RETRY_DELAYS_MS : []) {
    try {
      return renameSync(from, to);
    } catch {
      await wait(delay);
    }
  }
  renameSync(from, to);
}

/**
 * Runs the start script in `folder` and resolves once it reports that the app is up. Passes termination signals on.
 * @param {string} folder
 * @param {string[]} args
 */
async function startApp(folder, args, isSilent = false) {
  const child = fork(join(folder, "scripts/start.mjs"), args, {
    cwd: folder,
    stdio: ["inherit", isSilent ? "ignore" : "inherit", "inherit", "ipc"],
  });
  for (const signal of ["SIGINT", "SIGTERM", "SIGHUP"]) {
    process.on(signal, () => {
      isInterrupted = true;
      child.kill();
    });
  }
  /** @type {Promise<number>} */
  const exited = new Promise((resolve) => child.once("exit", (code) => resolve(code ?? 1)));
  const timeout = setTimeout(() => child.kill(), START_TIMEOUT_MS);
  const hasStarted = await Promise.race([
    new Promise((resolve) => child.once("message", () => resolve(true))),
    exited.then(() => false),
  ]);
  clearTimeout(timeout);
  if (!hasStarted) {
    throw new Error(
      isInterrupted ? "it was interrupted, for example by a shutdown of the computer" : "the new version did not start",
    );
  }
  return { exited, stop: () => child.kill() };
}

/**
 * Starts the new version without a window and with an empty data folder, to check that it works. Used after a quit,
 * when the app must not be restarted.
 */
async function tryApp(/** @type {string} */ folder) {
  const data = mkdtempSync(join(tmpdir(), "orvane-trial-"));
  try {
    const app = await startApp(folder, ["--web", "--port", "0", "--data", data], true);
    app.stop();
    await app.exited;
    return { exited: Promise.resolve(0) };
  } finally {
    removeFolder(data);
  }
}

/** The app shows the message at its next start, and deletes the file. Never throws: the app must still start. */
function saveErrorForNextStart(/** @type {string} */ data, /** @type {string} */ message) {
  try {
    writeFileSync(join(data, "update-error.txt"), message);
  } catch (error) {
    console.warn("[orvane updater] the error could not be saved for the next start:", error);
  }
}

/** Never throws: a leftover folder must not undo an installation, and the next download removes it. */
function removeFolder(/** @type {string} */ folder) {
  try {
    rmSync(folder, { recursive: true, force: true, maxRetries: 3 });
  } catch (error) {
    console.warn(`[orvane updater] ${folder} could not be removed:`, error);
  }
}
