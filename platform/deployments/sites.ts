import { realpath, stat } from "node:fs/promises";
import { join, sep } from "node:path";
import { ignored } from "@shared/errors/ignored";
import { sendFile } from "@shared/start/page-files";

const SITE_HOST = /^live-([a-z0-9-]+)\.localhost$/;

/** The host name of a site, from the part that is its own. Being a site of its own, it shares no cookies with others. */
export function siteHostName(host: string): string {
  return `live-${host}.localhost`;
}

/** The site's own part of a host name; undefined if the name is not a site's. */
export function siteHostOf(hostName: string): string | undefined {
  return SITE_HOST.exec(hostName)?.[1];
}

/** Responds with a file of a site. A link is followed only within the site's folder. */
export async function respondWithFile(folder: string, request: Request): Promise<Response> {
  if (request.method !== "GET" && request.method !== "HEAD") {
    return new Response("This site only serves files.", { status: 405, headers: { allow: "GET, HEAD" } });
  }
  const { pathname, search } = new URL(request.url);
  const names = namesOf(pathname);
  const root = await realpath(folder).catch(ignored("answered as not found"));
  const found = names && root && (await realpath(join(root, ...names)).catch(ignored("answered as not found")));
  if (!found || !(found === root || found.startsWith(root + sep))) return notFound();
  if (!(await stat(found)).isDirectory()) return sendFile(found, false);
  // Relative links in the folder's page need the slash.
  if (!pathname.endsWith("/"))
    return new Response(null, { status: 308, headers: { location: `${pathname}/${search}` } });
  const index = await realpath(join(found, "index.html")).catch(ignored("answered as not found"));
  return index?.startsWith(root + sep) ? sendFile(index, false) : notFound();
}

/** Splits a URL path into file names; undefined if one of them cannot be a file's. */
function namesOf(pathname: string): readonly string[] | undefined {
  try {
    const names = decodeURIComponent(pathname).split("/").filter(Boolean);
    return names.some((name) => name === ".." || /[\\\0]/.test(name)) ? undefined : names;
  } catch {
    return undefined;
  }
}

function notFound(): Response {
  return new Response("There is no such page.", { status: 404 });
}
