import { PICTURES_ORIGIN, PICTURES_PATH } from "@shared/design/pictures-origin";
import { Hono } from "hono";
import { z } from "zod";
import type { SignedIn } from "../accounts/signed-in";
import type { Service } from "../platform";
import { jsonBody } from "../server/json-body";
import { type Picture, searchSamples, wireframeOf } from "./samples";
import { drawWireframe } from "./wireframe";

const SAMPLES_PATH = `${PICTURES_PATH}/samples`;

const searchSchema = z.object({
  kind: z.enum(["screens", "sections", "flows"]),
  body: z.object({
    query: z.string().max(500),
    platform: z.enum(["ios", "web"]).optional(),
    limit: z.number().int().min(1).max(50),
    exclude_screen_ids: z.array(z.string()).max(100).default([]),
    page: z.number().int().min(1).max(20).default(1),
  }),
});

/** A stand-in for the search of real app screens. It returns generated wireframes of fictional apps. */
export function openInspiration(): Service {
  const api = new Hono<SignedIn>();
  api.post("/design/inspiration/search", jsonBody(searchSchema), (context) => {
    const { kind, body } = context.req.valid("json");
    const { query, platform, limit, exclude_screen_ids: excluded, page } = body;
    const pageOf = <Item>(items: readonly Item[]) => ({
      items: items.slice((page - 1) * limit, page * limit),
      has_next_page: items.length > page * limit,
    });
    if (kind === "flows") {
      const { items, ...rest } = pageOf(searchSamples("flows", query, platform));
      const flows = items.map(({ id, app, name, platform: shownOn, screens }) => ({
        ...{ id, name, app_name: `Sample · ${app.name}`, platform: shownOn },
        screens: screens.map((screen, index) => ({
          screen_id: screen.id,
          image_url: addressOf(screen),
          position: index + 1,
        })),
      }));
      return context.json({ flows, ...rest });
    }
    const found = searchSamples(kind, query, kind === "screens" ? platform : undefined);
    const { items, ...rest } = pageOf(found.filter(({ id }) => !excluded.includes(id)));
    return context.json({ [kind]: items.map(describePicture), ...rest });
  });

  const pages = new Hono();
  pages.get(`${SAMPLES_PATH}/:file{[\\w-]+\\.png}`, (context) => {
    const wireframe = wireframeOf(context.req.param("file").replace(".png", ""));
    if (!wireframe) return context.notFound();
    const headers = { "content-type": "image/png", "cache-control": "public, max-age=86400" };
    return context.body(new Uint8Array(drawWireframe(wireframe)), 200, headers);
  });
  return { api, pages };
}

function describePicture(picture: Picture): object {
  const { id, app, name, platform } = picture;
  return { id, app_name: `Sample · ${app.name} ${name.toLowerCase()}`, platform, image_url: addressOf(picture) };
}

function addressOf({ id }: Picture): string {
  return `${PICTURES_ORIGIN}/samples/${id}.png`;
}
