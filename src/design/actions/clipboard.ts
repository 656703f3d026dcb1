import { normalizeArtboard } from "@shared/design/artboard";
import { htmlToNodes } from "@shared/design/html/reader";
import { svgToVector } from "@shared/design/html/svg-reader";
import { nodeToHtml, spansToHtml } from "@shared/design/html/writer";
import { isDesignId } from "@shared/design/ids";
import { MAX_D, MAX_PATHS, MAX_TEXT } from "@shared/design/limits";
import { textRuns } from "@shared/design/spans";
import type { DesignNode, DesignStyle } from "@shared/design/types";
import { ignored } from "@shared/errors/ignored";
import { clamp } from "@shared/values/clamp";
import { boxesInFrame, boxInFrame, containingBlockOf, findLayerElement, innerSizeOf } from "../canvas/measure";
import { componentIndex, mainsByRef } from "../model/components/component-graph";
import { layerOutsideInstances } from "../model/components/edit-instance";
import { withNewLayerNames } from "../model/components/edit-main";
import { type PlacedLayers, updateRefsToMovedMains } from "../model/components/move-main";
import { withInstancesOfMains } from "../model/components/resolve-instance";
import { takenIds } from "../model/components/taken-ids";
import { isComponentSet } from "../model/components/variants";
import { pxNumber, pxText } from "../model/css-values";
import { type BoardTrees, withTree } from "../model/document/snapshot";
import { type BoardCopy, type DesignClipboard, layerKey } from "../model/editor-store";
import {
  type Box,
  boundsOfBoxes,
  boxContains,
  boxesMeet,
  endOf,
  growBox,
  moveBox,
  type Point,
  vectorBetween,
} from "../model/geometry";
import {
  cloneWithFreshIds,
  collectIds,
  findNode,
  findParent,
  insertNode,
  nodesOnPath,
  setNodeStyle,
  withFields,
} from "../model/layer-tree";
import { hasConstraints } from "../model/layout/constraints";
import { isAbsolute, isLayoutFrame, takesIntoFlow } from "../model/layout/frame-kinds";
import {
  aboveDrawnLayers,
  intoFlow,
  intoView,
  raiseAboveDrawnLayers,
  withRoomBetweenPins,
} from "../model/layout/placement";
import { actualSizeModeOf, keepCopiedSize, keepSetSizes, type SizeContext } from "../model/layout/size-modes";
import { droppedImageLayer } from "../model/new-layer";
import { outermostLayers } from "../model/picking";
import { type DesignSelection, selectedBoardIds } from "../model/selection";
import { boardEntry, boardTree, currentPage, type DesignSession, selectedLayers } from "../model/session";
import { type StylePatch, setStyleEntries } from "../model/style-patch";
import { inheritedTextStyle, keepTextStyle } from "../model/text/inherited-text-style";
import { TEXT_LENGTH_HINT, truncateText, withLineFeeds } from "../model/text/run-edits";
import { deleteBoards, insertBoards } from "./boards";
import { commitUnlessSelfNested } from "./commit";
import {
  freePlaceInView,
  indexOutsideMasks,
  isImageFile,
  reportFailure,
  saveImage,
  setSizeOf,
  shouldBecomeRelative,
} from "./create-layers";
import { deleteSelection } from "./edit-layers";
import { select, showHint, trackMovingOn } from "./editor";
import { shareOfWidth, sizeContextOf } from "./layout";
import { adaptForeignClipboard } from "./paste-from-design";
import { revealAddedLayers } from "./viewport";

/** The last copy in any design that was opened since the page loaded. */
let lastCopy: { readonly session: DesignSession; readonly clipboard: DesignClipboard } | undefined;
/**
 * The ids of the boards and the keys of the layers that were pasted from `lastCopy`. Pasting selects them, but the next
 * paste of the same copy must not go into them.
 */
let pastedIds: readonly string[] = [];

/**
 * Copies the selected layers, or else the selected boards, as HTML. Resolves to whether they are on the system
 * clipboard.
 */
export async function copySelection(session: DesignSession): Promise<boolean> {
  const clipboard = selectionToCopy(session);
  if (!clipboard) return false;
  session.editor.set({ clipboard });
  lastCopy = { session, clipboard };
  pastedIds = [];
  return copyText(session, layersToHtml(copiedLayers(clipboard)));
}

