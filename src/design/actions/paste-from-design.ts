/*
 * Prepares layers and boards that were copied in another design for pasting. They keep their pictures and their tokens'
 * values.
 */
import { normalizeArtboard } from "@shared/design/artboard";
import { ASSET_PATTERN, ASSETS_DIR } from "@shared/design/folder-layout";
import type { DesignNode, DesignStyle } from "@shared/design/types";
import { detachInstance } from "../model/components/overrides";
import type { BoardCopy, DesignClipboard } from "../model/editor-store";
import { mapChildren, withFields } from "../model/layer-tree";
import type { DesignSession } from "../model/session";
import { boardModes } from "../model/tokens/bindings";
import { inlineForeignTokens } from "../model/tokens/foreign-tokens";
import { mapRecord, mapStyles } from "../model/tokens/references";
import { readDesignAsset } from "../use-design-asset-src";
import { reportFailure, saveImage } from "./create-layers";

/** Matches the design's own pictures in image sources and style values, but not in other addresses. */
const ASSET_SOURCES = new RegExp(`(?<=^|["'(])${ASSET_PATTERN}`, "gu");

/** Copies the pictures of the clipboard to the design `to`, and returns the clipboard without references to `from`. */
export async function adaptForeignClipboard(
  clipboard: DesignClipboard,
  from: DesignSession,
  to: DesignSession,
): Promise<DesignClipboard> {
  if (clipboard.kind === "layers") {
    const { snapshot } = from.document.get();
    const mode = (snapshot && boardModes(snapshot.manifest).get(clipboard.board)) ?? undefined;
    const [fromTokens = "", toTokens = ""] = [from, to].map(({ document }) => document.get().snapshot?.tokens);
    const inlineTokens = (style: DesignStyle) =>
      inlineForeignTokens({ id: "text-style", type: "frame", name: "", style }, fromTokens, toTokens, mode);
    return {
      ...clipboard,
      layers: await adaptForeignLayers(clipboard.layers, from, to, mode),
      textStyles: clipboard.textStyles.map((style) => inlineTokens(style).style),
    };
  }
  const boards: BoardCopy[] = [];
  for (const { entry, tree } of clipboard.boards) {
    const [adapted = tree] = await adaptForeignLayers([tree], from, to, entry.mode);
    boards.push({ entry, tree: { ...adapted, id: tree.id } });
  }
  return { ...clipboard, boards };
}

async function adaptForeignLayers(
  layers: readonly DesignNode[],
  from: DesignSession,
  to: DesignSession,
  mode?: string,
): Promise<readonly DesignNode[]> {
  const copies = new Map<string, string>();
  for (const layer of layers) {
    mapPictures(layer, (source) => {
      copies.set(source, source);
      return source;
    });
  }
  for (const source of copies.keys()) {
    const saved = await reportFailure(copyPicture(source, from, to));
    if (saved) copies.set(source, saved.src);
  }
  const [fromTokens = "", toTokens = ""] = [from, to].map(({ document }) => document.get().snapshot?.tokens);
  const children = layers.map((layer) => {
    const withPictures = mapPictures(toPlainLayers(layer), (source) => copies.get(source) ?? source);
    return inlineForeignTokens(withPictures, fromTokens, toTokens, mode);
  });
  // Normalise the layers, to remove members that only main components can have.
  return normalizeArtboard({ children }).children ?? [];
}

function mapPictures(layer: DesignNode, map: (source: string) => string): DesignNode {
  const mapText = (text: string) => text.replace(ASSET_SOURCES, (source) => map(source));
  const mapSources = (node: DesignNode): DesignNode =>
    mapChildren(node.src ? { ...node, src: mapText(node.src) } : node, mapSources);
  return mapStyles(mapSources(layer), (style) => mapRecord(style, mapText));
}

/** Removes the references to the design's components and variables. The layers already have the resulting content. */
function toPlainLayers(layer: DesignNode): DesignNode {
  const plain = withFields(detachInstance(layer), { component: undefined, bind: undefined });
  return mapChildren(plain, toPlainLayers);
}

async function copyPicture(source: string, from: DesignSession, to: DesignSession) {
  const picture = await fetch(await readDesignAsset(from, source));
  return saveImage(to, new File([await picture.blob()], decodeURIComponent(source.slice(ASSETS_DIR.length + 1))));
}
