import { homedir } from "node:os";
import { join } from "node:path";
import { parseArgs } from "node:util";
import { exitWithError } from "./set-up.mjs";

/**
 * Parses the command line. Prints the usage and exits on `--help` or on an invalid argument.
 * @template {import("node:util").ParseArgsConfig} Config
 * @param {string} usage
 * @param {Config} config
 */
export function parseCommandLine(usage, config) {
  if (process.argv.includes("--help")) {
    console.log(usage);
    process.exit(0);
  }
  try {
    return parseArgs(config);
  } catch (error) {
    return exitWithError(`${error instanceof Error ? error.message : error}\n${usage}`);
  }
}

export function parsePort(/** @type {string} */ text) {
  if (!/^\d+$/.test(text) || Number(text) > 65535)
    exitWithError(`--port needs a number from 0 to 65535, not "${text}".`);
  return Number(text);
}

/** Parses an http(s) URL, or exits with an error that names the option or variable it came from. */
export function parseHttpUrl(/** @type {string} */ name, /** @type {string} */ text) {
  if (!/^https?:\/\//i.test(text) || !URL.canParse(text)) exitWithError(`${name} needs an http(s) URL, not "${text}".`);
  return new URL(text);
}

export function defaultDataFolder() {
  if (process.platform === "darwin") return join(homedir(), "Library/Application Support/Orvane");
  if (process.platform === "win32") return join(process.env.APPDATA ?? homedir(), "Orvane");
  return join(process.env.XDG_DATA_HOME || join(homedir(), ".local/share"), "orvane");
}