/** Returns the selected layers or boards. Boards whose files are broken are left out; undefined if nothing remains. */
function selectionToCopy(session: DesignSession): DesignClipboard | undefined {
  const { selection } = session.editor.get();
  const selected = selectedLayers(session);
  if (selected) {
    const { board, tree } = selected;
    const copied = new Set(outermostLayers(tree, selected.ids).map(({ id }) => id));
    // Keep the order of the tree. In the order of selection, a background could cover the text in front of it.
    const ids = [...collectIds(tree)].filter((id) => copied.has(id));
    const mains = mainsByRef(session.document.get().snapshot?.artboards ?? new Map());
    const layers = ids.flatMap((id) => layerOutsideInstances(tree, id, mains) ?? []);
    return {
      ...{ kind: "layers", board, layers },
      sizeContexts: layers.map(({ id }) => sizeContextOf(board, tree, id)),
      textStyles: layers.map(({ id }) => inheritedTextStyle(nodesOnPath(tree, id).slice(0, -1))),
    };
  }
  const boards = (selection ? selectedBoardIds(selection) : []).flatMap((id) => {
    const [entry, tree] = [boardEntry(session, id), boardTree(session, id)];
    return entry && tree ? { entry, tree } : [];
  });
  return boards.length > 0 ? { kind: "boards", boards } : undefined;
}

/**
 * Copies a text to the system clipboard and resolves to whether this worked. A failure is shown as a hint on the
 * canvas.
 */
export async function copyText(session: DesignSession, text: string): Promise<boolean> {
  try {
    await navigator.clipboard.writeText(text);
    return true;
  } catch {
    showHint(session, "Couldn't copy");
    return false;
  }
}

/**
 * Copies the selection and deletes it. Only the layers or boards that were copied are deleted, even if the selection
 * has changed since.
 */
export async function cutSelection(session: DesignSession): Promise<void> {
  const { selection } = session.editor.get();
  if (selection?.isVacated || !(await copySelection(session))) return;
  const { clipboard } = session.editor.get();
  if (clipboard?.kind === "boards") {
    deleteBoards(
      session,
      clipboard.boards.map(({ entry }) => entry.id),
    );
  } else deleteSelection(session, selection);
}

/**
 * Handles the keyboard shortcut for pasting. The caller must not prevent the default action of the `keydown` event: it
 * triggers the `paste` event, which alone provides files that were copied in a file manager.
 */
export function pasteOnKeyPress(session: DesignSession): void {
  const listening = new AbortController();
  const paste = (files?: FileList) => {
    listening.abort();
    clearTimeout(timer);
    void pasteClipboard(session, [...(files ?? [])]);
  };
  const timer = setTimeout(paste, PASTE_EVENT_TIMEOUT_MS);
  const handlePaste = (event: ClipboardEvent) => {
    event.preventDefault();
    event.stopPropagation();
    // Prefer text to files: office programs add an image of the text to the clipboard.
    paste(event.clipboardData?.getData("text/plain") ? undefined : event.clipboardData?.files);
  };
  document.addEventListener("paste", handlePaste, { capture: true, signal: listening.signal });
}

/** How long to wait for the `paste` event. Some shortcuts, such as Ctrl+V on a Mac, do not trigger one. */
const PASTE_EVENT_TIMEOUT_MS = 100;

/**
 * Pastes into the selected board, or else into the first board of the page. `files` are the copied files, if there are
 * any.
 *
 * Copied boards stay boards. They become layers only if another board of the same design is selected, except earlier
 * copies: users often adapt one copy and then paste the next. In another design, they never become layers, because the
 * selection there is usually what was pasted last.
 */
