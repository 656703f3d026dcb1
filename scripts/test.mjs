import { spawn } from "node:child_process";
import { readFileSync, rmSync } from "node:fs";
import { availableParallelism, tmpdir } from "node:os";
import { join } from "node:path";
import { prepareTests } from "./prepare-tests.mjs";
import { projectFolder } from "./set-up.mjs";

/**
 * `npm test`: checks format, lint (including the import rules) and types, then runs all tests, which report as they go.
 * Arguments are passed on to Vitest.
 */
const args = process.argv.slice(2);
// Limit the workers, because each end-to-end test also runs a browser and a platform.
if (!args.some((arg) => arg.startsWith("--maxWorkers"))) {
  args.push(`--maxWorkers=${Math.ceil(availableParallelism() * 0.6)}`);
}
const env = await prepareTests();

const report = join(tmpdir(), `orvane-tests-${process.pid}.json`);
const failedChecks = (
  await Promise.all([
    runCheck("Format and lint", "biome", ["check", "--error-on-warnings"]),
    runCheck("Types", "tsc", ["--project", "."]),
  ])
).filter((check) => check !== undefined);
const testsPassed = await runTool("vitest", [
  "run",
  ...(process.stdout.isTTY ? [] : ["--no-color"]),
  "--reporter=./scripts/test-reporter.ts",
  "--reporter=json",
  `--outputFile.json=${report}`,
  ...args,
]);

const { passed, failed } = readReport();
const failures = Math.max(failed, testsPassed ? 0 : 1) + failedChecks.length;
for (const { title, output } of failedChecks) console.log(`\n── ${title}: failed\n${output}`);
console.log(`\n${passed} passed, ${failures} failed`);
// Do not call `process.exit`, which would truncate output that is still queued for a pipe.
process.exitCode = failures === 0 ? 0 : 1;

/** Prints whether the check succeeded. Returns the output of a failed one, which belongs below that of the tests. */
async function runCheck(/** @type {string} */ title, /** @type {string} */ program, /** @type {string[]} */ args) {
  let output = "";
  const succeeded = await runTool(program, args, (text) => (output += text));
  console.log(`── ${title}: ${succeeded ? "passed" : "failed"}`);
  return succeeded ? undefined : { title, output: output.trim() };
}

/**
 * Runs a tool of this project and returns whether it succeeded. Prints its output, unless a callback takes it.
 * @param {string} program
 * @param {string[]} args
 * @param {(text: string) => void} [onOutput]
 * @returns {Promise<boolean>}
 */
function runTool(program, args, onOutput) {
  return new Promise((resolve) => {
    const child = spawn(join(projectFolder, "node_modules/.bin", program), args, {
      cwd: projectFolder,
      shell: process.platform === "win32",
      env,
      stdio: onOutput ? "pipe" : "inherit",
    });
    for (const stream of [child.stdout, child.stderr]) stream?.on("data", (text) => onOutput?.(String(text)));
    child.on("close", (code) => resolve(code === 0));
  });
}

function readReport() {
  try {
    const { numPassedTests, numFailedTests } = JSON.parse(readFileSync(report, "utf8"));
    rmSync(report, { force: true });
    return { passed: Number(numPassedTests), failed: Number(numFailedTests) };
  } catch {
    return { passed: 0, failed: 1 };
  }
}
