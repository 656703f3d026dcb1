import { rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";

/** Variables with these names are not passed on: the app stores their values encrypted after the first use. */
const SECRET = /SECRET|TOKEN|PASSWORD/;

interface Start {
  /** The start script, and the options that it was given. */
  readonly script: readonly string[];
  readonly dataFolder: string;
  readonly environment: NodeJS.ProcessEnv;
}

/**
 * Returns the command that opens links with this install; a link is appended to it. The programs that run it do not
 * have this process's environment, so a file keeps the settings of a hosted platform for them.
 */
export function linkCommand({ script, dataFolder, environment }: Start): string[] {
  const file = join(dataFolder, "platform.env");
  if (!environment.ORVANE_BACKEND_URL) {
    rmSync(file, { force: true });
    return [process.execPath, ...script, "--"];
  }
  const settings = Object.entries(environment).filter(([name]) => name.startsWith("ORVANE_") && !SECRET.test(name));
  writeFileSync(file, settings.map(([name, value]) => `${name}=${quote(value)}\n`).join(""), { mode: 0o600 });
  return [process.execPath, `--env-file=${file}`, ...script, "--"];
}

/** The file's format has no escapes. */
function quote(value = ""): string {
  return value.includes("'") ? `\`${value}\`` : `'${value}'`;
}