export async function pasteClipboard(session: DesignSession, files: readonly File[] = []): Promise<void> {
  const hasMovedOn = trackMovingOn(session);
  const firstTarget = pasteTarget(session);
  const imageFiles = files.filter(isImageFile);
  if (imageFiles.length < files.length)
    showHint(session, "Only PNG, JPEG, GIF, WebP, AVIF and SVG images can be pasted");
  if (files.length > 0 && imageFiles.length === 0) return;
  const text =
    files.length > 0
      ? ""
      : await navigator.clipboard
          .readText()
          .catch(ignored("layers that were copied in the app can still be pasted", ""));
  const other = lastCopy?.session.folder === session.folder ? undefined : lastCopy;
  const foreign =
    other && isSameText(text, layersToHtml(copiedLayers(other.clipboard)))
      ? await adaptForeignClipboard(other.clipboard, other.session, session)
      : undefined;
  const { clipboard } = session.editor.get();
  const images = text === "" && files.length === 0 ? await imagesOnClipboard() : imageFiles;
  const hasImages = images.length > 0;
  const copied = foreign ?? (clipboard && !hasImages && isOnClipboard(clipboard, text) ? clipboard : null);
  const picture = copied ? undefined : await (hasImages ? saveAsLayers(session, images) : svgAsPicture(session, text));
  const { selection } = session.editor.get();
  if (copied?.kind === "boards" && (foreign || !hasOtherPasteTarget(selection, copied.boards))) {
    pastedIds = [...pastedIds, ...insertBoards(session, copied.boards)];
    return;
  }
  // Saving a large picture takes a moment, in which the user may select something else.
  const { board, nodes } = picture ? firstTarget : pasteTarget(session);
  const tree = boardTree(session, board);
  if (!board) showHint(session, "Make an artboard first");
  if (!board || !tree) return;

  const used = { inTree: collectIds(tree), taken: takenIds(session, board) };
  const source = copied ? layersToPaste(session, copied) : (picture ?? layersInText(session, text));
  const copies = source.map((layer) => withFreeIds(layer, used, copied?.kind === "layers" && copied.board === board));
  if (copies.length === 0) return;
  const ids = copies.map(({ id }) => id);
  // A layer id is unique only within its board.
  const keyOf = (id: string) => layerKey({ board, node: id });
  const isFromHere = copied?.kind === "layers" && copied === clipboard && copied.board === board;
  const originals = isFromHere ? copied.layers.map(({ id }) => id) : [];
  const isCopyOrOriginal = (id: string) => originals.includes(id) || (copied !== null && pastedIds.includes(keyOf(id)));
  const selected = nodes.flatMap((id) => findNode(tree, id) ?? []);
  const { parentId, index } = pastePlace(tree, selected, isCopyOrOriginal, copies);
  const parent = findNode(tree, parentId) ?? tree;
  const share = shareOfWidth(board, parent, copies.length);
  const contexts = copied?.kind === "layers" ? copied.sizeContexts : [];
  const formerBoard = copied?.kind === "layers" ? copied.board : undefined;
  const textStyle = inheritedTextStyle(nodesOnPath(tree, parent.id));
  const areFromFrame = formerBoard === board && contexts.some(({ frame }) => frame?.id === parent.id);
  const places = parent === tree ? placesOnBoard(board, tree, source, contexts, areFromFrame) : [];
  const placed = copies.map((copy, number) => {
    const context = contexts[number];
    const formerTextStyle = copied?.kind === "boards" ? inheritedTextStyle([]) : copied?.textStyles[number];
    const styled = keepTextStyle(copy, formerTextStyle ?? {}, textStyle);
    const layer = takesVariants(parent) ? styled : withFields(styled, { variant: undefined });
    const at = places[number];
    if (at) return withNewLayerNames(tree, parentId, placedAt(board, tree, layer, at, context));
    // Only a single layer joins the flow: several drawn layers keep their arrangement. On a board, a drawn layer
    // keeps its position.
    const joinsFlow = copies.length === 1 && parent !== tree && wasDrawn(layer, context);
    const flowing = joinsFlow && isLayoutFrame(parent) ? intoFlow(layer, parent) : layer;
    const sized = context ? keepCopiedSize(flowing, parent, context, share) : flowing;
    return aboveDrawnLayers(withNewLayerNames(tree, parentId, sized), parent);
  });
  // The X and Y of a badge, for example, refer to the card around it. In another card, they would refer to the board if
  // that card has no `position`.
  const keepsPlaceInFrame = placed.some((layer, number) => isAbsolute(layer) && wasPlacedInFrame(contexts[number]));
  const makesRelative = keepsPlaceInFrame && shouldBecomeRelative(board, tree, parent);
  const layers = visibleIn(board, tree, parent, placed, makesRelative);
  // Put layers from another frame above all others: right above a selected title, a card that was drawn later could
  // hide them. In a flow, the order also determines the position, so there they follow the selected layer.
  const goesOnTop = !areFromFrame && (layers.every(isAbsolute) || (parent.children ?? []).every(isAbsolute));
  const above = goesOnTop ? indexBelowNextMask(parent, index) : index;
  const place = indexOutsideMasks(board, parent, above, layers);
  const isPasted = commitUnlessSelfNested(session, board, (snapshot) => {
    const inserted = raiseAboveDrawnLayers(insertNode(tree, parentId, place, ...layers), ids);
    const positioned = makesRelative ? setNodeStyle(inserted, parentId, { position: "relative" }) : inserted;
    const next = withTree(snapshot, board, keepSetSizes(positioned, ids));
    return { ...next, artboards: updateRefsToPastedMains(next.artboards, copied, { board, layers }) };
  });
  if (!isPasted) return;
  if (copied) pastedIds = [...pastedIds, ...ids.map(keyOf)];
  if (picture && hasMovedOn()) return;
  const pasted = { board, nodes: ids };
  select(session, pasted);
  revealAddedLayers(session, pasted);
}

