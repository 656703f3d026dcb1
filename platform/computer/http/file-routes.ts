import { isUtf8 } from "node:buffer";
import { Readable } from "node:stream";
import { type Context, Hono } from "hono";
import { getMimeType, mimes } from "hono/utils/mime";
import { z } from "zod";
import { ComputerError } from "../computer-error";
import type { FolderFiles, ReceivedFile } from "../files/folder-files";
import { changedFiles, ignoredNames } from "../files/repository";
import { searchNames, searchText } from "../files/search";
import type { ComputerEnv } from "./access";
import { readAll, readForm } from "./multipart";
import { readBody } from "./read-body";

const UPLOAD_MAX = 100 * 1024 * 1024;
const BYTES = "application/octet-stream";
const TYPES = {
  ...mimes,
  flac: "audio/flac",
  m4a: "audio/mp4",
  m4v: "video/x-m4v",
  md: "text/markdown",
  mkv: "video/x-matroska",
  mov: "video/quicktime",
  ogg: "audio/ogg",
  ts: "text/typescript",
  wav: "audio/wav",
};

const onePath = z.object({ path: z.string().min(1) });
const twoPaths = z.object({ from: z.string().min(1), to: z.string().min(1) });

export function fileRoutes(): Hono<ComputerEnv> {
  const routes = new Hono<ComputerEnv>();

  routes.use("/file/*", async (context, next) => {
    const { computer } = context.var;
    const isRead = context.req.method === "GET";
    if (isRead && context.req.query("path")?.includes(".zendrel")) await computer.hooks.beforeAgentFilesRead(computer);
    await next();
    if (!isRead) computer.hooks.onUserActivity(computer);
  });
  const filesOf = (context: Context<ComputerEnv>) => context.var.computer.files;
  const pathOf = (context: Context<ComputerEnv>) => context.req.query("path") ?? ".";

  routes.get("/file", async (context) => {
    const path = pathOf(context);
    // Treat a missing memory folder as empty, because it exists only once the bot has stored something. Browsers would
    // log a 404 as an error.
    if (/(^|\/)\.zendrel\/memory\/?$/.test(path) && !(await filesOf(context).exists(path))) return context.json([]);
    const listed = await filesOf(context).list(path);
    const ignored = await ignoredNames(context.var.computer, path);
    return context.json(listed.map((file) => ({ ...file, ignored: ignored.has(file.name) })));
  });
  routes.get("/file/status", async (context) => context.json(await changedFiles(context.var.computer)));
  routes.get("/file/content", async (context) => {
    const path = pathOf(context);
    return context.json(describeContent(path, await filesOf(context).read(path)));
  });
  routes.get("/file/raw", async (context) => {
    const path = pathOf(context);
    const file = await filesOf(context).open(path);
    const type = mediaTypeOf(path) ?? BYTES;
    const headers = {
      // Never send text/html: clients take it for the fallback page of a runtime that lacks this route.
      "content-type": type === "text/html" ? BYTES : type,
      "content-length": String((await file.stat()).size),
      // Block scripts, which SVG, XHTML and XML files may contain: a link to this URL opens the file with the owner's
      // cookie.
      "content-security-policy": "sandbox",
      "x-content-type-options": "nosniff",
    };
    return new Response(Readable.toWeb(file.createReadStream()) as ReadableStream, { headers });
  });

  routes.get("/find/file", async (context) => {
    const { query = "", type = "", limit = "" } = context.req.query();
    return jsonResponse(await searchNames(context.var.awake.machine, query, type, limit));
  });
  routes.get("/find", async (context) => {
    return jsonResponse(await searchText(context.var.awake.machine, context.req.query("pattern") ?? ""));
  });

  routes.post("/file/upload", async (context) => {
    if (Number(context.req.header("content-length")) > UPLOAD_MAX + 64 * 1024) throw fileTooLargeError();
    return context.json(await storeForm(filesOf(context), context.req.raw));
  });
  routes.post("/file/mkdir", async (context) => {
    const { path } = await readBody(context, onePath);
    await filesOf(context).makeFolder(path);
    return context.json({ path });
  });
  routes.post("/file/rename", async (context) => {
    const { from, to } = await readBody(context, twoPaths);
    await filesOf(context).rename(from, to);
    return context.json({ from, to });
  });
  routes.delete("/file", async (context) => {
    const { path } = await readBody(context, onePath);
    await filesOf(context).remove(path);
    return context.json({ path });
  });
  return routes;
}

function jsonResponse(text: string): Response {
  return new Response(text, { headers: { "content-type": "application/json" } });
}

function mediaTypeOf(path: string): string | undefined {
  return getMimeType(path, TYPES)?.split(";")[0];
}

function describeContent(path: string, bytes: Buffer): object {
  const type = mediaTypeOf(path);
  const mayBeText = type === undefined || /^text\/|json|xml|rtf/.test(type);
  return mayBeText && isUtf8(bytes) && !bytes.includes(0)
    ? { type: "text", content: bytes.toString("utf8"), mimeType: type ?? "text/plain" }
    : { type: "binary", content: bytes.toString("base64"), encoding: "base64", mimeType: type ?? BYTES };
}

/**
 * Stores the files of a multipart form: either a part `file`, which goes into the folder `path` under the name
 * `filename`, or a part whose name is the full path.
 */
async function storeForm(files: FolderFiles, request: Request): Promise<{ path: string; size: number }[]> {
  const fields: Record<string, string> = {};
  const received: { file: ReceivedFile; name: string; fileName: string }[] = [];
  try {
    for await (const { name, fileName, body } of readForm(
      request.headers.get("content-type") ?? "",
      bytesOf(request),
    )) {
      // Form encoding turns every line break into CRLF, even in file names.
      if (fileName === undefined) fields[name] = (await readAll(body)).toString("utf8").replaceAll("\r\n", "\n");
      else received.push({ file: await files.stageUpload(body), name: name.replaceAll("\r\n", "\n"), fileName });
    }
    return await Promise.all(
      received.map(async ({ file, name, fileName }) => {
        const path = name === "file" ? `${fields.path ?? "/workspace"}/${fields.filename ?? fileName}` : name;
        return { path: await file.moveTo(path), size: file.size };
      }),
    );
  } finally {
    await Promise.all(received.map(({ file }) => file.drop()));
  }
}

async function* bytesOf(request: Request): AsyncGenerator<Uint8Array> {
  let size = 0;
  for await (const piece of request.body ?? []) {
    size += piece.length;
    if (size > UPLOAD_MAX + 64 * 1024) throw fileTooLargeError();
    yield piece;
  }
}

function fileTooLargeError(): ComputerError {
  return new ComputerError(413, "Files must be 100 MB or smaller");
}
