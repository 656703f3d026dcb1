import { extname, isAbsolute, join, relative } from "node:path";
import { decodeUrlPart } from "@shared/links/decode-url-part";
import { fileResponse } from "@shared/start/page-files";

/** The code page's origin. Like the main page, it is served by intercepting requests. */
export const CODE_ORIGIN = "http://orvane-ide.localhost";

const INDEX = "/index.html";

/** Serves the code page from `folder`. The page routes itself, so paths without an extension get the index page. */
export async function serveCodePage(folder: string, request: Request): Promise<Response> {
  const { pathname, search, hash } = new URL(request.url);
  const path = decodeUrlPart(pathname);
  if (path?.endsWith(INDEX)) {
    return Response.redirect(CODE_ORIGIN + encodeURI(path.slice(0, -INDEX.length) || "/") + search + hash, 307);
  }
  const inside = path === undefined ? ".." : relative(folder, join(folder, path));
  if (inside.startsWith("..") || isAbsolute(inside)) return new Response("Not found", { status: 404 });
  return fileResponse(join(folder, extname(inside) ? inside : INDEX), pathname.startsWith("/assets/"));
}