/**
 * Whether a variant that is pasted into the frame stays a variant. In a main component with other layers, it must not:
 * the component would become a component set, and its instances would show nothing but this variant.
 */
function takesVariants(frame: DesignNode): boolean {
  return isComponentSet(frame) || (frame.component === true && frame.children?.length === 0);
}

/** Returns the selection, or else the first board of the page. */
function pasteTarget(session: DesignSession): {
  readonly board: string | undefined;
  readonly nodes: readonly string[];
} {
  return session.editor.get().selection ?? { board: currentPage(session)?.artboards[0]?.id, nodes: [] };
}

/**
 * Whether a copied layer was placed by X and Y, on its board or in a frame without a layout. In a flex frame, it joins
 * the flow, because its former position would often be outside the frame. A layer that was absolute in another flex
 * frame, such as a badge, stays so.
 */
function wasDrawn(layer: DesignNode, { frame, isOnBoard }: Partial<SizeContext> = {}): boolean {
  const isPlacedFreely = frame !== undefined && (!isLayoutFrame(frame) || isOnBoard === true);
  return isPlacedFreely && isAbsolute(layer) && !layer.mask;
}

/** Whether a layer's X and Y referred to the frame around it, and not to the board or another outer frame. */
function wasPlacedInFrame({ frame, isOnBoard }: Partial<SizeContext> = {}): boolean {
  return Boolean(frame?.style.position) && !isOnBoard;
}

/**
 * Whether a board has only drawn layers. In the flow of such a board, a pasted layer would be alone, and often hidden.
 * A board without a layout may also have texts in its flow, but no mask that could hide a pasted layer.
 */
function isDrawnBoard(root: DesignNode): boolean {
  if (isLayoutFrame(root)) return !takesIntoFlow(root, root);
  return (root.children ?? []).every((layer) => !layer.mask && (layer.type !== "frame" || isAbsolute(layer)));
}

/**
 * Returns the positions of layers that are pasted onto a board. Together, they go where they were on their former
 * board, or else to the nearest free place. Layers from a flow need a free place. Drawn layers may cover others, such
 * as a badge on a card, but not their originals: the copies would seem to be missing. The list has undefined for layers
 * that join the board's flow, and for those that keep their X and Y.
 */
