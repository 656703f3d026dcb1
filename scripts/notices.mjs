import { cpSync, mkdirSync, readdirSync, readFileSync, rmSync } from "node:fs";
import { join } from "node:path";
import { projectFolder } from "./set-up.mjs";

const NOTICE = /^(licen[cs]e|copying|notice)/i;

/** `npm start` builds the app, so these are dependencies too, although they are not part of it. */
const BUILD_TOOLS = ["@tailwindcss/vite", "@vitejs/plugin-react", "vite"];

/**
 * An entry of a lockfile, which has one for each folder in `node_modules`, and one for the project itself.
 * @typedef {{ version?: string, dependencies?: Record<string, string>, optionalDependencies?: Record<string, string> }} LockedPackage
 */

/** Copies the licences of all packages that the app ships into `folder`, in a folder per package. */
export function writeNotices(/** @type {string} */ folder) {
  const { packages } = JSON.parse(readFileSync(join(projectFolder, "package-lock.json"), "utf8"));
  rmSync(folder, { recursive: true, force: true });
  for (const path of shippedPackages(packages)) {
    const source = join(projectFolder, path);
    if (!isInstalled(source)) continue; // Optional packages for other systems are listed but not installed.
    const name = path.slice(path.lastIndexOf("node_modules/") + "node_modules/".length).replace("/", "-");
    const target = join(folder, `${name}-${packages[path].version}`);
    mkdirSync(target, { recursive: true });
    for (const file of ["package.json", ...readdirSync(source).filter((entry) => NOTICE.test(entry))]) {
      cpSync(join(source, file), join(target, file), { recursive: true });
    }
  }
}

/**
 * The folders of the packages that the app needs at run time, directly or through another package.
 * @param {Readonly<Record<string, LockedPackage>>} packages
 */
export function shippedPackages(packages) {
  /** @type {Set<string>} */
  const shipped = new Set();
  const addDependencies = (/** @type {string} */ folder) => {
    const { dependencies, optionalDependencies } = packages[folder] ?? {};
    for (const name of Object.keys({ ...dependencies, ...optionalDependencies })) {
      const found = resolvePackage(packages, folder, name);
      if (!found || shipped.has(found) || BUILD_TOOLS.includes(name) || name.startsWith("@types/")) continue;
      shipped.add(found);
      addDependencies(found);
    }
  };
  addDependencies("");
  return [...shipped];
}

/**
 * Finds the package that `name` means in a folder's modules: the nearest `node_modules` that has it.
 * @param {Readonly<Record<string, LockedPackage>>} packages
 * @param {string} folder
 * @param {string} name
 * @returns {string | undefined}
 */
function resolvePackage(packages, folder, name) {
  const path = `${folder && `${folder}/`}node_modules/${name}`;
  if (packages[path] || !folder) return packages[path] && path;
  return resolvePackage(packages, folder.slice(0, Math.max(folder.lastIndexOf("/node_modules/"), 0)), name);
}

function isInstalled(/** @type {string} */ folder) {
  try {
    return readdirSync(folder).includes("package.json");
  } catch {
    return false;
  }
}
