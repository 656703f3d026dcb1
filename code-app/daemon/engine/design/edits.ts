import { normalizeArtboard } from "@shared/design/artboard";
import { newDesignId } from "@shared/design/ids";
import { allArtboards, DEFAULT_BOARD_SIZE, nextArtboardPosition } from "@shared/design/manifest";
import { withText } from "@shared/design/span-editing";
import { blankArtboard } from "@shared/design/starter";
import { normalizeStyle } from "@shared/design/style";
import { setTokenValue } from "@shared/design/tokens/token-edits";
import type { DesignArtboard, DesignManifest, DesignNode } from "@shared/design/types";
import { boardSteps, isStarterBoard } from "./board-content";
import { boardPath, type DesignFolder, MANIFEST_PATH, TOKENS_PATH } from "./design-folder";
import type { Selection } from "./page-prompts";
import { layersOfPicture } from "./picture-layers";
import type { DesignEdit, ImagePlace } from "./sentences";

/** One change of one file, which is made only when `run` is called. */
export interface Save {
  readonly filePath: string;
  readonly isNew?: boolean;
  /** The board to look at afterwards. */
  readonly board?: DesignArtboard;
  /** What changed, in a sentence; empty for a step on the way. */
  readonly summary: string;
  run(): Promise<void>;
}

/** A sentence that fits nothing in the design, so nothing was changed. The message is for the user. */
export class Misfit extends Error {}

interface Design {
  readonly folder: DesignFolder;
  readonly manifest: DesignManifest;
  readonly selection: Selection | undefined;
}

interface FoundLayers {
  readonly board: DesignArtboard;
  readonly tree: DesignNode;
  readonly layers: readonly DesignNode[];
}

/** The changes that a sentence asks for, each computed when it is its turn. */
export async function* savesFor(edit: DesignEdit, folder: DesignFolder, selection?: Selection): AsyncGenerator<Save> {
  const manifest = await folder.manifest();
  if (!manifest) throw new Misfit("This folder holds no design, so I changed nothing.");
  const design = { folder, manifest, selection };
  switch (edit.does) {
    case "set-text": {
      const found = await findLayers(edit.layer, design);
      if (!found.layers.some(({ type }) => type === "text"))
        throw new Misfit(`“${namesOf(found)}” is not a text, so I changed nothing.`);
      yield saveLayers(design, found, `I set the text of “${namesOf(found)}” to “${edit.text}”.`, (layer) =>
        layer.type === "text" ? [withText(layer, edit.text)] : [layer],
      );
      return;
    }
    case "set-style": {
      const found = await findLayers(edit.layer, design);
      const style = normalizeStyle({ [edit.property]: edit.value });
      if (Object.keys(style).length === 0)
        throw new Misfit(`A design cannot hold ${edit.property}: ${edit.value}, so I changed nothing.`);
      const summary = `I set ${edit.property} of “${namesOf(found)}” to ${edit.value}.`;
      yield saveLayers(design, found, summary, (layer) => [{ ...layer, style: { ...layer.style, ...style } }]);
      return;
    }
    case "add-text": {
      const found = await findLayers(edit.layer, design);
      const frame = frameOf(found);
      const text = { type: "text", name: edit.text.slice(0, 40), text: edit.text, style: { margin: "0" } };
      yield saveTree(
        design,
        found.board,
        withLayersIn(frame.id, [text]),
        `I added “${edit.text}” to “${namesOf(found)}”.`,
      );
      return;
    }
    case "remove": {
      const found = await findLayers(edit.layer, design);
      refuseRoot(found);
      yield saveLayers(design, found, `I removed “${namesOf(found)}” from “${found.board.name}”.`, () => []);
      return;
    }
    case "move":
      yield* moveLayers(edit, design);
      return;
    case "make-boards":
      yield* makeBoards(edit.names, design);
      return;
    case "move-board": {
      const board = findBoard(edit.board, design);
      const { x, y } = edit;
      yield saveManifest(design, `I moved “${board.name}” to ${x}, ${y}.`, (entry) =>
        entry.id === board.id ? [{ ...entry, x, y }] : [entry],
      );
      return;
    }
    case "remove-board": {
      const board = findBoard(edit.board, design);
      // The manifest first: it must not list a board without a file.
      yield saveManifest(design, `I removed the board “${board.name}”.`, (entry) =>
        entry.id === board.id ? [] : [entry],
      );
      yield { filePath: boardPath(board.id), summary: "", run: () => folder.delete(boardPath(board.id)) };
      return;
    }
    case "break-board": {
      const board = findBoard(edit.board, design);
      await folder.board(board.id); // From now on it can be repaired.
      const text = (await folder.read(boardPath(board.id))) ?? "";
      const summary = `I broke the file of “${board.name}”.`;
      const broken = text.slice(0, Math.floor(text.length / 2));
      yield { filePath: boardPath(board.id), summary, run: () => folder.save(boardPath(board.id), broken) };
      return;
    }
    case "recreate":
      yield* recreateBoards(edit.boards, design);
      return;
    case "place-image": {
      const board = allArtboards(manifest).find(({ id }) => id === edit.boardId);
      if (!board) throw new Misfit("That board is gone, so the picture is only among the design's assets.");
      const summary = `I put it on “${board.name}”.`;
      yield saveTree(design, board, (tree) => withImage(tree, edit, board), summary);
      return;
    }
    case "repair-board": {
      const board = allArtboards(manifest).find(({ id }) => id === edit.id);
      if (!board) throw new Misfit(`There is no board “${edit.name}” any more, so I changed nothing.`);
      if (await folder.board(board.id)) throw new Misfit(`“${board.name}” loads again, so I left it as it is.`);
      const seen = folder.lastSeen(board.id);
      const summary = seen
        ? `I repaired “${board.name}”: it is as I last saw it.`
        : `I had never seen “${board.name}” in one piece, so it starts anew. The version history has its earlier forms.`;
      const repaired = seen ?? blankArtboard(board.name);
      yield { filePath: boardPath(board.id), board, summary, run: () => folder.saveBoard(board.id, repaired) };
      return;
    }
    case "set-token": {
      const before = (await folder.read(TOKENS_PATH)) ?? "";
      const after = setTokenValue(before, "", edit.token, edit.value);
      if (after === before) throw new Misfit(`${edit.token} already has that value, so I changed nothing.`);
      const summary = `I set ${edit.token} to ${edit.value}.`;
      yield { filePath: TOKENS_PATH, summary, run: () => folder.save(TOKENS_PATH, after) };
    }
  }
}

