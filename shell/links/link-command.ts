import { rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";

/**
 * Matches names of secret variables. They are not written to the file, because the app stores their values encrypted
 * after the first use.
 */
const SECRET = /SECRET|TOKEN|PASSWORD/;

interface Start {
  /** The start script and its options. */
  readonly script: readonly string[];
  readonly dataFolder: string;
  readonly environment: NodeJS.ProcessEnv;
}

/**
 * Returns the command that opens links with this install; the link is appended to it. Programs that run it do not have
 * this process's environment, so the settings of a hosted platform are written to a file for them.
 */
export function linkCommand({ script, dataFolder, environment }: Start): string[] {
  const file = join(dataFolder, "platform.env");
  if (!environment.ORVANE_BACKEND_URL) {
    rmSync(file, { force: true });
    return [process.execPath, ...script, "--"];
  }
  const settings = Object.entries(environment).filter(([name]) => name.startsWith("ORVANE_") && !SECRET.test(name));
  writeFileSync(file, settings.map(([name, value]) => `${name}=${quoteSetting(value)}\n`).join(""), { mode: 0o600 });
  return [process.execPath, `--env-file=${file}`, ...script, "--"];
}

/** Quotes a value for the settings file, whose format has no escapes. */
function quoteSetting(value = ""): string {
  return value.includes("'") ? `\`${value}\`` : `'${value}'`;
}
