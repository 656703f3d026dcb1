import { z } from "zod";

const ITEMS_MAX = 10_000;

const names = z.array(z.string()).default([]);
const optionalText = z.string().default("");

/** The content of a file, either as text or as a list of lines. */
const content = z.union([z.string(), z.array(z.string()).transform((lines) => `${lines.join("\n")}\n`)]);

const file = z.object({
  /** The file's path relative to the workspace. */
  target: z.string().refine(isInsideWorkspace, "must be a path inside the workspace, outside the bot's memory"),
  content,
});

const itemSchema = z.object({
  /** The item's name, which is unique in its registry. */
  name: z.string().regex(/^[a-z0-9][a-z0-9-]{0,63}$/),
  title: optionalText,
  type: z.string().startsWith("registry:"),
  description: optionalText,
  owner: z.string().optional(),
  sourceUrl: z.string().optional(),
  capabilities: z.object({ secrets: names, connectors: names, tools: names }).partial().default({}),
  /** The names of other items in the same registry. */
  dependencies: names,
  files: z.array(file).default([]),
  readme: optionalText,
  /** Agent configurations. A bot created from the item uses the first one. */
  projectAgents: z
    .array(z.object({ name: z.string(), title: optionalText, description: optionalText, instructions: optionalText }))
    .default([]),
  projectTriggers: z.array(z.object({ slug: z.string(), description: optionalText })).default([]),
});

export type RegistryItem = z.infer<typeof itemSchema>;

/**
 * Parses a `registry.json`. Skips invalid items and reports each to `onInvalid`. Throws if there is no list of items.
 */
export function parseRegistry(registry: unknown, onInvalid: (reason: string) => void): readonly RegistryItem[] {
  const { items } = z.object({ items: z.array(z.unknown()).max(ITEMS_MAX) }).parse(registry);
  const valid = new Map<string, RegistryItem>();
  for (const [index, item] of items.entries()) {
    const { data, error } = itemSchema.safeParse(item);
    const [issue] = error?.issues ?? [];
    if (issue) onInvalid(`item ${index + 1}: ${issue.path.join(".")}: ${issue.message}`);
    if (data) valid.set(data.name, data);
  }
  return [...valid.values()];
}

function isInsideWorkspace(path: string): boolean {
  const parts = path.split("/");
  const isPlain = parts.every((part) => part !== "" && part !== "." && part !== "..") && !/[\\\0]/.test(path);
  // Items must not replace the bot's memory. Some file systems ignore the case of names.
  return isPlain && !/^\.zendrel\/memory(?:\/|$)/i.test(path);
}