async function* moveLayers(edit: Extract<DesignEdit, { does: "move" }>, design: Design): AsyncGenerator<Save> {
  const moved = await findLayers(edit.layer, design);
  refuseRoot(moved);
  const target = await findLayers(edit.into, design, moved.board.id);
  const frame = frameOf(target);
  const isInside = moved.layers.some((layer) => layersOf(layer).some(({ id }) => id === frame.id));
  const isSameBoard = target.board.id === moved.board.id;
  if (isSameBoard && isInside) throw new Misfit(`“${frame.name}” lies inside what should move, so I changed nothing.`);
  const ids = new Set(moved.layers.map(({ id }) => id));
  const remove = (tree: DesignNode) => replaceLayers(tree, ids, () => []);
  const add = withLayersIn(frame.id, moved.layers);
  const summary = `I moved “${namesOf(moved)}” into “${namesOf(target)}”.`;
  if (isSameBoard) {
    yield saveTree(design, moved.board, (tree) => add(remove(tree)), summary);
    return;
  }
  // The copy first, so that a stop in between loses nothing.
  yield saveTree(design, target.board, add, "");
  yield saveTree(design, moved.board, remove, summary);
}

/** Makes all missing boards with their starter layers, then fills one after another. Boards with content are left. */
async function* makeBoards(names: readonly string[], design: Design): AsyncGenerator<Save> {
  const { folder, manifest, selection } = design;
  if (names.length === 0) throw new Misfit('Name the boards in quotes: make boards "One", "Two"');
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
    const tree = await folder.board(board.id);
    if (!tree || !isStarterBoard(tree)) {
      const summary = `“${board.name}” already has content, so I left it as it is.`;
      yield { filePath: boardPath(board.id), summary, run: async () => {} };
      continue;
    }
    const steps = boardSteps(board.name);
    for (const [index, step] of steps.entries())
      yield saveTree(design, board, step, index === steps.length - 1 ? `I built “${board.name}”.` : "");
  }
}

