import { cpSync, mkdirSync, readdirSync, readFileSync, rmSync } from "node:fs";
import { basename, join } from "node:path";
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
    // A package can also contain the work of others, such as fonts, with licences of its own.
    const files = readdirSync(source, { encoding: "utf8", recursive: true });
    const notices = files.filter((file) => NOTICE.test(basename(file)) && !file.includes("node_modules"));
    for (const file of ["package.json", ...notices]) {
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
