import { join } from "node:path";
import { runnerImport } from "vite";
import { parseCommandLine } from "./options.mjs";
import { exitWithError, projectFolder } from "./set-up.mjs";

const USAGE = `node scripts/translations.mjs LANGUAGE [--reviewed]
Records which English text each translation in src/i18n/LANGUAGE was made from, and counts what is left to translate.
Lists the translations whose English text has changed since. Revise them, then run it again with --reviewed.`;

const { values, positionals } = parseCommandLine(USAGE, {
  allowPositionals: true,
  options: { reviewed: { type: "boolean" } },
});
/** @type {{ module: typeof import("../src/i18n/checks/checksums") }} */
const { module } = await runnerImport(join(projectFolder, "src/i18n/checks/checksums.ts"), {
  root: projectFolder,
  configFile: false,
  logLevel: "error",
});
console.log(module.updateChecksums(positionals[0] ?? "", values.reviewed ?? false) ?? exitWithError(USAGE));
