import { randomBytes } from "node:crypto";
import { mkdir, writeFile } from "node:fs/promises";
import { extname, join } from "node:path";
import { PICTURES_ORIGIN, PICTURES_PATH } from "@shared/design/pictures-origin";
import { fileResponse } from "@shared/start/page-files";
import { Hono } from "hono";
import type { Platform, Service } from "../platform";
import { limitBody } from "../server/limit-bodies";

const UPLOADS_PATH = `${PICTURES_PATH}/uploads`;

const MAX_BYTES = 15 * 1024 * 1024;
const FORM_BYTES = 10_000;
const PICTURE_TYPES = [".png", ".jpg", ".jpeg", ".gif", ".webp", ".avif", ".svg"];
const STORED_NAME = /^[\w-]{32}\.[a-z]+$/;

/** A stand-in for the public image upload service. Uploaded images are visible to everyone who knows their URL. */
export function openUploads({ folder }: Pick<Platform, "folder">): Service {
  const uploads = join(folder, "uploads");
  const pages = new Hono();

  pages.post(UPLOADS_PATH, limitBody(MAX_BYTES + FORM_BYTES, "The picture is over 15 MB"), async (context) => {
    // Reject requests from web pages, which could fill the disk. Only browsers send an origin.
    if (context.req.header("origin")) return context.json({ message: "Web pages cannot upload" }, 403);
    const { file } = await context.req.parseBody();
    const extension = file instanceof File ? extname(file.name).toLowerCase() : "";
    if (!(file instanceof File) || !PICTURE_TYPES.includes(extension)) {
      return context.json({ message: "Send one picture in the field “file”" }, 400);
    }
    const name = randomBytes(24).toString("base64url") + extension;
    await mkdir(uploads, { recursive: true, mode: 0o700 });
    await writeFile(join(uploads, name), Buffer.from(await file.arrayBuffer()), { mode: 0o600 });
    return context.json({ publicURL: `${PICTURES_ORIGIN}/uploads/${name}` });
  });

  pages.get(`${UPLOADS_PATH}/:name`, async (context) => {
    const name = context.req.param("name");
    if (!STORED_NAME.test(name)) return context.notFound();
    const response = await fileResponse(join(uploads, name), true);
    // Prevent scripts in SVG files from running on the platform's origin.
    response.headers.set("content-security-policy", "sandbox; default-src 'none'; style-src 'unsafe-inline'");
    return response;
  });

  return { pages };
}
