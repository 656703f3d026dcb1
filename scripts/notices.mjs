import { cpSync, mkdirSync, readdirSync, readFileSync, rmSync } from "node:fs";
import { join } from "node:path";
import { projectFolder } from "./set-up.mjs";

const NOTICE = /^(licen[cs]e|copying|notice)/i;

/** Copies the licences of all packages that the app ships into `folder`, in a folder per package. */
export function writeNotices(/** @type {string} */ folder) {
  const { packages } = JSON.parse(readFileSync(join(projectFolder, "package-lock.json"), "utf8"));
  rmSync(folder, { recursive: true, force: true });
  for (const [path, { dev, version }] of Object.entries(packages)) {
    const source = join(projectFolder, path);
    // Optional packages for other systems are listed but not installed.
    if (!path || dev || !isInstalled(source)) continue;
    const name = path.slice(path.lastIndexOf("node_modules/") + "node_modules/".length).replace("/", "-");
    const target = join(folder, `${name}-${version}`);
    mkdirSync(target, { recursive: true });
    for (const file of ["package.json", ...readdirSync(source).filter((entry) => NOTICE.test(entry))]) {
      cpSync(join(source, file), join(target, file), { recursive: true });
    }
  }
}

function isInstalled(/** @type {string} */ folder) {
  try {
    return readdirSync(folder).includes("package.json");
  } catch {
    return false;
  }
}
