import { realpath, stat } from "node:fs/promises";
import { join, relative, sep } from "node:path";
import { ignored } from "@shared/errors/ignored";
import { fileResponse } from "@shared/start/page-files";

const SITE_HOST = /^live-([a-z0-9-]+)\.localhost$/;

/** Returns the host name of a site. Browsers treat each as a separate site, so sites share no cookies. */
export function siteHostName(host: string): string {
  return `live-${host}.localhost`;
}

/** Returns the subdomain of a site's host name, or undefined if it is not a site's host name. */
export function siteHostOf(hostName: string): string | undefined {
  return SITE_HOST.exec(hostName)?.[1];
}

/** Responds with a file of a site. Follows symbolic links only to visible files within the site's folder. */
export async function respondWithFile(folder: string, request: Request): Promise<Response> {
  if (request.method !== "GET" && request.method !== "HEAD") {
    return new Response("This site only serves files.", { status: 405, headers: { allow: "GET, HEAD" } });
  }
  const { pathname, search } = new URL(request.url);
  const names = namesOf(pathname);
  const root = await realpath(folder).catch(ignored("answered as not found"));
  const found = names && root && (await realpath(join(root, ...names)).catch(ignored("answered as not found")));
  if (!found || !isPublic(found, root)) return notFoundResponse();
  if (!(await stat(found)).isDirectory()) return fileResponse(found, false);
  // Redirect to the URL with a slash, which relative links in the page depend on.
  if (!pathname.endsWith("/"))
    return new Response(null, { status: 308, headers: { location: `${pathname}/${search}` } });
  const index = await realpath(join(found, "index.html")).catch(ignored("answered as not found"));
  if (index && isPublic(index, root)) return fileResponse(index, false);
  return notFoundResponse("This folder has no index.html. Add the name of a page to the address.");
}

function isPublic(path: string, root: string): boolean {
  const isInside = path === root || path.startsWith(root + sep);
  return isInside && !relative(root, path).split(sep).some(isHidden);
}

/**
 * Splits a URL path into file names. Returns undefined if one of them is invalid or hidden: hidden files such as `.env`
 * often contain secrets.
 */
function namesOf(pathname: string): readonly string[] | undefined {
  try {
    const names = decodeURIComponent(pathname).split("/").filter(Boolean);
    return names.some((name) => isHidden(name) || /[\\\0]/.test(name)) ? undefined : names;
  } catch {
    return undefined;
  }
}

/** `.pnpm` does not count as hidden, because the packages that pnpm installs are links into that folder. */
function isHidden(name: string): boolean {
  return /^\.(?!(?:well-known|pnpm)$)/.test(name);
}

function notFoundResponse(reason = "There is no such page."): Response {
  return new Response(reason, { status: 404 });
}
