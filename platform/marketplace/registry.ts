import { z } from "zod";

const ITEMS_MAX = 10_000;

const names = z.array(z.string()).default([]);
const optionalText = z.string().default("");

/** A file's content: its text, or a list of its lines. */
const content = z.union([z.string(), z.array(z.string()).transform((lines) => `${lines.join("\n")}\n`)]);

const file = z.object({
  /** Relative to the workspace. */
  target: z.string().refine(isInsideWorkspace, "must be a path inside the workspace, outside the bot's memory"),
  content,
});

const itemSchema = z.object({
  /** Unique in its registry. */
  name: z.string().regex(/^[a-z0-9][a-z0-9-]{0,63}$/),
  title: optionalText,
  type: z.string().startsWith("registry:"),
  description: optionalText,
  owner: z.string().optional(),
  sourceUrl: z.string().optional(),
  capabilities: z.object({ secrets: names, connectors: names, tools: names }).partial().default({}),
  /** Names of items of the same registry. */
  dependencies: names,
  files: z.array(file).default([]),
  readme: optionalText,
  /** The first agent becomes that of a bot made from the item. */
  projectAgents: z
    .array(z.object({ name: z.string(), title: optionalText, description: optionalText, instructions: optionalText }))
    .default([]),
  projectTriggers: z.array(z.object({ slug: z.string(), description: optionalText })).default([]),
});

export type RegistryItem = z.infer<typeof itemSchema>;

/** Reads a `registry.json`. Invalid items are left out, and `onInvalid` gets the reason. Throws if it has no items. */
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
  return isPlain && !path.startsWith(".zendrel/memory/");
}
