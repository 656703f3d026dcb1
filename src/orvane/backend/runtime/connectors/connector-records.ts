import { z } from "zod";

/** The path of a project's connectors on the platform. */
export function connectorsPath(projectId: string): string {
  return `/connectors/projects/${encodeURIComponent(projectId)}`;
}

/** The valid items of a list under `key` in a platform response. An invalid item is left out. */
export function itemsOf<Item>(response: unknown, key: string, item: z.ZodType<Item>): Item[] {
  const list = z.object({ [key]: z.array(z.unknown()) }).safeParse(response).data?.[key] ?? [];
  return list.flatMap((entry) => {
    const read = item.safeParse(entry);
    return read.success ? [read.data] : [];
  });
}
