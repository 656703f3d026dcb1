import { spawn } from "node:child_process";
import { readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { prepareTests } from "./prepare-tests.mjs";
import { projectFolder } from "./set-up.mjs";

/**
 * `npm test`: runs format and lint (including the import rules), the type check and all tests in parallel. Arguments
 * are passed on to Vitest.
 */
const env = await prepareTests();

const report = join(tmpdir(), `orvane-tests-${process.pid}.json`);
const binFolder = join(projectFolder, "node_modules/.bin");
const results = await Promise.all([
  run("Format and lint", "biome", ["check", "--error-on-warnings"]),
  run("Types", "tsc", ["--project", "."]),
  run("Tests", "vitest", [
    "run",
    "--reporter=default",
    "--reporter=json",
    `--outputFile.json=${report}`,
    ...process.argv.slice(2),
  ]),
]);

const { passed, failed } = readReport();
const failures = failed + results.filter((succeeded) => !succeeded).length - (failed > 0 ? 1 : 0);
console.log(`\n${passed} passed, ${failures} failed`);
// Not `process.exit`: it would cut off output that is still queued for a pipe.
process.exitCode = failures === 0 ? 0 : 1;

/** Runs a tool and prints its output only when it exits, so that the output of parallel tools is not interleaved. */
function run(/** @type {string} */ title, /** @type {string} */ program, /** @type {string[]} */ args) {
  return new Promise((/** @type {(succeeded: boolean) => void} */ resolve) => {
    const child = spawn(join(binFolder, program), args, {
      cwd: projectFolder,
      shell: process.platform === "win32",
      env: { ...env, FORCE_COLOR: process.stdout.isTTY ? "1" : "0" },
    });
    let output = "";
    child.stdout.on("data", (text) => (output += text));
    child.stderr.on("data", (text) => (output += text));
    child.on("close", (code) => {
      console.log(`\n── ${title}: ${code === 0 ? "passed" : "failed"}\n${output.trim()}`);
      resolve(code === 0);
    });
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
