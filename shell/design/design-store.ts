import { realpath } from "node:fs/promises";
import { isAbsolute } from "node:path";
import type { DesignChange } from "@shared/bridge/design";
import { ignored } from "@shared/errors/ignored";
import { DesignFolder } from "./design-folder";
import { readAsset, readImage, writeAsset } from "./design-images";
import { insideFolder } from "./design-paths";
import { watchDesignFiles, watchPictures } from "./design-watcher";
import { SAVE_ERRORS } from "./export/save-target";
import { artboardPath } from "./read-design";
import { addRecentDesign, lastRecentDesignsFile, recentDesigns, recentDesignsFile } from "./recent-designs";

interface DesignStoreOptions {
  readonly userDataDir: string;
  /** Returns the id of the signed-in account, if it is known. */
  readonly userId?: () => string | undefined;
}

export type DesignStore = ReturnType<typeof createDesignStore>;

/**
 * Gives the page access to design folders, but only to those that the user picked or reopened during this run.
 * Validates the page's arguments. Operations that change files run one at a time in call order, so that a closing page
 * can send its last writes without awaiting each.
 */
export function createDesignStore({ userDataDir, userId }: DesignStoreOptions) {
  /** The design folders that the page may access, by real path. */
  const allowed = new Map<string, DesignFolder>();
  let queue: Promise<unknown> = Promise.resolve();
  let stopWatching: (() => void) | undefined;

  const recentFile = () => recentDesignsFile(userDataDir, userId?.());
  /** Agents outside the app can connect before anybody has signed in. They then get the designs of the last account. */
  const agentsRecentFile = () => (userId?.() ? recentFile() : lastRecentDesignsFile(userDataDir));

  function enqueue<Result>(operation: () => Promise<Result>): Promise<Result> {
    const result = queue.then(operation);
    queue = result.catch(ignored("the caller gets the error through `result`"));
    return result;
  }

  function withFolder<Result>(folder: unknown, operation: (design: DesignFolder) => Promise<Result>): Promise<Result> {
    return enqueue(async () => operation(await allowedFolder(folder)));
  }

  async function write(folder: unknown, operation: (design: DesignFolder) => Promise<void>): Promise<true> {
    await withFolder(folder, operation).catch(explainFileError);
    return true;
  }

  async function allowedFolder(folder: unknown): Promise<DesignFolder> {
    if (typeof folder !== "string" || !isAbsolute(folder)) throw new Error("That design folder is invalid");
    const root = await realpath(folder).catch(ignored("the missing folder is reported below"));
    if (!root) throw new Error("That design folder no longer exists");
    const design = allowed.get(root);
    if (!design) throw new Error("Open that folder from Design mode first");
    return design;
  }

  async function resolve(folder: unknown): Promise<string> {
    return (await allowedFolder(folder)).root;
  }

  async function allow(design: DesignFolder, listFile: string): Promise<string> {
    allowed.set(design.root, design);
    await addRecentDesign(listFile, design.root);
    return design.root;
  }

  /** Allows access to a folder that the user has just picked, and writes a starter design if it has none. */
  async function allowFolder(picked: string): Promise<string> {
    const root = await realpath(picked);
    const design = allowed.get(root) ?? new DesignFolder(root);
    await design.initialize();
    return allow(design, await recentFile());
  }

  async function reopen(folder: unknown, listFile: string): Promise<string> {
    const root =
      typeof folder === "string" &&
      (await realpath(folder).catch(ignored("a missing folder counts as not recent, which is reported")));
    const isRecent = root && (await recentDesigns(listFile)).includes(root);
    if (!isRecent) throw new Error("That design is not in your recent designs");
    return allow(allowed.get(root) ?? new DesignFolder(root), listFile);
  }

  /** Watches one design at a time, and reports only changes by other programs. */
  async function watch(design: DesignFolder, onChange: (change: DesignChange) => void): Promise<void> {
    stopWatching?.();
    await insideFolder(design.root, artboardPath(design.root, "any"), { create: true });
    const reportOutsideChange = async (files: string[]) => {
      const change = await enqueue(() => design.filterOutsideChanges(files));
      if (change) onChange(change);
    };
    const listeners = { onChange: reportOutsideChange };
    const stops = [watchDesignFiles(design.root, listeners), watchPictures(design.root, listeners)];
    stopWatching = () => {
      for (const stop of stops) stop();
    };
  }

  return {
    resolve,
    recent: async () => recentDesigns(await recentFile()),
    adopt: (picked: string) => enqueue(() => allowFolder(picked)),
    reopen: (folder: unknown) => enqueue(async () => reopen(folder, await recentFile())),
    recentForAgents: async () => recentDesigns(await agentsRecentFile()),
    reopenForAgents: (folder: unknown) => enqueue(async () => reopen(folder, await agentsRecentFile())),
    open: (folder: unknown, skippedBoards?: unknown) => withFolder(folder, (design) => design.open(skippedBoards)),
    writeArtboard: (folder: unknown, id: unknown, tree: unknown, revision?: unknown) =>
      write(folder, (design) => design.writeArtboard(id, tree, revision)),
    deleteArtboard: (folder: unknown, id: unknown) => write(folder, (design) => design.deleteArtboard(id)),
    writeManifest: (folder: unknown, manifest: unknown) => write(folder, (design) => design.writeManifest(manifest)),
    writeTokens: (folder: unknown, css: unknown) => write(folder, (design) => design.writeTokens(css)),
    writeAsset: (folder: unknown, name: unknown, bytes: unknown) =>
      withFolder(folder, ({ root }) => writeAsset(root, name, bytes)).catch(explainFileError),
    readAsset: async (folder: unknown, source: unknown) => readAsset(await resolve(folder), source),
    readImage: async (folder: unknown, location: unknown) => readImage(await resolve(folder), location),
    watch: (folder: unknown, onChange: (change: DesignChange) => void) =>
      write(folder, (design) => watch(design, onChange)),
    unwatch: () => enqueue(async () => stopWatching?.()),
    /** Runs an operation on a design in the same queue as the editor's writes. */
    withFolder,
    /** Resolves when all operations requested so far have finished. */
    settled: () => queue,
  };
}

/** Rethrows an error. Replaces the message of a file system error by one for the user, such as "The disk is full". */
function explainFileError(error: unknown): never {
  const code = error instanceof Error && "code" in error ? String(error.code) : "";
  const text = SAVE_ERRORS[code];
  throw text ? new Error(text.charAt(0).toUpperCase() + text.slice(1)) : error;
}
