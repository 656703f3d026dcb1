import { createHash, createPrivateKey, createPublicKey, sign } from "node:crypto";
import { cpSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join, resolve } from "node:path";
import { buildRelease } from "./build.mjs";
import { parseCommandLine } from "./options.mjs";
import { exitWithError, projectFolder, RELEASE_MARKER, setUp } from "./set-up.mjs";

const USAGE = `npm run release -- --version X.Y.Z --out DIR
Writes the archive for this system, its manifest and the manifest's signature into DIR.
ORVANE_RELEASE_KEY must be the path of an Ed25519 private key in PEM form:
  openssl genpkey -algorithm ed25519 -out release-key.pem`;

const MANIFEST = { darwin: "latest-mac.yml", linux: "latest-linux.yml" }[String(process.platform)] ?? "latest.yml";

const { version, out } = parseCommandLine(USAGE, {
  options: { version: { type: "string" }, out: { type: "string" } },
}).values;
if (!version || !out) exitWithError(USAGE);
const privateKey = readPrivateKey();
setUp();
const [semver, tar, yaml] = await Promise.all([import("semver"), import("tar"), import("yaml")]);
if (semver.valid(version) !== version) exitWithError(`--version needs a version such as 1.2.3, not "${version}".`);

// npm runs scripts in the project's folder; INIT_CWD is where the user ran it.
const outFolder = resolve(process.env.INIT_CWD ?? "", out);
const archiveName = `orvane-${version}-${process.platform}-${process.arch}.tar.gz`;
const workFolder = mkdtempSync(join(tmpdir(), "orvane-release-"));
try {
  await assembleRelease(join(workFolder, "orvane"), version);
  mkdirSync(outFolder, { recursive: true });
  await tar.create({ gzip: true, portable: true, cwd: workFolder, file: join(outFolder, archiveName) }, ["orvane"]);
} finally {
  rmSync(workFolder, { recursive: true, force: true });
}

const archive = readFileSync(join(outFolder, archiveName));
const file = { url: archiveName, sha512: createHash("sha512").update(archive).digest("base64"), size: archive.length };
const manifest = Buffer.from(yaml.stringify({ version, files: [file] }, { lineWidth: 0 }));
writeFileSync(join(outFolder, MANIFEST), manifest);
writeFileSync(join(outFolder, `${MANIFEST}.sig`), `${sign(null, manifest, privateKey).toString("base64")}\n`);
console.log(`Wrote ${archiveName}, ${MANIFEST} and its signature to ${outFolder}`);

function readPrivateKey() {
  const path = process.env.ORVANE_RELEASE_KEY;
  if (!path) exitWithError(USAGE);
  try {
    const key = createPrivateKey(readFileSync(resolve(process.env.INIT_CWD ?? "", path)));
    if (key.asymmetricKeyType === "ed25519") return key;
  } catch {
    // The error is reported below, as for a key of the wrong type.
  }
  return exitWithError(`${path} is not a readable Ed25519 private key.\n${USAGE}`);
}

/** Copies everything that `npm start` needs into `folder`, so that it need not install or build anything. */
async function assembleRelease(/** @type {string} */ folder, /** @type {string} */ version) {
  const publicKey = createPublicKey(privateKey)
    .export({ format: "der", type: "spki" })
    .subarray(-32)
    .toString("base64");
  await buildRelease(folder, { version, publicKey });
  // Copy the packages that cannot be bundled: those with native binaries, `detect-libc`, which one of them needs, and
  // Playwright. `@fontsource` contains the web fonts of the local platform, which needs only the WOFF2 files.
  const packages = ["@lydell", "@node-datachannel", "node-datachannel", "detect-libc", "opusscript", "@fontsource"];
  packages.push("playwright-core");
  if (process.platform === "win32") packages.push("koffi", "@koromix");
  for (const path of ["scripts", "chrome-extension", ...packages.map((name) => `node_modules/${name}`)]) {
    const filter = (/** @type {string} */ source) => !/\.(?:test\.ts|woff)$/.test(source);
    cpSync(join(projectFolder, path), join(folder, path), { recursive: true, dereference: true, filter });
  }
  cpSync(join(projectFolder, "code-app/bin"), join(folder, "dist/orvane-code/bin"), { recursive: true });
  const { name, type, engines, scripts } = JSON.parse(readFileSync(join(projectFolder, "package.json"), "utf8"));
  const packageJson = { name, version, private: true, type, engines, scripts: { start: scripts.start } };
  writeFileSync(join(folder, "package.json"), `${JSON.stringify(packageJson, null, 2)}\n`);
  writeFileSync(join(folder, RELEASE_MARKER), `${version}\n`);
}