function placesOnBoard(
  board: string,
  root: DesignNode,
  layers: readonly DesignNode[],
  contexts: readonly SizeContext[],
  areFromBoard: boolean,
): readonly (Point | undefined)[] {
  const element = findLayerElement(board, root.id);
  if (!element) return [];
  const area = { x: 0, y: 0, ...innerSizeOf(element) };
  const bounds = boundsOfBoxes(contexts.flatMap(({ box }) => box ?? []));
  // Cards from a row that is wider than the board go below each other, in the flow.
  const isRowTooWide = layers.length > 1 && (!bounds || bounds.width > area.width);
  // A layer that was cut from the board's flow returns to it.
  const leavesFlow = isDrawnBoard(root) && !areFromBoard && !isRowTooWide;
  if (bounds) {
    const isVisible = boxesMeet(bounds, area);
    const boxes = layers.map((layer, index) => {
      const { isOnBoard, box } = contexts[index] ?? {};
      const hasPlace = isOnBoard && (isVisible || hasConstraints(layer.style));
      return (isAbsolute(layer) ? !hasPlace : leavesFlow) ? box : undefined;
    });
    const originals = boxesInFrame(board, layers, element);
    const hidesItself = layers.some(({ id }, index) => {
      const [original, box] = [originals.get(id), boxes[index]];
      return original && box && boxContains(growBox(box, 1), original);
    });
    const mayCover = boxes.includes(undefined) || (layers.every(isAbsolute) && !hidesItself);
    const travel = vectorBetween(bounds, isVisible && mayCover ? bounds : freePlaceNear(board, root, bounds));
    return boxes.map((box) => box && moveBox(box, travel));
  }
  const [layer] = layers;
  if (!layer || !leavesFlow || isAbsolute(layer)) return [];
  // Pasted HTML frames often fill the board's width, so they stay in the flow. Pasted texts stay there if the board has
  // no layout: in the middle of the board, they would wrap at half of its width.
  const needsWidth = layer.type === "frame" || (layer.type === "text" && !isLayoutFrame(root));
  const place = contexts.length === 0 && needsWidth ? null : freePlaceInView(board, root, setSizeOf(layer.style));
  return place ? [place] : [];
}

/** Gives a layer an absolute position, in which it keeps the size that it had. */
function placedAt(board: string, root: DesignNode, layer: DesignNode, at: Point, copied?: SizeContext): DesignNode {
  const element = findLayerElement(board, root.id);
  const { frame, box } = copied ?? {};
  // In a narrower box, the words of a centred text would be at its left end, and a long text would wrap differently.
  const isFilling = layer.type === "text" && frame && actualSizeModeOf(layer, frame, "width") === "fill";
  const givenSize = { ...(isFilling && box && { width: pxText(Math.ceil(box.width)) }), ...copied?.givenSize };
  const available = element ? innerSizeOf(element).width : Number.POSITIVE_INFINITY;
  // A text copied from a desktop board can be wider than a phone board, which would cut it off.
  const isTooWide = (pxNumber(givenSize.width ?? layer.style.width) ?? 0) > available;
  const style = setStyleEntries(layer.style, {
    ...{ ...NO_MARGIN, ...givenSize, ...(isTooWide && { width: pxText(available) }) },
    // `at` is the layer's corner. A `translate` that centred the layer would move it away from there.
    ...(layer.style.translate?.includes("-50%") && { translate: null }),
    ...{ position: "absolute", left: wholePixels(at.x), top: wholePixels(at.y), right: null, bottom: null },
  });
  return { ...layer, style };
}

/**
 * Rounds a position down, because rounding up could move a text over the edge of its board, where it would wrap. The
 * tolerance keeps a position such as 39.98, which is 40 with a measuring error, from becoming 39.
 */
function wholePixels(position: number): string {
  return pxText(Math.floor(position + 0.1));
}

/** Outside the flow, a margin would only move the layer away from its X and Y. */
const NO_MARGIN: StylePatch = {
  ...{ margin: null, "margin-top": null, "margin-right": null, "margin-bottom": null, "margin-left": null },
};

/**
 * The maximum vertical distance, in pixels, between a pasted layer and its expected position. Without it, a button
 * could land at the other end of a long page.
 */
const MAX_DISTANCE = 2000;

/**
 * Returns a position on a board at which the box covers no other layer: its own, or else the next one below it, or else
 * the nearest one above. Apart from its own, only the board's top and the lower edges of other layers are tried. If
 * none of them is free, returns the middle of the visible part.
 */
