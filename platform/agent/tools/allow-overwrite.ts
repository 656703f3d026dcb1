import { sha256 } from "../../records/sha256";
import { absolutePath, shortPath } from "./paths";
import type { ToolContext } from "./tool";

/**
 * Asks for the permission to replace whole files. Rejects if one of them has changed meanwhile: the tool would
 * overwrite what the user has just saved.
 */
export async function allowOverwrite({ computer, allow }: ToolContext, paths: readonly string[]): Promise<void> {
  const readVersions = () => Promise.all(paths.map((path) => versionOf(computer.files, absolutePath(path))));
  const before = await readVersions();
  await allow("edit", ...paths);
  const after = await readVersions();
  const changed = paths.find((_path, index) => after[index] !== undefined && after[index] !== before[index]);
  if (changed === undefined) return;
  throw new Error(`${shortPath(changed)} has changed since I asked you, so it was left unchanged`);
}

async function versionOf(files: ToolContext["computer"]["files"], path: string): Promise<string | undefined> {
  return (await files.exists(path)) ? sha256(await files.read(path)) : undefined;
}
