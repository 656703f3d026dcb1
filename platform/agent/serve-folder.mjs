// Serves a folder over HTTP. Usage: node serve.mjs FOLDER --port PORT
import { createReadStream, realpathSync, statSync } from "node:fs";
import { createServer } from "node:http";
import { extname, isAbsolute, join, normalize, relative, resolve } from "node:path";

const [folder = ".", , port = "3000"] = process.argv.slice(2);
const root = resolve(folder);
/**
 * Matches the paths of hidden files: files such as `.env` often contain secrets, and the site can be shared publicly.
 * Excludes `.pnpm`, because the packages that pnpm installs are links into it.
 */
const HIDDEN = /[\\/]\.(?!(?:well-known|pnpm)(?:[\\/]|$))/;
/** @type {Record<string, string>} */
const TYPES = {
  ".html": "text/html; charset=utf-8",
  ".css": "text/css; charset=utf-8",
  ".js": "text/javascript; charset=utf-8",
  ".mjs": "text/javascript; charset=utf-8",
  ".json": "application/json",
  ".txt": "text/plain; charset=utf-8",
  ".md": "text/plain; charset=utf-8",
  ".svg": "image/svg+xml",
  ".png": "image/png",
  ".jpg": "image/jpeg",
  ".jpeg": "image/jpeg",
  ".gif": "image/gif",
  ".webp": "image/webp",
  ".pdf": "application/pdf",
};

if (!isFolder(root)) fail(`There is no folder ${folder}`);

const server = createServer((request, response) => {
  const file = fileFor(request.url ?? "/");
  if (!file) return response.writeHead(404, { "content-type": "text/plain" }).end("Not found");
  const type = TYPES[extname(file).toLowerCase()] ?? "application/octet-stream";
  response.writeHead(200, { "content-type": type, "cache-control": "no-store" });
  createReadStream(file).pipe(response);
});
// On the user's own computer, the folder must not be open to everybody in the same network.
server.on("connection", (socket) => {
  if (!/^(?:::1$|(?:::ffff:)?127\.)/.test(socket.remoteAddress ?? "")) socket.destroy();
});
server.on("error", (problem) => fail(`Port ${port} can't be used: ${problem.message}`));
// Include the file name in the URL, so that the app can still show the file after this server has stopped.
const start = fileFor("/") ? "index.html" : "";
server.listen(Number(port), () => console.log(`Serving ${folder} at http://localhost:${port}/${start}`));

/** Omits the line break, because the agent takes the first complete line as a sign that the server is running. */
function fail(/** @type {string} */ reason) {
  process.stdout.write(reason);
  process.exit(1);
}

function fileFor(/** @type {string} */ address) {
  try {
    const path = normalize(`/${decodeURIComponent(address.replace(/[?#].*$/, ""))}`);
    if (HIDDEN.test(path)) return undefined;
    const wanted = join(root, path);
    const file = isFolder(wanted) ? join(wanted, "index.html") : wanted;
    return statSync(file).isFile() && isPublic(realpathSync(file)) ? file : undefined;
  } catch {
    return undefined;
  }
}

/** Checks the real path of a file, because a downloaded website can contain links to the user's private files. */
function isPublic(/** @type {string} */ file) {
  const path = relative(realpathSync(root), file);
  // `HIDDEN` also matches the ".." at the start of a path outside the folder.
  return !isAbsolute(path) && !HIDDEN.test(`/${path}`);
}

function isFolder(/** @type {string} */ path) {
  return statSync(path, { throwIfNoEntry: false })?.isDirectory() ?? false;
}
