import { build } from "./build.mjs";
import { HOSTED_VARIABLES } from "./hosted-platform.mjs";
import { exitWithError, setUp } from "./set-up.mjs";
import { ensureBrowser, ensureTestPrograms } from "./system-packages.mjs";

/** Installs and builds what the tests need, and returns the environment to run them in. */
export async function prepareTests() {
  setUp({ forDevelopment: true });
  const browser = ensureBrowser();
  ensureTestPrograms();
  if (!browser) exitWithError("End-to-end tests need a Chromium-family browser. Install one, or set ORVANE_BROWSER.");
  await build();
  /** @type {NodeJS.ProcessEnv} */
  const env = { ...process.env, NODE_ENV: "test", ORVANE_BROWSER: browser };
  // Tests must never reach the hosted platform that the developer has configured.
  for (const variable of Object.values(HOSTED_VARIABLES)) delete env[variable];
  return env;
}