function freePlaceNear(board: string, root: DesignNode, box: Box): Point {
  const element = findLayerElement(board, root.id);
  if (!element) return box;
  const area = { x: 0, y: 0, ...innerSizeOf(element) };
  const isBackground = (other: Box) => boxContains(other, area);
  const others = [...boxesInFrame(board, root.children ?? [], element).values()].filter((each) => !isBackground(each));
  const isBeside = box.x >= area.width || endOf(box, "x") <= 0;
  const space = Math.max(0, area.width - box.width);
  const x = isBeside ? Math.round(space / 2) : clamp(box.x, 0, space);
  const expectedY = clamp(box.y, 0, area.height);
  // Columns without a gap can overlap by a pixel, because positions and sizes are rounded.
  const isFree = (y: number) => !others.some((other) => boxesMeet(other, growBox({ ...box, x, y }, -1)));
  const free = [expectedY, 0, ...others.map((other) => Math.round(endOf(other, "y")))]
    .filter(isFree)
    .sort((one, other) => one - other);
  function findPlace(visibleShare: number): number | undefined {
    const places = free.filter(
      (y) => y + box.height * visibleShare <= area.height && Math.abs(y - expectedY) <= MAX_DISTANCE,
    );
    return places.find((y) => y >= expectedY) ?? places.at(-1);
  }
  const y = findPlace(1) ?? findPlace(0.5);
  return y === undefined ? (freePlaceInView(board, root, box) ?? box) : { x, y };
}

/**
 * Changes pasted layers if the parent or a frame around it would clip them completely or leave them no size.
 * `isPositioned` means that their X and Y refer to the parent, even if it has no `position` yet.
 */
function visibleIn(
  board: string,
  tree: DesignNode,
  parent: DesignNode,
  layers: readonly DesignNode[],
  isPositioned: boolean,
): readonly DesignNode[] {
  const scrolls = ({ style }: DesignNode) =>
    /auto|scroll/.test(`${style.overflow} ${style["overflow-x"]} ${style["overflow-y"]}`);
  const clipping = nodesOnPath(tree, parent.id).findLast(
    (node) => scrolls(node) || /hidden|clip/.test(node.style.overflow ?? ""),
  );
  const [frame, clip] = [findLayerElement(board, parent.id), findLayerElement(board, (clipping ?? tree).id)];
  const block = frame && (isPositioned ? frame : containingBlockOf(frame));
  if (!block || !clip) return layers;
  const size = innerSizeOf(block);
  const shown = layers.map((layer) => withRoomBetweenPins(layer, size));
  if (clipping && scrolls(clipping)) return shown; // The user can scroll to the layers.
  return intoView(shown, boxInFrame(clip, block), boxInFrame(frame, block), size);
}

/** Pastes copied boards as boards, because the menu of the empty canvas does not refer to the selection. */
export function pasteOnCanvas(session: DesignSession): Promise<void> {
  if (lastCopy?.clipboard.kind === "boards") select(session, null);
  return pasteClipboard(session);
}

function updateRefsToPastedMains(artboards: BoardTrees, copied: DesignClipboard | null, to: PlacedLayers): BoardTrees {
  if (copied?.kind !== "boards") return copied ? updateRefsToMovedMains(artboards, copied, to) : artboards;
  return copied.boards.reduce((followed, { entry, tree }, index) => {
    const layers = to.layers.slice(index, index + 1);
    return updateRefsToMovedMains(followed, { board: entry.id, layers: [tree] }, { board: to.board, layers });
  }, artboards);
}

function hasOtherPasteTarget(selection: DesignSelection | null, boards: readonly BoardCopy[]): boolean {
  const isCopied = (id: string) => pastedIds.includes(id) || boards.some(({ entry }) => entry.id === id);
  return selection !== null && !selectedBoardIds(selection).every(isCopied);
}

/** Returns the layers to paste. A copied board becomes a frame of the same size. */
function copiedLayers(clipboard: DesignClipboard): readonly DesignNode[] {
  if (clipboard.kind === "layers") return clipboard.layers;
  return clipboard.boards.map(({ entry: { name, width, height }, tree }) => {
    const style = { position: "relative", width: pxText(width), height: pxText(height), ...tree.style };
    return { ...tree, name, style };
  });
}

function layersToPaste({ document }: DesignSession, copied: DesignClipboard): readonly DesignNode[] {
  const mains = mainsByRef(document.get().snapshot?.artboards ?? new Map());
  const boardOf = (index: number) => (copied.kind === "boards" ? copied.boards[index]?.entry.id : copied.board) ?? "";
  return copiedLayers(copied).map((layer, index) => withInstancesOfMains(layer, boardOf(index), mains));
}

