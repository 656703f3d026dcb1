import { z } from "zod";

export function connectorsPath(projectId: string): string {
  return `/connectors/projects/${encodeURIComponent(projectId)}`;
}

/** Parses the list under `key` in a platform response, leaving out invalid items. */
export function parseListItems<Item>(response: unknown, key: string, item: z.ZodType<Item>): Item[] {
  const list = z.object({ [key]: z.array(z.unknown()) }).safeParse(response).data?.[key] ?? [];
  return list.flatMap((entry) => {
    const read = item.safeParse(entry);
    return read.success ? [read.data] : [];
  });
}
