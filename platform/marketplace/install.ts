import type { ComputerFiles } from "../computer/computer";
import type { Catalog, CatalogItem } from "./catalog";

/** The result of an installation, including the item's dependencies. */
export interface InstalledItem {
  readonly title: string;
  /** The written files, relative to the workspace. */
  readonly files: readonly string[];
  /** The new content of the `files` that were created or replaced, by path. */
  readonly changedFiles: Readonly<Record<string, string>>;
  /** Maps the path of each replaced file to the path of the copy with its previous content. */
  readonly previousFiles: Readonly<Record<string, string>>;
  readonly connectors: readonly string[];
  readonly secrets: readonly string[];
}

/** The initial settings and files of a bot that is created from an item. */
export interface BotTemplate {
  readonly description?: string | undefined;
  readonly instructions?: string | undefined;
  /** The content of the files, by path in the workspace. */
  readonly files: Readonly<Record<string, string>>;
}

/**
 * The folder for the bot's own setup, such as its skills. Installations replace files in it, and keep a copy because
 * the user may have edited them.
 */
const SETUP_FOLDER = ".zendrel/";

/**
 * Installs an item and all its dependencies into a workspace. Existing documents are not overwritten, because the user
 * may have changed them. Throws an error for the user.
 */
export async function installItem(catalog: Catalog, itemId: string, workspace: ComputerFiles): Promise<InstalledItem> {
  const item = catalog.find(itemId);
  if (!item) throw new Error(`There is no “${itemId}” in the marketplace`);
  const items = catalog.withDependencies(item);
  const files = filesOf(items);
  const changedFiles: Record<string, string> = {};
  const previousFiles: Record<string, string> = {};
  for (const [target, content] of Object.entries(files)) {
    if (await workspace.exists(target)) {
      const previous = await workspace.read(target);
      if (!target.startsWith(SETUP_FOLDER) || previous.equals(Buffer.from(content))) continue;
      const copyName = (number: string) => target.replace(/(\.\w+)?$/, `.previous${number}$1`);
      let copy = copyName("");
      for (let number = 2; await workspace.exists(copy); number++) copy = copyName(`-${number}`);
      await workspace.write(copy, previous);
      previousFiles[target] = copy;
    }
    await workspace.write(target, content);
    changedFiles[target] = content;
  }
  const requiredCapabilities = (kind: "connectors" | "secrets") => [
    ...new Set(items.flatMap(({ capabilities }) => capabilities[kind] ?? [])),
  ];
  return {
    title: titleOf(item),
    files: [...Object.keys(files), ...Object.values(previousFiles)],
    changedFiles,
    previousFiles,
    connectors: requiredCapabilities("connectors"),
    secrets: requiredCapabilities("secrets"),
  };
}

export function createBotTemplate(catalog: Catalog, itemId: string): BotTemplate | undefined {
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

/** Merges the files of the items. The item itself comes last, so its files override those of its dependencies. */
function filesOf(items: readonly CatalogItem[]): Readonly<Record<string, string>> {
  return Object.fromEntries(items.flatMap(({ files }) => files.map(({ target, content }) => [target, content])));
}
