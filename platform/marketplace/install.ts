import type { ComputerFiles } from "../computer/computer";
import type { Catalog, CatalogItem } from "./catalog";

/** What an installation has brought, including the item's dependencies. */
export interface InstalledItem {
  readonly title: string;
  /** Relative to the workspace. */
  readonly files: readonly string[];
  /** Those of the files that did not exist before. */
  readonly newFiles: readonly string[];
  readonly connectors: readonly string[];
  readonly secrets: readonly string[];
}

/** What a bot made from an item starts with. */
export interface BotTemplate {
  readonly description?: string | undefined;
  readonly instructions?: string | undefined;
  /** The content of the files, by path in the workspace. */
  readonly files: Readonly<Record<string, string>>;
}

/** Files here are the bot's own setup, such as its skills. An installation updates them. */
const SETUP_FOLDER = ".zendrel/";

/**
 * Writes an item and everything that it depends on into a workspace. Documents that exist are kept, because the user
 * may have changed them. Throws an error for the user.
 */
export async function installItem(catalog: Catalog, itemId: string, workspace: ComputerFiles): Promise<InstalledItem> {
  const item = catalog.find(itemId);
  if (!item) throw new Error(`There is no “${itemId}” in the marketplace`);
  const items = catalog.withDependencies(item);
  const files = filesOf(items);
  const newFiles: string[] = [];
  for (const [target, content] of Object.entries(files)) {
    const isNew = !(await workspace.exists(target));
    if (isNew) newFiles.push(target);
    if (isNew || target.startsWith(SETUP_FOLDER)) await workspace.write(target, content);
  }
  const needs = (kind: "connectors" | "secrets") => [
    ...new Set(items.flatMap(({ capabilities }) => capabilities[kind] ?? [])),
  ];
  return {
    title: titleOf(item),
    files: Object.keys(files),
    newFiles,
    connectors: needs("connectors"),
    secrets: needs("secrets"),
  };
}

export function templateOf(catalog: Catalog, itemId: string): BotTemplate | undefined {
  const item = catalog.find(itemId);
  if (!item) return undefined;
  const [agent] = item.projectAgents;
  return {
    description: agent?.description || undefined,
    instructions: agent?.instructions || undefined,
    files: filesOf(catalog.withDependencies(item)),
  };
}

export function titleOf({ title, name }: CatalogItem): string {
  return title || name;
}

/** The item itself comes last, so its own files win over those of its dependencies. */
function filesOf(items: readonly CatalogItem[]): Readonly<Record<string, string>> {
  return Object.fromEntries(items.flatMap(({ files }) => files.map(({ target, content }) => [target, content])));
}
