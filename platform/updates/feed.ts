import { createReadStream } from "node:fs";
import { stat } from "node:fs/promises";
import { join } from "node:path";
import { Readable } from "node:stream";
import { ignored } from "@shared/errors/ignored";
import { Hono } from "hono";

/** Serves the files that `npm run release` wrote into the data folder's `updates`, as the app's default update feed. */
export function updateFeed(dataFolder: string): Hono {
  return new Hono().get("/zoravar/updates/:name", async (context) => {
    const name = context.req.param("name");
    const path = join(dataFolder, "updates", name);
    const stats = /^\w[\w.+-]*$/.test(name) ? await stat(path).catch(ignored("answered as not found")) : undefined;
    if (!stats?.isFile()) return context.notFound();
    const headers = { "content-type": "application/octet-stream", "content-length": String(stats.size) };
    return new Response(Readable.toWeb(createReadStream(path)) as ReadableStream, { headers });
  });
}
