import { spawn, spawnSync } from "node:child_process";
import { createHash } from "node:crypto";
import { existsSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { fileURLToPath } from "node:url";
import { findBrowser } from "./browser.mjs";
import { lockCheckout } from "./checkout-lock.mjs";

export const projectFolder = fileURLToPath(new URL("..", import.meta.url));

/** A file that only an unpacked release has. A release comes with its packages and its build. */
export const RELEASE_MARKER = "RELEASE";
export const isRelease = existsSync(join(projectFolder, RELEASE_MARKER));

const MIN_NODE = { major: 20, minor: 19 };

/** Holds the digest of the lockfile that `node_modules` was installed from. */
const STAMP = join(projectFolder, "node_modules", ".set-up");

/** Exists while packages are being installed, and after an installation that did not succeed. */
const UNFINISHED = join(projectFolder, "dist/packages.unfinished");

/**
 * Prints the message, which should name a next step, and exits with code 1.
 * @type {(message: string) => never}
 */
export const exitWithError = (message) => {
  console.error(message);
  process.exit(1);
};

/**
 * Checks the Node.js version and installs the packages if they are missing or out of date. Those that only development
 * and tests need are installed on request, and kept up to date from then on.
 */
export function setUp({ forDevelopment = false } = {}) {
  const [major = 0, minor = 0] = process.versions.node.split(".").map(Number);
  const isOld = major < MIN_NODE.major || (major === MIN_NODE.major && minor < MIN_NODE.minor);
  const needed = `${MIN_NODE.major}.${MIN_NODE.minor}`;
  if (isOld) exitWithError(`Orvane needs Node.js ${needed} or later; this is ${process.versions.node}.`);
  if (isRelease || hasPackages(forDevelopment)) return;
  const unlock = lockCheckout();
  if (!hasPackages(forDevelopment)) installPackages(forDevelopment || hasDevelopmentPackages());
  unlock();
}

function hasPackages(/** @type {boolean} */ forDevelopment) {
  const isCurrent = existsSync(STAMP) && readFileSync(STAMP, "utf8") === packagesDigest();
  return isCurrent && (!forDevelopment || hasDevelopmentPackages());
}

function hasDevelopmentPackages() {
  return existsSync(join(projectFolder, "node_modules/vitest"));
}

function packagesDigest() {
  const lock = readFileSync(join(projectFolder, "package-lock.json"));
  return createHash("sha256").update(lock).update(process.platform).update(process.arch).digest("hex");
}

function installPackages(/** @type {boolean} */ forDevelopment) {
  console.log("Installing packages, which can take a few minutes…");
  // An interrupted installation leaves packages half written, which `npm install` would take as complete.
  const command = existsSync(UNFINISHED) ? "ci" : "install";
  writeFileSync(UNFINISHED, "");
  rmSync(STAMP, { force: true });
  const npm = process.platform === "win32" ? "npm.cmd" : "npm";
  const options = [command, "--no-save", "--no-audit", "--no-fund", "--no-update-notifier", "--loglevel=error"];
  const { status } = spawnSync(npm, [...options, forDevelopment ? "--include=dev" : "--omit=dev"], {
    cwd: projectFolder,
    stdio: "inherit",
    shell: process.platform === "win32",
  });
  if (status !== 0) exitWithError("The packages could not be installed. Check the connection, then run this again.");
  writeFileSync(STAMP, packagesDigest());
  rmSync(UNFINISHED);
}

/** Returns the browser's path. If there is none and ORVANE_BROWSER is not set, tries to install Chromium first. */
export function ensureBrowser() {
  const found = findBrowser();
  if (found || isRelease || process.env.ORVANE_BROWSER) return found;
  installSystemPackage("Chromium", "chromium");
  return findBrowser();
}

/** The packages behind the programs that tests run, by program. Most tests are skipped if theirs is missing. */
const TEST_PROGRAMS = {
  git: "git",
  pgrep: "procps",
  python3: "python3",
  ...(!process.env.DISPLAY && { Xvfb: "xvfb" }),
  "dbus-daemon": "dbus",
  openbox: "openbox",
  "lxqt-panel": "lxqt-panel",
  xdotool: "xdotool",
  wmctrl: "wmctrl",
  "xdg-open": "xdg-utils",
};

/** Tries to install the system's packages that the tests need, and names those that are still missing then. */
export function ensureTestPrograms() {
  if (process.platform !== "linux") return;
  const missing = missingTestPackages();
  if (missing.length > 0) installSystemPackage(missing.join(", "), ...missing);
  const stillMissing = missingTestPackages();
  if (stillMissing.length === 0) return;
  console.log(`Not installed, so some tests are skipped or fail: ${stillMissing.join(", ")}`);
}

function missingTestPackages() {
  const programs = Object.entries(TEST_PROGRAMS).filter(([program]) => spawnSync("which", [program]).status !== 0);
  const speech = Object.entries(SPEECH_PACKAGES).filter(([, file]) => !existsSync(file));
  return [...programs.map(([, name]) => name), ...speech.map(([name]) => name)];
}

/** The packages behind the local platform's speech recognition and synthesis, each with a file that it installs. */
const SPEECH_PACKAGES = {
  pocketsphinx: "/usr/bin/pocketsphinx_continuous",
  "pocketsphinx-en-us": "/usr/share/pocketsphinx/model/en-us/en-us",
  flite: "/usr/bin/flite",
};

/** Tries to install the speech programs of the local platform in the background. */
export function ensureSpeech() {
  const isComplete = Object.values(SPEECH_PACKAGES).every((file) => existsSync(file));
  if (isComplete || isRelease || !canInstallSystemPackages()) return;
  // Detached, so that stopping the app cannot interrupt the package manager.
  const command = installCommand(Object.keys(SPEECH_PACKAGES));
  spawn("/bin/sh", ["-c", command], { detached: true, stdio: "ignore" }).unref();
}

/** Does nothing unless running as root on a system with apt-get. */
function installSystemPackage(/** @type {string} */ title, /** @type {string[]} */ ...names) {
  if (!canInstallSystemPackages()) return;
  console.log(`Installing ${title}…`);
  spawnSync("/bin/sh", ["-c", installCommand(names)], { stdio: ["ignore", "ignore", "inherit"] });
}

function canInstallSystemPackages() {
  return process.platform === "linux" && process.getuid?.() === 0 && existsSync("/usr/bin/apt-get");
}

/**
 * Waits for another installation to end, such as that of a second checkout. If the system lacks one of the packages, the
 * others are installed one by one.
 */
function installCommand(/** @type {string[]} */ names) {
  const aptGet = "DEBIAN_FRONTEND=noninteractive apt-get -qq -o DPkg::Lock::Timeout=120";
  const install = `${aptGet} install -y --no-install-recommends`;
  const list = names.join(" ");
  return `${aptGet} update; ${install} ${list} || for name in ${list}; do ${install} $name; done`;
}
