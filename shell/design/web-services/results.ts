import type { InspirationItem, InspirationKind, InspirationResults } from "@shared/design/inspiration";
import { z } from "zod";

const text = z.string().catch("");
const id = z.union([z.string(), z.number()]).transform(String);
const platform = z.enum(["ios", "web"]).nullable().catch(null);
const address = z.string().nullable().catch(null);
const picture = z
  .string()
  .regex(/^https:/i)
  .nullable()
  .catch(null);

/** An array schema that drops entries without an id. */
const listOf = <Entry extends z.ZodType>(entry: Entry) =>
  z
    .array(z.unknown())
    .catch([])
    .transform((entries) => entries.flatMap((each) => entry.safeParse(each).data ?? []) as z.output<Entry>[]);

const entrySchema = z.object({
  id,
  app_name: text,
  site_name: text,
  name: text,
  platform,
  mobbin_url: address,
  image_url: picture,
  screens: listOf(z.object({ screen_id: id, image_url: picture, position: z.number().catch(0) })),
});

type Entry = z.output<typeof entrySchema>;

const responseSchema = z.object({
  screens: listOf(entrySchema),
  sections: listOf(entrySchema),
  flows: listOf(entrySchema),
  has_next_page: z.boolean().catch(false),
});

/** Parses the screens service's response to a search. */
export function readResults(kind: InspirationKind, response: unknown): InspirationResults {
  const known = responseSchema.parse(response ?? {});
  const items = known[kind].map((entry) => ITEM_OF[kind](entry));
  return { kind, hasMore: kind === "screens" ? items.length > 0 : known.has_next_page, items };
}

const ITEM_OF: Readonly<Record<InspirationKind, (entry: Entry) => InspirationItem>> = {
  screens: (entry) => ({ ...toItem(entry), kind: "screen" }),
  sections: (entry) => ({ ...toItem(entry), kind: "section", platform: entry.platform ?? "web" }),
  flows(entry) {
    const screens = entry.screens.map(({ screen_id, image_url, position }) => ({
      id: screen_id,
      image: image_url,
      position,
    }));
    const name = [entry.app_name, entry.name || "Flow"].filter(Boolean).join(" · ");
    return { ...toItem(entry), kind: "flow", name, image: screens[0]?.image ?? null, screens };
  },
};

function toItem(entry: Entry): Omit<InspirationItem, "kind"> {
  const name = entry.app_name || entry.site_name;
  return { id: entry.id, name, platform: entry.platform, url: entry.mobbin_url, image: entry.image_url };
}
