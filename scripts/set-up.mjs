import { spawnSync } from "node:child_process";
import { createHash } from "node:crypto";
import { existsSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { fileURLToPath } from "node:url";
import { lockCheckout } from "./checkout-lock.mjs";

export const projectFolder = fileURLToPath(new URL("..", import.meta.url));

/** A marker file that only an unpacked release contains. A release includes its packages and its build. */
export const RELEASE_MARKER = "RELEASE";
export const isRelease = existsSync(join(projectFolder, RELEASE_MARKER));

/** The lowest supported minor version of each older major version, as in `engines` of `package.json`. */
const MIN_MINOR_VERSIONS = new Map([
  [20, 19],
  [22, 12],
]);

/** The file with the digest of the lockfile from which `node_modules` was installed. */
const STAMP = join(projectFolder, "node_modules", ".set-up");

/** A marker file that exists while packages are being installed, and after a failed installation. */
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
  const isSupported = major > 22 || minor >= (MIN_MINOR_VERSIONS.get(major) ?? Number.POSITIVE_INFINITY);
  if (!isSupported) {
    exitWithError(`Orvane needs Node.js 20 (20.19 or later) or 22.12 or later; this is ${process.versions.node}.`);
  }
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
  // After an interrupted installation, use `npm ci`: `npm install` would treat incomplete packages as installed.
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
