/** The `orvane-ide` command. It runs from a release's `dist/orvane-code/bin`, and starts the app of that release. */
import { statSync } from "node:fs";
import { resolve } from "node:path";

const USAGE = `orvane-ide [folder] [options]
Opens a folder, by default the current one, in Orvane Code. If Orvane is not running, it starts in this terminal.
The options are those of \`npm start\`, such as --data DIR.`;

const START_SCRIPT = new URL("../../../scripts/start.mjs", import.meta.url);

const args = process.argv.slice(2);
if (args.includes("--help")) {
  console.log(USAGE);
  process.exit();
}
const [path = ".", ...options] = args[0]?.startsWith("-") ? [".", ...args] : args;
const folder = resolve(path);
if (!statSync(folder, { throwIfNoEntry: false })?.isDirectory()) {
  console.error(`${folder} is not a folder.\n${USAGE}`);
  process.exit(1);
}
process.argv = [...process.argv.slice(0, 2), ...options, folder];
await import(START_SCRIPT.href);
