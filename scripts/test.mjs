import { spawn } from "node:child_process";
import { readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { build } from "./build.mjs";
import { giveUp, needBrowser, projectFolder, setUp, wantScreen } from "./set-up.mjs";

/**
 * Everything that must hold before a change lands: format and lint (with the table of rooms), types, and all tests.
 * They run side by side; arguments go on to the test runner.
 */
setUp();
const browser = needBrowser();
if (!browser) giveUp("The journeys need a Chromium-family browser. Install one, or name it in ORVANE_BROWSER.");
wantScreen();
await build();

const report = join(tmpdir(), `orvane-tests-${process.pid}.json`);
const programs = join(projectFolder, "node_modules/.bin");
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
const failures = failed + results.filter((isGood) => !isGood).length - (failed > 0 ? 1 : 0);
console.log(`\n${passed} passed, ${failures} failed`);
process.exit(failures === 0 ? 0 : 1);

/** Runs a program of the project and shows what it said once it is done. */
function run(/** @type {string} */ title, /** @type {string} */ program, /** @type {string[]} */ args) {
  return new Promise((/** @type {(isGood: boolean) => void} */ resolve) => {
    const child = spawn(join(programs, program), args, {
      cwd: projectFolder,
      shell: process.platform === "win32",
      // Building leaves "production" there.
      env: { ...process.env, NODE_ENV: "test", ORVANE_BROWSER: browser, FORCE_COLOR: process.stdout.isTTY ? "1" : "0" },
    });
    let output = "";
    child.stdout.on("data", (text) => (output += text));
    child.stderr.on("data", (text) => (output += text));
    child.on("close", (code) => {
      console.log(`\n── ${title}: ${code === 0 ? "good" : "failed"}\n${output.trim()}`);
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
