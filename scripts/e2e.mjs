import { spawnSync } from "node:child_process";
import { join } from "node:path";
import { prepareTests } from "./prepare-tests.mjs";
import { projectFolder } from "./set-up.mjs";

/** `npm run e2e`: builds what changed, then runs the end-to-end tests. Arguments are passed on to Vitest. */
const env = await prepareTests();
const vitest = join(projectFolder, "node_modules/vitest/vitest.mjs");
const args = [vitest, "run", "--project=e2e", ...process.argv.slice(2)];
const { status } = spawnSync(process.execPath, args, { cwd: projectFolder, env, stdio: "inherit" });
process.exit(status ?? 1);