/**
 * Gives a pasted layer ids that are not in use. A main component that was cut, and a layer that was cut on the same
 * board, keep their ids, because instances and their overrides refer to them.
 */
function withFreeIds(
  layer: DesignNode,
  { inTree, taken }: { readonly inTree: Set<string>; readonly taken: Set<string> },
  isFromBoard: boolean,
): DesignNode {
  const ids = [...collectIds(layer)];
  const mayKeepIds = componentIndex(layer).mains.length > 0 || (isFromBoard && ids.every(isDesignId));
  const unusable = isFromBoard ? inTree : taken;
  const pasted = mayKeepIds && !ids.some((id) => unusable.has(id)) ? layer : cloneWithFreshIds(layer, taken);
  for (const id of collectIds(pasted)) {
    inTree.add(id);
    taken.add(id);
  }
  return pasted;
}

/** Returns HTML that other programs, and this one after a restart, can paste. */
function layersToHtml(layers: readonly DesignNode[]): string {
  const textToHtml = (text: DesignNode) => spansToHtml(textRuns(text), { br: true });
  return layers.map((layer) => nodeToHtml(layer, "", textToHtml)).join("\n");
}

/** Whether the system clipboard still contains the last copy, and not something from another program. */
function isOnClipboard(clipboard: DesignClipboard, text: string): boolean {
  return text.trim() === "" || isSameText(text, layersToHtml(copiedLayers(clipboard)));
}

function isSameText(clipboardText: string, html: string): boolean {
  return clipboardText.replaceAll("\r\n", "\n").trim() === html.trim(); // Windows changes the line endings.
}

function layersInText(session: DesignSession, clipboardText: string): readonly DesignNode[] {
  const text = withLineFeeds(clipboardText).trim();
  if (hasHtmlTag(text)) return normalizeArtboard({ children: htmlToNodes(text) }).children ?? [];
  if (text === "") return [];
  if (text.length > MAX_TEXT) showHint(session, TEXT_LENGTH_HINT);
  return [{ id: "text", type: "text", name: "Text", style: { "font-size": "16px" }, text: truncateText(text) }];
}

/**
 * Patterns for SVG features that a vector layer does not have. It would show the drawing with black, misplaced or
 * hidden shapes, or without some of them.
 */