/** Fills the boards that are still empty with layers that look like their pictures. */
async function* recreateBoards(
  boards: Extract<DesignEdit, { does: "recreate" }>["boards"],
  design: Design,
): AsyncGenerator<Save> {
  const { folder, manifest } = design;
  let how = " from the blocks of colour in its picture. I can't read text, so it has none";
  for (const { id, picture } of boards) {
    const board = allArtboards(manifest).find((entry) => entry.id === id);
    const tree = await folder.board(id);
    if (!board || !tree || !isStarterBoard(tree)) continue;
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

function withImage(tree: DesignNode, { file, frameId }: ImagePlace, board: DesignArtboard): DesignNode {
  const image = { type: "image", name: "Generated image", src: `assets/${file}`, alt: "" };
  const frame = layersOf(tree).find(({ id, type }) => id === frameId && type === "frame");
  if (frame) return withLayersIn(frame.id, [{ ...image, style: FILLING }])(tree);
  const width = Math.min(480, Math.round(board.width / 2));
  const size = { width: `${width}px`, height: `${width * 0.75}px`, "object-fit": "cover" };
  const isLaidOut = /flex|grid/.test(tree.style.display ?? "");
  const corner = { position: "absolute", right: "40px", bottom: "40px" };
  return withLayersIn(tree.id, [{ ...image, style: isLaidOut ? size : { ...size, ...corner } }])(tree);
}

const FILLING = { width: "100%", height: "100%", "object-fit": "cover" };

function findBoard(name: string, { manifest, selection }: Design): DesignArtboard {
  const boards = allArtboards(manifest);
  const board =
    name.toLowerCase() === "it"
      ? boards.find(({ id }) => id === selection?.boardId)
      : (boards.find((entry) => isSameName(entry.name, name)) ?? boards.find(({ id }) => id === name));
  if (board) return board;
  if (name.toLowerCase() === "it") throw new Misfit("No board is selected, so I changed nothing.");
  throw new Misfit(`There is no board “${name}”, so I changed nothing.`);
}

/** Looks on the selected board first, or on the one given. A board's own name stands for its root. */
async function findLayers(name: string, design: Design, firstBoard?: string): Promise<FoundLayers> {
  const { folder, manifest, selection } = design;
  const isSelection = name.toLowerCase() === "it";
  if (isSelection && !selection) throw new Misfit("Nothing is selected, so I changed nothing.");
  const first = (isSelection ? undefined : firstBoard) ?? selection?.boardId;
  const boards = allArtboards(manifest);
  const ordered = [...boards.filter(({ id }) => id === first), ...boards.filter(({ id }) => id !== first)];
  for (const board of isSelection ? ordered.slice(0, 1) : ordered) {
    const tree = await folder.board(board.id);
    if (!tree) continue;
    const all = layersOf(tree);
    const ids = selection?.layerIds.length ? selection.layerIds : [tree.id];
    const layers = isSelection
      ? all.filter(({ id }) => ids.includes(id))
      : [isSameName(board.name, name) ? tree : all.find((layer) => isSameName(layer.name, name))].filter(
          (layer) => layer !== undefined,
        );
    if (layers.length > 0) return { board, tree, layers };
  }
  throw new Misfit(
    isSelection ? "The selected layer is gone, so I changed nothing." : `There is no “${name}”, so I changed nothing.`,
  );
}

function frameOf({ layers }: FoundLayers): DesignNode {
  const frame = layers.find(({ type }) => type === "frame");
  if (!frame) throw new Misfit(`“${layers[0]?.name}” cannot hold other layers, so I changed nothing.`);
  return frame;
}

function refuseRoot({ board, tree, layers }: FoundLayers): void {
  if (layers.includes(tree))
    throw new Misfit(`“${board.name}” is a whole board. To remove it: remove board "${board.name}"`);
}

function saveLayers(
  design: Design,
  { board, layers }: FoundLayers,
  summary: string,
  change: (layer: DesignNode) => readonly DesignNode[],
): Save {
  const ids = new Set(layers.map(({ id }) => id));
  return saveTree(design, board, (tree) => replaceLayers(tree, ids, change), summary);
}

function saveTree(
  { folder }: Design,
  board: DesignArtboard,
  change: (tree: DesignNode) => DesignNode,
  summary: string,
): Save {
  return { filePath: boardPath(board.id), board, summary, run: () => folder.changeBoard(board.id, change) };
}

function saveManifest(
  { folder }: Design,
  summary: string,
  change: (entry: DesignArtboard) => readonly DesignArtboard[],
): Save {
  const changed = (manifest: DesignManifest) => ({
    ...manifest,
    pages: manifest.pages.map((page) => ({ ...page, artboards: page.artboards.flatMap(change) })),
  });
  return { filePath: MANIFEST_PATH, summary, run: () => folder.changeManifest(changed) };
}

function replaceLayers(
  tree: DesignNode,
  ids: ReadonlySet<string>,
  change: (layer: DesignNode) => readonly DesignNode[],
): DesignNode {
  const changed = ids.has(tree.id) ? (change(tree)[0] ?? tree) : tree;
  const visit = (node: DesignNode): DesignNode =>
    node.children ? { ...node, children: node.children.flatMap(replace) } : node;
  const replace = (node: DesignNode): readonly DesignNode[] => (ids.has(node.id) ? change(node) : [visit(node)]);
  return visit(changed);
}

/** Returns a function that adds the layers at the end of a frame. */
function withLayersIn(frameId: string, layers: readonly object[]): (tree: DesignNode) => DesignNode {
  return (tree) =>
    normalizeArtboard(
      replaceLayers(tree, new Set([frameId]), (frame) => [
        { ...frame, children: [...(frame.children ?? []), ...(layers as readonly DesignNode[])] },
      ]),
    );
}

function layersOf(node: DesignNode): DesignNode[] {
  return [node, ...(node.children ?? []).flatMap(layersOf)];
}

function namesOf({ layers }: FoundLayers): string {
  return layers.map(({ name }) => name).join("”, “");
}

function isSameName(one: string, other: string): boolean {
  return one.trim().toLowerCase() === other.trim().toLowerCase();
}
