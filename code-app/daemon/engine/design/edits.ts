import { fontStack } from "@shared/design/fonts/catalog";
import { allArtboards } from "@shared/design/manifest";
import { withText } from "@shared/design/span-editing";
import { blankArtboard } from "@shared/design/starter";
import { normalizeStyle } from "@shared/design/style";
import { rootTokens } from "@shared/design/tokens/token-blocks";
import { setTokenValue, withUnitOf } from "@shared/design/tokens/token-edits";
import type { DesignArtboard, DesignNode, DesignStyle } from "@shared/design/types";
import { safePaint } from "@shared/design/vector";
import { isUnknownColor } from "./css-colors";
import { boardPath, type DesignFolder, TOKENS_PATH } from "./design-folder";
import { makeBoards, recreateBoards } from "./fill-boards";
import {
  assertFillable,
  assertRemovable,
  type Design,
  type FoundLayers,
  findBoard,
  findLayers,
  frameOf,
  ImpossibleEdit,
  namesOf,
} from "./find-layers";
import { freePlaceIn, isPlacedFreely } from "./free-place";
import { hasDrawnLayers, isLaidOut, layersOf, replaceLayers, withLayersIn } from "./layer-tree";
import type { Selection } from "./page-prompts";
import { type Save, saveLayers, saveManifest, saveTree } from "./saves";
import { type DesignEdit, type ImagePlace, withoutSentenceEnd } from "./sentences";

/** Matches the properties that style text. For these, a text is preferred to a board or frame of the same name. */
const TEXT_STYLE = /^(?:color|size|font|line-height|letter-spacing|text-)/;

/** Yields the file changes for a requested edit. Each is computed only when it is needed. */
export async function* createSaves(
  edit: DesignEdit,
  folder: DesignFolder,
  selection?: Selection,
): AsyncGenerator<Save> {
  const manifest = await folder.readManifest();
  if (!manifest) throw new ImpossibleEdit("This folder holds no design, so I changed nothing.");
  if (asksForMore(edit))
    throw new ImpossibleEdit(
      "I make one change per line, so I changed nothing. Write each change on a line of its own.",
    );
  const design = { folder, manifest, selection };
  switch (edit.does) {
    case "set-text": {
      const found = await findLayers(edit.layer, design, { use: "words" });
      if (!found.layers.some(({ type }) => type === "text"))
        throw new ImpossibleEdit(`“${namesOf(found)}” is not a text, so I changed nothing.`);
      yield saveLayers(design, found, `I set the text of “${namesOf(found)}” to “${edit.text}”.`, (layer) =>
        layer.type === "text" ? [withText(layer, edit.text)] : [layer],
      );
      return;
    }
    case "set-style": {
      const found = await findLayers(edit.layer, design, {
        use: TEXT_STYLE.test(edit.property) ? "text-style" : "layer",
      });
      if (edit.property === "size" && !found.layers.every(({ type }) => type === "text"))
        throw new ImpossibleEdit(
          `“${namesOf(found)}” has a width and a height, so I changed nothing. Set one of them.`,
        );
      const property = EDITOR_PROPERTIES.get(edit.property) ?? edit.property;
      if (COLOR_PROPERTY.test(property) && isUnknownColor(edit.value))
        throw new ImpossibleEdit(
          `“${edit.value}” is not a CSS colour, so I changed nothing. Use a colour name or a number, such as darkgreen or #006400.`,
        );
      const isDrawing = found.layers.every(({ type }) => type === "vector");
      if (edit.property === "fill" && isDrawing && safePaint(edit.value)) {
        assertFillable(found);
        // A background would fill the whole box around the drawing.
        yield saveLayers(design, found, `I set fill of “${namesOf(found)}” to ${edit.value}.`, (layer) => [
          { ...layer, ...(layer.paths && { paths: layer.paths.map((path) => ({ ...path, fill: edit.value })) }) },
        ]);
        return;
      }
      if (!isCssProperty(property))
        throw new ImpossibleEdit(
          `“${property}” is not a CSS property, so I changed nothing. To change words: set the text of "${namesOf(found)}" to "Hello"`,
        );
      const value = withUnits(edit);
      if (found.layers.includes(found.tree) && (property === "width" || property === "height")) {
        yield resizeBoard(found.board, property, value, design);
        return;
      }
      const style = normalizeStyle(/^font(?:-family)?$/.test(property) ? fontStyle(value) : { [property]: value });
      if (Object.keys(style).length === 0)
        throw new ImpossibleEdit(`A design cannot hold ${property}: ${value}, so I changed nothing.`);
      const summary = `I set ${property} of “${namesOf(found)}” to ${value}.`;
      yield saveLayers(design, found, summary, (layer) => {
        // Put the changed property last, because a "background" after it would override a new "background-color".
        const others = Object.entries(layer.style).filter(([name]) => !(name in style));
        return [{ ...layer, style: { ...Object.fromEntries(others), ...style } }];
      });
      return;
    }
    case "add-text": {
      const found = await findLayers(edit.layer, design);
      const frame = frameOf(found);
      const style = { margin: "0", ...textColorIn(frame, found.tree) };
      const text = { type: "text" as const, name: edit.text.slice(0, 40), text: edit.text, style };
      const place = freePlaceIn(frame, text, found) ?? readableAbove(frame, found);
      yield saveTree(
        design,
        found.board,
        withLayersIn(frame.id, [{ ...text, style: { ...style, ...place } }]),
        `I added “${edit.text}” to “${namesOf(found)}”.`,
      );
      return;
    }
    case "remove": {
      const found = await findLayers(edit.layer, design);
      assertRemovable(found);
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
      // Save the manifest first, because it must not list a board without a file.
      yield saveManifest(design, `I removed the board “${board.name}”.`, (entry) =>
        entry.id === board.id ? [] : [entry],
      );
      yield { filePath: boardPath(board.id), summary: "", run: () => folder.delete(boardPath(board.id)) };
      return;
    }
    case "break-board": {
      const board = findBoard(edit.board, design);
      await folder.readBoard(board.id); // Stores the board's current version, from which it can be repaired.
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
      if (!board) throw new ImpossibleEdit("That board is gone, so the picture is only among the design's assets.");
      const summary = `I put it on “${board.name}”.`;
      yield saveTree(design, board, (tree) => addImage(tree, edit, board), summary);
      return;
    }
    case "repair-board": {
      const board = allArtboards(manifest).find(({ id }) => id === edit.id);
      if (!board) throw new ImpossibleEdit(`There is no board “${edit.name}” any more, so I changed nothing.`);
      if (await folder.readBoard(board.id))
        throw new ImpossibleEdit(`“${board.name}” loads again, so I left it as it is.`);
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
      const value = inFormOf(rootTokens(before).get(edit.token), edit.value);
      const change = (tokens: string) => setTokenValue(tokens, "", edit.token, value);
      if (change(before) === before)
        throw new ImpossibleEdit(`${edit.token} already has that value, so I changed nothing.`);
      const summary = `I set ${edit.token} to ${value}.`;
      yield { filePath: TOKENS_PATH, summary, run: () => folder.changeTokens(change) };
    }
  }
}

