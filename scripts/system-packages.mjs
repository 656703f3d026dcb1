import { spawn, spawnSync } from "node:child_process";
import { existsSync } from "node:fs";
import { findBrowser } from "./browser.mjs";
import { isRelease } from "./set-up.mjs";

/** The programs from the system's package manager that the app and its tests use. */

/** Returns the browser's path. If there is none and ORVANE_BROWSER is not set, tries to install Chromium first. */
export function ensureBrowser() {
  const found = findBrowser();
  if (found || isRelease || process.env.ORVANE_BROWSER) return found;
  installSystemPackage("Chromium", "chromium");
  return findBrowser();
}

/** The system packages for the local platform's speech recognition and synthesis, each with a file that it installs. */
const SPEECH_PACKAGES = {
  pocketsphinx: "/usr/bin/pocketsphinx_continuous",
  "pocketsphinx-en-us": "/usr/share/pocketsphinx/model/en-us/en-us",
  flite: "/usr/bin/flite",
};

/** The system packages of programs that tests run, by program. Most tests are skipped if their program is missing. */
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

/** Tries to install the system packages that the tests need, and prints the names of those that are still missing. */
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

/** Tries to install the speech programs of the local platform in the background. */
export function ensureSpeech() {
  const isComplete = Object.values(SPEECH_PACKAGES).every((file) => existsSync(file));
  if (isComplete || isRelease || !canInstallSystemPackages()) return;
  // Detached, so that stopping the app cannot interrupt the package manager.
  const command = installCommand(Object.keys(SPEECH_PACKAGES));
  spawn("/bin/sh", ["-c", command], { detached: true, stdio: "ignore" }).unref();
}

/** Installs system packages. Does nothing unless running as root on a system with apt-get. */
function installSystemPackage(/** @type {string} */ title, /** @type {string[]} */ ...names) {
  if (!canInstallSystemPackages()) return;
  console.log(`Installing ${title}…`);
  spawnSync("/bin/sh", ["-c", installCommand(names)], { stdio: ["ignore", "ignore", "inherit"] });
}

function canInstallSystemPackages() {
  return process.platform === "linux" && process.getuid?.() === 0 && existsSync("/usr/bin/apt-get");
}

/**
 * Returns the shell command for installing packages. It waits for other installations, such as that of a second
 * checkout. If one package is unavailable, it installs the others one by one.
 */
function installCommand(/** @type {string[]} */ names) {
  const aptGet = "DEBIAN_FRONTEND=noninteractive apt-get -qq -o DPkg::Lock::Timeout=120";
  const install = `${aptGet} install -y --no-install-recommends`;
  const list = names.join(" ");
  return `${aptGet} update; ${install} ${list} || for name in ${list}; do ${install} $name; done`;
}