const PICTURE_ONLY_SVG = [
  /<(?:style|use|text|image)\b|\btransform\s*[=:]|stroke-dashoffset|(?:fill|stroke|filter|marker(?:-\w+)?)\s*[=:]["'\s]*url\(/i,
  /<(?:rect|circle|ellipse|line)\b[^<>]*=["'][\d.]+%/i,
  /opacity\s*[=:]|display\s*[=:]["'\s]*none/i,
  // Clip paths and masks other than plain rectangles: many programs clip each exported SVG to its own bounds.
  /<(?:clippath|mask)\b[^<>]*>\s*<(?!\/|rect\b(?![^<>]*\srx=))/i,
];

const SVG_NAMESPACES = { xmlns: "http://www.w3.org/2000/svg", "xmlns:xlink": "http://www.w3.org/1999/xlink" };

/** Returns an image layer if the text is an SVG drawing that a vector layer cannot show as it is. */
async function svgAsPicture(session: DesignSession, text: string): Promise<readonly DesignNode[] | undefined> {
  const isOwnLayer = text.includes("data-node=");
  const needsPicture = PICTURE_ONLY_SVG.some((feature) => feature.test(text)) || exceedsVectorLimits(text);
  if (isOwnLayer || !needsPicture) return undefined;
  // An SVG inside a web page works without namespace declarations, but an SVG file does not.
  const file = text.trim().replace(/<svg[^>]*/i, (tag) => {
    const missing = Object.entries(SVG_NAMESPACES).filter(([name]) => !tag.includes(`${name}=`));
    return tag + missing.map(([name, value]) => ` ${name}="${value}"`).join("");
  });
  const root = new DOMParser().parseFromString(file, "image/svg+xml").documentElement;
  if (!root.matches("svg") || root.querySelector("parsererror")) return undefined;
  return saveAsLayers(session, [new File([file], "Drawing.svg")], {
    "object-fit": "contain",
    ...svgToVector(root.outerHTML)?.style,
  });
}

/** Whether a drawing, such as a detailed map, has more shapes or a longer path than a vector layer can hold. */
function exceedsVectorLimits(svg: string): boolean {
  const shapes = svg.match(/<(?:path|rect|circle|ellipse|line|polyline|polygon)\b[^<>]*/gi) ?? [];
  return shapes.length > MAX_PATHS || shapes.some(({ length }) => length > MAX_D);
}

/** Returns a copied picture, such as a screenshot. Browsers offer pictures of every format as PNG. */
async function imagesOnClipboard(): Promise<readonly File[]> {
  try {
    const items = await navigator.clipboard.read();
    const item = items.find(({ types }) => types.includes("image/png"));
    return item ? [new File([await item.getType("image/png")], "Picture.png")] : [];
  } catch {
    return []; // Layers that were copied in the app can still be pasted.
  }
}

async function saveAsLayers(session: DesignSession, files: readonly File[], style: DesignStyle = {}) {
  const saved = await reportFailure(Promise.all(files.map((file) => saveImage(session, file))));
  const children = saved?.map(({ name, src }) => {
    const layer = droppedImageLayer("image", name, src);
    return { ...layer, style: { ...layer.style, ...style } };
  });
  return children && normalizeArtboard({ children }).children;
}

/**
 * Whether a text contains an HTML tag. An address such as "<ann@example.com>" or a placeholder such as "<name>" does
 * not count: parsed as HTML, it would disappear from the text. The end of the tag is searched separately, because a
 * single pattern would take quadratic time on a long text of unclosed tags.
 */
function hasHtmlTag(text: string): boolean {
  for (const { 1: name = "", index } of text.matchAll(/<([a-z][a-z0-9-]*)[\s/>]/gi)) {
    if (isElementName(name)) return text.includes(">", index);
  }
  return false;
}

function isElementName(name: string): boolean {
  if (/^svg$/i.test(name)) return true;
  // Any name with a dash could be a custom element, but is more often a placeholder.
  return !name.includes("-") && !(document.createElement(name) instanceof HTMLUnknownElement);
}

/**
 * Returns where to paste:
 * - inside the selected frame, or after the selected layer if that is hidden or not a frame;
 * - after the instance that contains the selection, because layers cannot be added to it;
 * - after the copied layer or earlier copy that contains the selection, because users often edit a text in one copy and
 *   then paste the next;
 * - if several layers are selected, at the end of the board. Copied layers and their earlier copies are an exception:
 *   two rows of a list, for example, are pasted at the end of that list.
 *
 * A mask is pasted after the layers that an earlier mask clips, because it would otherwise clip some of them itself.
 */
function pastePlace(
  tree: DesignNode,
  selected: readonly DesignNode[],
  isCopyOrOriginal: (id: string) => boolean,
  pasted: readonly DesignNode[],
): { readonly parentId: string; readonly index: number } {
  const placeAtEndOf = (frame: DesignNode) => ({ parentId: frame.id, index: frame.children?.length ?? 0 });
  const [layer] = selected;
  if (!layer) return placeAtEndOf(tree);
  if (selected.length > 1) {
    const frame = findParent(tree, layer.id)?.parent ?? tree;
    const isOpen = !nodesOnPath(tree, frame.id).some(({ instanceOf }) => instanceOf);
    const areCopies = selected.every((each) => isCopyOrOriginal(each.id) && frame.children?.includes(each));
    return placeAtEndOf(isOpen && areCopies ? frame : tree);
  }
  const closed = nodesOnPath(tree, layer.id).find(({ id, instanceOf }) => instanceOf || isCopyOrOriginal(id));
  if (!closed && layer.type === "frame" && !layer.hidden) return placeAtEndOf(layer);
  const location = findParent(tree, (closed ?? layer).id);
  if (!location) return placeAtEndOf(tree);
  const { parent, index } = location;
  const hasMask = pasted.some(({ mask }) => mask);
  return { parentId: parent.id, index: hasMask ? indexBelowNextMask(parent, index + 1) : index + 1 };
}

/** Returns the highest index from `index` on at which no further mask clips new layers. */
function indexBelowNextMask({ children = [] }: DesignNode, index: number): number {
  const nextMask = children.findIndex(({ mask }, at) => mask && at >= index);
  return nextMask < 0 ? children.length : nextMask;
}
