import { spawnSync } from "node:child_process";
import { createHash } from "node:crypto";
import { existsSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { lockCheckout } from "./checkout-lock.mjs";
import { CODE_TARGETS } from "./code-targets.mjs";
import { writeNotices } from "./notices.mjs";
import { projectFolder } from "./set-up.mjs";

/**
 * Packages that are not bundled, because they contain native binaries or other files. Bundling all others halves the
 * start-up time.
 */
const EXTERNAL_PACKAGES = ["@lydell/node-pty", "node-datachannel", "opusscript", "koffi", "playwright-core"];

/**
 * A build output and the paths it depends on. `entry` is set for the programs that run on Node.js. `config` adds to the
 * Vite configuration, and `releaseDir` is the folder in a release's `dist`; by default `name`.
 * @typedef {{ name: string, sources: string[], entry?: string, config?: import("vite").InlineConfig, releaseDir?: string }} Target
 */

const COMMON_SOURCES = ["shared", "package-lock.json", "vite.config.ts", "tsconfig.json"];

/** @type {Target[]} */
const TARGETS = [
  { name: "page", sources: ["src", "public", "index.html", ".env", ...COMMON_SOURCES] },
  { name: "platform", sources: ["platform", ...COMMON_SOURCES], entry: "platform/main.ts" },
  { name: "shell", sources: ["shell", "package.json", ...COMMON_SOURCES], entry: "shell/main.ts" },
  { name: "worker", sources: ["worker", ...COMMON_SOURCES], entry: "worker/main.ts" },
  {
    name: "website-walker",
    sources: ["shell/design/website", ...COMMON_SOURCES],
    config: {
      configFile: false,
      publicDir: false,
      build: {
        lib: {
          entry: "shell/design/website/walker/walk-page.ts",
          formats: ["iife"],
          name: "walker",
          fileName: () => "walker.js",
        },
        outDir: "dist/website-walker",
        target: "es2023",
      },
    },
  },
  { name: "page-server", sources: ["shell/page-server", ...COMMON_SOURCES], entry: "shell/page-server/main.ts" },
  { name: "chrome-host", sources: ["worker/chrome-host", ...COMMON_SOURCES], entry: "worker/chrome-host/main.ts" },
  ...(process.platform === "win32"
    ? [{ name: "windows-desktop", sources: ["shell/host", ...COMMON_SOURCES], entry: "shell/host/windows/main.ts" }]
    : []),
  ...CODE_TARGETS.map((target) => ({ ...target, sources: [...target.sources, ...COMMON_SOURCES] })),
];

/** Builds each of the named targets (by default all) into `dist/<name>`, unless its sources are unchanged. */
export async function build(names = TARGETS.map(({ name }) => name)) {
  if (changedTargets(names).length === 0) return;
  const unlock = lockCheckout();
  try {
    // Check again, because another process may have built them while this one waited for the lock.
    const changed = changedTargets(names);
    if (changed.length === 0) return;
    console.log("Building the app…");
    writeNotices(join(projectFolder, "dist/third-party"));
    await Promise.all(changed.map(buildTarget));
  } finally {
    unlock();
  }
}

/**
 * Builds all targets into `folder`/dist, with the release's version and public key compiled in.
 * @param {string} folder
 * @param {import("../shared/start/release").Release} release
 */
export async function buildRelease(folder, release) {
  writeNotices(join(folder, "dist/third-party"));
  const define = { ORVANE_RELEASE: JSON.stringify(release) };
  await Promise.all(
    TARGETS.map((target) =>
      runVite(target, {
        define,
        build: { outDir: join(folder, "dist", target.releaseDir ?? target.name), emptyOutDir: true },
      }),
    ),
  );
}

/**
 * Builds all targets in another process, for a caller that continues to run: it would otherwise keep the bundler's
 * memory, some 270 MB. Exits if the build fails.
 */
export function buildInOtherProcess() {
  if (changedTargets(TARGETS.map(({ name }) => name)).length === 0) return;
  const { status } = spawnSync(process.execPath, [join(projectFolder, "scripts/build-app.mjs")], { stdio: "inherit" });
  if (status !== 0) process.exit(status ?? 1);
}

function changedTargets(/** @type {string[]} */ names) {
  return TARGETS.filter(({ name }) => names.includes(name))
    .map((target) => ({ target, digest: digestOf(target.sources) }))
    .filter(
      ({ target, digest }) => !existsSync(stampFile(target)) || readFileSync(stampFile(target), "utf8") !== digest,
    );
}

/** @param {{ target: Target, digest: string }} changed */
async function buildTarget({ target, digest }) {
  rmSync(stampFile(target), { force: true });
  await runVite(target);
  writeFileSync(stampFile(target), digest);
}

/**
 * @param {Target} target
 * @param {import("vite").InlineConfig} [overrides]
 */
async function runVite(target, overrides = {}) {
  // Overwrite an inherited NODE_ENV: "development" or "test" would bundle React's slow development build.
  process.env.NODE_ENV = "production";
  const vite = await import("vite");
  await vite.build(vite.mergeConfig(vite.mergeConfig(viteConfig(target), target.config ?? {}), overrides));
}

/**
 * @param {Target} target
 * @returns {import("vite").InlineConfig}
 */
function viteConfig({ name, entry }) {
  const common = {
    root: projectFolder,
    logLevel: /** @type {const} */ ("warn"),
    mode: "production",
    build: { rolldownOptions: { checks: { pluginTimings: false } } },
  };
  if (!entry) return common;
  return {
    ...common,
    configFile: false,
    publicDir: false,
    ssr: { noExternal: true, external: EXTERNAL_PACKAGES },
    resolve: { tsconfigPaths: true },
    build: { ...common.build, ssr: entry, outDir: join("dist", name), target: "node20", emptyOutDir: true },
  };
}

/** @param {Target} target */
function stampFile({ name }) {
  return join(projectFolder, "dist", `${name}.built`);
}

/** Hashes the path, size and modification time of every source file except tests, and the VITE_* build settings. */
function digestOf(/** @type {string[]} */ sources) {
  const digest = createHash("sha256");
  const add = (/** @type {string} */ path) => {
    const file = join(projectFolder, path);
    const stats = statSync(file, { throwIfNoEntry: false });
    if (stats?.isDirectory()) for (const name of readdirSync(file).sort()) add(join(path, name));
    else if (stats && !/\.test\.tsx?$/.test(path)) digest.update(`${path} ${stats.size} ${stats.mtimeMs}\n`);
  };
  for (const source of sources) add(source);
  const settings = Object.entries(process.env).filter(([name]) => name.startsWith("VITE_"));
  digest.update(JSON.stringify(settings.sort()));
  return digest.digest("hex");
}
