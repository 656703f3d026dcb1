import { normalizeArtboard } from "@shared/design/artboard";
import { newDesignId } from "@shared/design/ids";
import { allArtboards, DEFAULT_BOARD_SIZE, nextArtboardPosition } from "@shared/design/manifest";
import { blankArtboard, isPlaceholderBoard } from "@shared/design/starter";
import { boardSteps } from "./board-content";
import { boardPath, MANIFEST_PATH } from "./design-folder";
import { type Design, ImpossibleEdit } from "./find-layers";
import { layersOfPicture } from "./picture-layers";
import { type Save, saveTree } from "./saves";
import type { DesignEdit } from "./sentences";

/**
 * Creates all missing boards with starter layers, then fills them one after another. Boards with content are not
 * changed.
 */
export async function* makeBoards(names: readonly string[], design: Design): AsyncGenerator<Save> {
  const { folder, manifest, selection } = design;
  if (names.length === 0) throw new ImpossibleEdit('Name the boards in quotes: make boards "One", "Two"');
  const known = new Map(allArtboards(manifest).map((board) => [board.name.toLowerCase(), board]));
  const page =
    manifest.pages.find(({ artboards }) => artboards.some(({ id }) => id === selection?.boardId)) ?? manifest.pages[0];
  if (!page) return;

  const taken = new Set(allArtboards(manifest).map(({ id }) => id));
  const artboards = [...page.artboards];
  const boards = names.map((name) => {
    const existing = known.get(name.toLowerCase());
    if (existing) return existing;
    const board = {
      id: newDesignId("board", taken),
      name,
      ...nextArtboardPosition({ artboards }),
      ...DEFAULT_BOARD_SIZE,
    };
    taken.add(board.id);
    known.set(name.toLowerCase(), board);
    artboards.push(board);
    return board;
  });
  const added = artboards.slice(page.artboards.length);
  if (added.length > 0) {
    yield {
      filePath: MANIFEST_PATH,
      summary: "",
      async run() {
        for (const { id, name } of added) await folder.saveBoard(id, blankArtboard(name));
        await folder.changeManifest((current) => ({
          ...current,
          pages: current.pages.map((entry) =>
            entry.id === page.id ? { ...entry, artboards: [...entry.artboards, ...added] } : entry,
          ),
        }));
      },
    };
  }
  for (const board of new Set(boards)) {
    const leaveOut = (summary: string): Save => ({ filePath: boardPath(board.id), summary, run: async () => {} });
    const tree = await folder.readBoard(board.id);
    // On a new board, the title repeats the name of the root layer. Any other title was typed by the user. The board's
    // own name does not help, because renaming a board leaves both unchanged.
    const hasTypedTitle = tree?.children?.some(({ id, text }) => id === "title" && text !== tree.name);
    if (tree && (hasTypedTitle || !isPlaceholderBoard(tree))) {
      yield leaveOut(`“${board.name}” already has content, so I left it as it is.`);
      continue;
    }
    const steps = boardSteps(board.name);
    for (const [index, step] of steps.entries()) {
      // The user may delete a board before it is finished. Go on with the other boards and the rest of the prompt.
      if (!(await folder.readBoard(board.id))) {
        yield leaveOut(`“${board.name}” was deleted or does not load, so I went on without it.`);
        break;
      }
      yield saveTree(design, board, step, index === steps.length - 1 ? `I built “${board.name}”.` : "");
    }
  }
}

/** Fills empty boards with layers that resemble their pictures. */
export async function* recreateBoards(
  boards: Extract<DesignEdit, { does: "recreate" }>["boards"],
  design: Design,
): AsyncGenerator<Save> {
  const { folder, manifest } = design;
  let how = " from the blocks of colour in its picture. I can't read text, so it has none";
  for (const { id, picture } of boards) {
    const board = allArtboards(manifest).find((entry) => entry.id === id);
    const tree = await folder.readBoard(id);
    if (!board || !tree || !isPlaceholderBoard(tree)) continue;
    const bytes = Buffer.from(picture.data, "base64");
    const rebuilt = layersOfPicture(bytes, board.width);
    if (rebuilt) {
      const { background, layers } = rebuilt;
      const content = { style: { "background-color": background }, children: layers };
      const summary = `I rebuilt “${board.name}”${how}.`;
      how = " in the same way";
      yield saveTree(design, board, (root) => normalizeArtboard({ ...root, ...content }), summary);
      continue;
    }
    const file = `${id}.${picture.mimeType.split("/")[1]}`;
    const image = {
      type: "image",
      name: board.name,
      src: `assets/${file}`,
      style: { width: "100%", display: "block" },
    };
    yield {
      ...saveTree(
        design,
        board,
        () => tree,
        `I placed the picture on “${board.name}”. I can only rebuild PNG pictures.`,
      ),
      async run() {
        await folder.saveAsset(file, bytes);
        await folder.saveBoard(id, normalizeArtboard({ ...tree, style: {}, children: [image] }));
      },
    };
  }
}
