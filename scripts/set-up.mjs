import { spawnSync } from "node:child_process";
import { createHash } from "node:crypto";
import { existsSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { fileURLToPath } from "node:url";
import { findBrowser } from "./browser.mjs";
import { lockCheckout } from "./checkout-lock.mjs";

export const projectFolder = fileURLToPath(new URL("..", import.meta.url));

const NODE_NEEDED = { major: 20, minor: 19 };

/** Tells for which list of packages the last installation was. */
const STAMP = join(projectFolder, "node_modules", ".set-up");

/**
 * Ends the program with one sentence that says what to do.
 * @type {(sentence: string) => never}
 */
export const giveUp = (sentence) => {
  console.error(sentence);
  process.exit(1);
};

/** Brings a fresh checkout, or one that has changed, to where the project's programs can run. */
export function setUp() {
  const [major = 0, minor = 0] = process.versions.node.split(".").map(Number);
  const isOld = major < NODE_NEEDED.major || (major === NODE_NEEDED.major && minor < NODE_NEEDED.minor);
  const needed = `${NODE_NEEDED.major}.${NODE_NEEDED.minor}`;
  if (isOld) giveUp(`Orvane needs Node.js ${needed} or later; this is ${process.versions.node}.`);
  if (hasPackages()) return;
  const unlock = lockCheckout();
  if (!hasPackages()) installPackages();
  unlock();
}

function hasPackages() {
  return existsSync(STAMP) && readFileSync(STAMP, "utf8") === packagesDigest();
}

function packagesDigest() {
  const lock = readFileSync(join(projectFolder, "package-lock.json"));
  return createHash("sha256").update(lock).update(process.platform).update(process.arch).digest("hex");
}

function installPackages() {
  console.log("Installing packages…");
  const npm = process.platform === "win32" ? "npm.cmd" : "npm";
  const { status } = spawnSync(npm, ["install", "--no-save", "--no-audit", "--no-fund", "--loglevel=error"], {
    cwd: projectFolder,
    stdio: "inherit",
    shell: process.platform === "win32",
    env: { ...process.env, NODE_ENV: "development" },
  });
  if (status !== 0) giveUp("The packages could not be installed. Check the connection, then run this again.");
  writeFileSync(STAMP, packagesDigest());
}

/** The browser's path. Installs one where the system's packages bring it, unless the person has named another. */
export function needBrowser() {
  const found = findBrowser();
  if (found || process.env.ORVANE_BROWSER) return found;
  installSystemPackage("Chromium", "chromium");
  return findBrowser();
}

/** A screen in memory, for tests that open windows on a machine without one. They do without where it is missing. */
export function wantScreen() {
  const hasScreen = process.platform !== "linux" || Boolean(process.env.DISPLAY);
  if (!hasScreen && spawnSync("Xvfb", ["-help"]).error) installSystemPackage("a screen for tests", "xvfb");
}

/** Only root can, and only where the system has its usual tool for it. */
function installSystemPackage(/** @type {string} */ title, /** @type {string} */ name) {
  const canInstall = process.platform === "linux" && process.getuid?.() === 0 && existsSync("/usr/bin/apt-get");
  if (!canInstall) return;
  console.log(`Installing ${title}…`);
  /** @type {import("node:child_process").SpawnSyncOptions} */
  const quietly = {
    stdio: ["ignore", "ignore", "inherit"],
    env: { ...process.env, DEBIAN_FRONTEND: "noninteractive" },
  };
  spawnSync("apt-get", ["update", "-qq"], quietly);
  spawnSync("apt-get", ["install", "-qq", "-y", "--no-install-recommends", name], quietly);
}