/**
 * Whether a value contains another request, such as "red and size to 40" or "red. Set the size of it to 40". Browsers
 * would ignore such a style, and a text would show the request.
 */
function asksForMore(edit: DesignEdit): boolean {
  if (edit.does === "set-text") return /^["“]?[^"“”]*["”][.,;]?\s+(?:and|then|set)\s.*\sto\s/i.test(edit.text);
  return edit.does === "set-style" && /\s(?:and|to|of)\s/i.test(withoutArguments(edit.value));
}

/** Removes quoted texts and the arguments of functions, such as "to right" in a gradient. */
function withoutArguments(value: string): string {
  const shorter = value.replace(/\([^()]*\)|"[^"]*"/g, "");
  return shorter === value ? value : withoutArguments(shorter);
}

/** The CSS properties of words whose meaning depends on the layer. */
const EDITOR_PROPERTIES = new Map([
  ["size", "font-size"],
  ["fill", "background-color"],
]);

/** The CSS properties without a hyphen that change how a layer looks. */
const SHORT_PROPERTIES = new Set(
  [
    "all animation appearance background border bottom clear clip color columns contain cursor direction display filter",
    "flex float font gap grid height hyphens inset isolation left margin mask offset opacity order outline overflow",
    "padding perspective position quotes resize right rotate scale stroke top transform transition translate",
    "visibility width zoom",
  ].flatMap((names) => names.split(" ")),
);

/** Whether browsers may know the property. They ignore others, such as "price" or "title". */
function isCssProperty(name: string): boolean {
  return name.includes("-") || SHORT_PROPERTIES.has(name);
}

/** Changes the size in the manifest, because the editor ignores a width or height in the style of a board. */
function resizeBoard(board: DesignArtboard, side: "width" | "height", value: string, design: Design): Save {
  const length = /^(\d+(?:\.\d+)?)px$/i.exec(value)?.[1];
  if (!length)
    throw new ImpossibleEdit(`The ${side} of a board is a number of pixels, such as 1200, so I changed nothing.`);
  const summary = `I set ${side} of “${board.name}” to ${value}.`;
  const save = saveManifest(design, summary, (entry) => [
    entry.id === board.id ? { ...entry, [side]: Number(length) } : entry,
  ]);
  return { ...save, board };
}

/** Matches the properties that take lengths. A line height without a unit is a factor. */
const LENGTH_PROPERTY =
  /^(?!--|line-height).*(?:width|height|size|radius|gap|padding|margin|spacing|top|left|right|bottom|font$)/;

const COLOR_PROPERTY = /color$|^background$/;

/**
 * Adds "px" to plain numbers, and removes commas and spaces before units, because browsers ignore "24", "20, 10",
 * "24 px" and "2 solid red".
 */
function withUnits({ property, value }: Extract<DesignEdit, { does: "set-style" }>): string {
  // The editor shows percentages.
  if (property === "opacity" && Number(value) > 1) return `${Number(value) / 100}`;
  const isPlain = /^(?:[-\d.\s]|,\s)+$/.test(value) && LENGTH_PROPERTY.test(property);
  if (isPlain) return value.replace(/,\s+/g, " ").replace(/\d+(?:\.\d+)?/g, "$&px");
  const joined = value.replace(/(?<=\d)\s+(?=(?:px|r?em|v[hw])\b|%)/g, "");
  return /^(?:border|outline)/.test(property) ? joined.replace(/^[\d.]+(?=\s+[a-z])/i, "$&px") : joined;
}

const FONT_PARTS = {
  "font-size": /(?<!\S)[\d.]+(?:px|r?em|%)(?!\S)/i,
  "font-weight": /(?<!\S)(?:bold|[1-9]00)(?!\S)/i,
  "font-style": /(?<!\S)italic(?!\S)/i,
};

/** Splits a font such as "bold 24px Georgia" into single properties, which the editor can show and change. */
function fontStyle(font: string): DesignStyle {
  if (font.includes("/")) return { font }; // a complete CSS shorthand with a line height
  const parts = Object.entries(FONT_PARTS).flatMap(([property, pattern]) => {
    const part = pattern.exec(font)?.[0];
    return part ? [[property, part] as const] : [];
  });
  const family = parts.reduce((rest, [, part]) => rest.replace(part, ""), font).trim();
  return {
    ...Object.fromEntries(parts),
    // Browsers ignore names with a number, such as Source Sans 3, unless they are in quotes.
    ...(family && { "font-family": /,|^var\(/.test(family) ? family : fontStack(family) }),
  };
}

/** Adds the quotes or the unit of a token's former value, because browsers ignore a gap or a text without them. */
function inFormOf(former = "", value: string): string {
  return /^(["']).*\1$/s.test(former) ? JSON.stringify(value) : withUnitOf(former, withoutSentenceEnd(value));
}

async function* moveLayers(edit: Extract<DesignEdit, { does: "move" }>, design: Design): AsyncGenerator<Save> {
  const moved = await findLayers(edit.layer, design);
  assertRemovable(moved);
  const target = await findLayers(edit.into, design, { firstBoard: moved.board.id });
  const frame = frameOf(target);
  const isInside = moved.layers.some((layer) => layersOf(layer).some(({ id }) => id === frame.id));
  const isSameBoard = target.board.id === moved.board.id;
  if (isSameBoard && isInside)
    throw new ImpossibleEdit(`“${frame.name}” lies inside what should move, so I changed nothing.`);
  const ids = new Set(moved.layers.map(({ id }) => id));
  const remove = (tree: DesignNode) => replaceLayers(tree, ids, () => []);
  const isOwnFrame = isSameBoard && frame.children?.some(({ id }) => ids.has(id));
  const isFreeBoard = frame === target.tree && isPlacedFreely(frame, target.tree);
  const keepsOffsets = (layer: DesignNode) =>
    isOwnFrame || (isFreeBoard && layer.style.position === "absolute" && startsInside(layer, target.board));
  const add = withLayersIn(
    frame.id,
    moved.layers.map((layer, _, { length }) => {
      // Several layers would all get the same place.
      const place = length === 1 ? freePlaceIn(frame, layer, target) : undefined;
      return keepsOffsets(layer) ? layer : withNewPlace(layer, place);
    }),
  );
  const summary = `I moved “${namesOf(moved)}” into “${namesOf(target)}”.`;
  if (isSameBoard) {
    yield saveTree(design, moved.board, (tree) => add(remove(tree)), summary);
    return;
  }
  // Save the copy first, so that nothing is lost if the turn is stopped in between.
  yield saveTree(design, target.board, add, "");
  yield saveTree(design, moved.board, remove, summary);
}

/** Returns the background that a text above drawn layers needs: dark words could otherwise lie on a dark header. */
function readableAbove(frame: DesignNode, { tree }: FoundLayers): DesignStyle {
  const background = hasDrawnLayers(frame) && isPlacedFreely(frame, tree) && backgroundOf(frame);
  return background ? { background, width: "fit-content" } : {};
}

/** Returns the colour of the other texts in a frame with its own background, on which the board's can be unreadable. */
function textColorIn(frame: DesignNode, tree: DesignNode): DesignStyle {
  if (frame === tree || !backgroundOf(frame)) return {};
  const { color } = frame.children?.findLast((layer) => layer.type === "text" && !backgroundOf(layer))?.style ?? {};
  return color ? { color } : {};
}

function backgroundOf({ style }: DesignNode): string | undefined {
  return Object.entries(style).findLast(([name]) => /^background(?:-color)?$/.test(name))?.[1];
}

/** Whether a drawn layer would be visible at the same offsets on another board, which can be smaller. */
function startsInside({ style: { left = "0", top = "0" } }: DesignNode, { width, height }: DesignArtboard): boolean {
  // Offsets such as "calc(50% - 40px)" have no leading number. They are inside every board.
  return !(Number.parseFloat(left) >= width || Number.parseFloat(top) >= height);
}

/**
 * Puts a layer at a free place in its new frame, or else into the flow, because its old offsets could place it outside
 * that frame. A layer that is pinned to the right or bottom stays so.
 */
function withNewPlace(layer: DesignNode, place: DesignStyle | undefined): DesignNode {
  const { left, top, translate, ...style } = layer.style;
  if (style.right || style.bottom || !(place || style.position === "absolute")) return layer;
  return { ...layer, style: { ...style, ...(place ?? { position: "relative" }) } };
}

function addImage(tree: DesignNode, { file, frameId }: ImagePlace, board: DesignArtboard): DesignNode {
  const image = { type: "image", name: "Generated image", src: `assets/${file}`, alt: "" };
  const frame = layersOf(tree).find(({ id, type }) => id === frameId && type === "frame");
  const isInInstance = layersOf(tree).some(
    (layer) => layer.instanceOf && layersOf(layer).some(({ id }) => id === frameId),
  );
  if (frame && isInInstance) {
    const background = { "background-image": `url(assets/${file})`, ...COVERING };
    return replaceLayers(tree, new Set([frame.id]), (layer) => [
      { ...layer, style: { ...layer.style, ...background } },
    ]);
  }
  if (frame) {
    // An earlier picture would cover the new one, or push it out of the frame.
    const earlier = frame.children?.filter((layer) => fillsFrame(layer, frame)) ?? [];
    const ids = new Set(earlier.map(({ id }) => id));
    const shown = replaceLayers(tree, ids, (layer) => [{ ...layer, hidden: true }]);
    // The image gets no position, so that it stays below the drawn layers of the frame, such as a caption.
    return withLayersIn(frame.id, [{ ...image, style: FILLING }], { above: false })(shown);
  }
  const width = Math.min(480, Math.round(board.width / 2));
  const size = { width: `${width}px`, height: `${width * 0.75}px`, "object-fit": "cover" };
  const isTaken = (offset: string) => tree.children?.some(({ style }) => style.bottom === offset);
  let offset = 40;
  while (isTaken(`${offset}px`)) offset += 24;
  const corner = { position: "absolute", right: `${offset}px`, bottom: `${offset}px` };
  return withLayersIn(tree.id, [{ ...image, style: isPlacedFreely(tree, tree) ? { ...size, ...corner } : size }])(tree);
}

/** Whether a layer is a picture that covers its frame. In a flex frame, such pictures can stand side by side. */
function fillsFrame({ type, style }: DesignNode, frame: DesignNode): boolean {
  const fills = (side: "width" | "height") => {
    const [own = "", available = ""] = [style[side], frame.style[side]];
    if (own === "100%") return true;
    // A border makes the space inside the frame slightly smaller.
    return (
      own.endsWith("px") && available.endsWith("px") && Number.parseFloat(own) >= 0.95 * Number.parseFloat(available)
    );
  };
  return type === "image" && !isLaidOut(frame) && fills("width") && fills("height");
}

const COVERING = { "background-size": "cover", "background-position": "center" };
const FILLING = { width: "100%", height: "100%", "object-fit": "cover" };
