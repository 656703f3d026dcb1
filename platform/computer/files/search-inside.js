import { readdirSync, readFileSync, statSync } from "node:fs";

// Runs inside the sandbox, in /workspace, so that a slow pattern or a huge folder cannot block the platform. Arguments:
// `names SUBSTRING TYPE LIMIT` (TYPE is "file", "directory" or "") or `text PATTERN`. Prints JSON.

const MATCHES_MAX = 1000;
const FILE_MAX = 2 * 1024 * 1024;
const SKIPPED = new Set([".git", "node_modules"]);

const [kind, ...wanted] = process.argv.slice(1);
console.log(JSON.stringify(kind === "text" ? findText(wanted[0] ?? "") : findNames(wanted)));

/** @returns {Generator<{ path: string, isFolder: boolean }>} */
function* walk(folder = "") {
  const entries = readdirSync(folder || ".", { withFileTypes: true });
  for (const entry of entries.sort((one, other) => (one.name < other.name ? -1 : 1))) {
    const path = folder + entry.name;
    const isFolder = entry.isDirectory();
    if (isFolder || entry.isFile()) yield { path, isFolder };
    if (isFolder && !SKIPPED.has(entry.name)) yield* walk(`${path}/`);
  }
}

function findNames(/** @type {string[]} */ [part = "", type = "", limit = ""]) {
  const found = [];
  for (const { path, isFolder } of walk()) {
    if (found.length >= (Number(limit) || 100)) break;
    const isWanted = type === "" || (type === "directory") === isFolder;
    if (isWanted && path.toLowerCase().includes(part.toLowerCase())) found.push(path);
  }
  return found;
}

function findText(/** @type {string} */ text) {
  const pattern = new RegExp(text, "g");
  const found = [];
  for (const { path, isFolder } of walk()) {
    if (isFolder || statSync(path).size > FILE_MAX) continue;
    const content = readFileSync(path, "utf8");
    if (content.includes("\0")) continue;
    let offset = 0;
    for (const [index, line] of content.split("\n").entries()) {
      const matches = [...line.matchAll(pattern)].filter(([match]) => match !== "");
      if (matches.length > 0) {
        const submatches = matches.map((match) => {
          const start = Buffer.byteLength(line.slice(0, match.index));
          return { match: { text: match[0] }, start, end: start + Buffer.byteLength(match[0]) };
        });
        found.push({ path, lines: line, line_number: index + 1, absolute_offset: offset, submatches });
      }
      if (found.length >= MATCHES_MAX) return found;
      offset += Buffer.byteLength(line) + 1;
    }
  }
  return found;
}
