import type { DesignBridge, DesignChange, OpenedDesign } from "@shared/bridge/design";
import { fitsArtboardLimits, normalizeArtboard, parseArtboard, serializeArtboard } from "@shared/design/artboard";
import { createBoardReceiver } from "@shared/design/board-transfer";
import { allArtboards, parseManifest, serializeManifest } from "@shared/design/manifest";
import type { DesignNode, DesignNodeInput } from "@shared/design/types";
import { createDesignSession, type DesignSession } from "./model/session";

/* An in-memory design for unit tests. Its files contain text in the real format. */

const FOLDER = "/designs/shop";
const MANIFEST = "design.json";

export interface TestDesign {
  readonly session: DesignSession;
  /** The content of "design.json", "tokens.css" and each board's file, which is named by the board's id. */
  readonly files: Map<string, string>;
  /** The names of written files, and those of deleted files with a leading "-". */
  readonly log: string[];
  /**
   * Called before each write and after each read of the folder, and awaited. It can throw to make the operation fail,
   * or wait to delay it.
   */
  intercept: (operation: string) => unknown;
  /** The changes to HTML pages that the next read returns. */
  boardEdits?: OpenedDesign["boardEdits"];
  /** Changes files like another program would. Resolves when the editor has read them. */
  changeOnDisk(files: Readonly<Record<string, string>>): Promise<void>;
  close(): void;
}

export function frame(id: string, children: DesignNodeInput[] = [], style = {}): DesignNode {
  return normalizeArtboard({ id, style, children });
}

export function text(id: string, style = {}): DesignNode {
  return { id, type: "text", name: "Text", style, text: id };
}

export function manifestText(boardIds: readonly string[]): string {
  const artboards = boardIds.map((id, index) => ({ id, x: index * 900, y: index * 70, width: 800, height: 600 }));
  return serializeManifest({ pages: [{ id: "page", artboards }] });
}

/**
 * Opens a design with one page. If a board's value is a text instead of a tree, it is the content of the board's file.
 */
export async function openTestDesign(boards: Readonly<Record<string, DesignNode | string>>): Promise<TestDesign> {
  const files = new Map([[MANIFEST, manifestText(Object.keys(boards))]]);
  for (const [id, tree] of Object.entries(boards))
    files.set(id, typeof tree === "string" ? tree : serializeArtboard(tree));
  let notify: (change: DesignChange) => void = () => {};

  async function write(name: string, content: string | undefined): Promise<true> {
    const operation = content === undefined ? `-${name}` : name;
    await design.intercept(operation);
    if (content === undefined) files.delete(name);
    else files.set(name, content);
    design.log.push(operation);
    return true;
  }

  const receiveBoard = createBoardReceiver();
  const rejectUnused = () => Promise.reject(new Error("Not part of a test design"));
  const bridge: DesignBridge = {
    ...{
      recent: rejectUnused,
      choose: rejectUnused,
      reopen: rejectUnused,
      reveal: rejectUnused,
      readAsset: rejectUnused,
      readImage: rejectUnused,
    },
    async open() {
      const [content, { boardEdits }] = [readDesign(files), design];
      await design.intercept("open");
      return { folder: FOLDER, name: "shop", ...content, ...(boardEdits && { boardEdits }) };
    },
    async writeArtboard(_folder, id, delta, revision) {
      const tree = receiveBoard(id, delta, revision);
      if (!fitsArtboardLimits(tree)) throw new Error("That artboard is too large to save");
      return write(id, serializeArtboard(tree));
    },
    deleteArtboard: (_folder, id) => write(id, undefined),
    writeManifest: (_folder, manifest) => write(MANIFEST, serializeManifest(manifest)),
    writeTokens: (_folder, tokens) => write("tokens.css", tokens),
    pickImage: async () => "assets/picked.png",
    saveImage: async (_folder, name) => `assets/${name}`,
    watch: async () => true,
    unwatch: async () => true,
    onChanged(listener) {
      notify = listener;
      return () => {};
    },
  };

  const session = createDesignSession(bridge, FOLDER);
  const design: TestDesign = {
    session,
    files,
    log: [],
    intercept: () => {},
    changeOnDisk(changed) {
      for (const [name, content] of Object.entries(changed)) files.set(name, content);
      notify({ folder: FOLDER, files: Object.keys(changed).map(pathOf) });
      return session.document.reload(); // Runs after the reload that the notification has started.
    },
    close: session.document.open(),
  };
  await session.document.reload();
  return design;
}

export function readDesign(files: ReadonlyMap<string, string>) {
  const manifest = parseManifest(files.get(MANIFEST) ?? "");
  const artboards: Record<string, DesignNode | null> = {};
  const errors: Record<string, string> = {};
  const boardsWithNewIds = new Set<string>();
  for (const { id } of allArtboards(manifest)) {
    try {
      artboards[id] = parseArtboard(files.get(id) ?? "", () => boardsWithNewIds.add(id));
    } catch {
      artboards[id] = null;
      errors[id] = "The artboard file is broken";
    }
  }
  return {
    manifest,
    artboards,
    errors,
    boardsWithNewIds: [...boardsWithNewIds],
    tokens: files.get("tokens.css") ?? "",
  };
}

/** Returns the path of a file. Test designs name the file of a board by its id alone. */
function pathOf(name: string): string {
  return name.includes(".") ? name : `artboards/${name}.json`;
}

/** Returns a random integer from 0 to `below` - 1. */
export type Random = (below: number) => number;

/** Returns a random number generator. The same seed gives the same numbers, so that a failing test can be repeated. */
export function seededRandom(seed: number): Random {
  let state = seed;
  return (below) => {
    state = (Math.imul(state, 1_664_525) + 1_013_904_223) >>> 0;
    return Math.floor((state / 2 ** 32) * below);
  };
}
