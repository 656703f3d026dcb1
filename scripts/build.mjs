import { createHash } from "node:crypto";
import { existsSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { lockCheckout } from "./checkout-lock.mjs";
import { projectFolder } from "./set-up.mjs";

/** These bring binaries. All other packages are built into the programs, which start in half the time then. */
const NATIVE_PACKAGES = ["@lydell/node-pty"];

/**
 * What is built, from which folders and files. Programs run on plain Node.js.
 * @typedef {{ name: string, sources: string[], program?: string }} Target
 */

const SHARED = ["shared", "package-lock.json", "vite.config.ts", "tsconfig.json"];

/** @type {Target[]} */
const TARGETS = [
  { name: "page", sources: ["src", "public", "index.html", ...SHARED] },
  { name: "platform", sources: ["platform", ...SHARED], program: "platform/main.ts" },
  { name: "shell", sources: ["shell", "package.json", ...SHARED], program: "shell/main.ts" },
];

/** Builds what has changed since it was last built, each into its folder in `dist/`. */
export async function build() {
  if (changedTargets().length === 0) return;
  const unlock = lockCheckout();
  try {
    await Promise.all(changedTargets().map(buildTarget));
  } finally {
    unlock();
  }
}

function changedTargets() {
  return TARGETS.map((target) => ({ target, digest: digestOf(target.sources) })).filter(
    ({ target, digest }) => !existsSync(stampOf(target)) || readFileSync(stampOf(target), "utf8") !== digest,
  );
}

/** @param {{ target: Target, digest: string }} changed */
async function buildTarget({ target, digest }) {
  // Whoever starts this may be in development or a test, and would get React's slow form.
  process.env.NODE_ENV = "production";
  const vite = await import("vite");
  rmSync(stampOf(target), { force: true });
  await vite.build(settingsOf(target));
  writeFileSync(stampOf(target), digest);
}

/**
 * @param {Target} target
 * @returns {import("vite").InlineConfig}
 */
function settingsOf({ name, program }) {
  const common = { root: projectFolder, logLevel: /** @type {const} */ ("warn"), mode: "production" };
  if (!program) return common;
  return {
    ...common,
    configFile: false,
    publicDir: false,
    ssr: { noExternal: true, external: NATIVE_PACKAGES },
    resolve: { tsconfigPaths: true },
    build: { ssr: program, outDir: join("dist", name), target: "node20", emptyOutDir: true },
  };
}

/** @param {Target} target */
function stampOf({ name }) {
  return join(projectFolder, "dist", `${name}.built`);
}

/** Changes with the name, size or time of any file; tests do not count. */
function digestOf(/** @type {string[]} */ sources) {
  const digest = createHash("sha256");
  const add = (/** @type {string} */ path) => {
    const file = join(projectFolder, path);
    const found = statSync(file, { throwIfNoEntry: false });
    if (found?.isDirectory()) for (const name of readdirSync(file).sort()) add(join(path, name));
    else if (found && !/\.test\.tsx?$/.test(path)) digest.update(`${path} ${found.size} ${found.mtimeMs}\n`);
  };
  for (const source of sources) add(source);
  return digest.digest("hex");
}
