/* Pastes layers that were copied in another design. They keep their pictures and their tokens' values. */
import { ASSETS_DIR } from "@shared/design/folder-layout";
import type { DesignNode } from "@shared/design/types";
import type { DesignSession } from "../model/session";
import { inlineVarRefs, mapStyles, mapVarValues, resolveTokens } from "../model/tokens/references";
import { tokenValues } from "../model/tokens/token-modes";
import { readDesignAsset } from "../use-design-asset-src";
import { reportFailure, saveImage } from "./create-layers";

/** Matches the design's own pictures in attributes and styles, but not in texts or other addresses. */
const ASSET_SOURCES = new RegExp(`(?<=["'(;])${ASSETS_DIR}/[\\w.-]{1,120}`, "g");

/** Copies the pictures that the HTML refers to from one design to another. Returns the HTML with their new names. */
export async function copyPictures(html: string, from: DesignSession, to: DesignSession): Promise<string> {
  const copies = new Map<string, string>();
  for (const source of new Set(html.match(ASSET_SOURCES))) {
    const saved = await reportFailure(copyPicture(source, from, to));
    if (saved) copies.set(source, saved.src);
  }
  return html.replace(ASSET_SOURCES, (source) => copies.get(source) ?? source);
}

async function copyPicture(source: string, from: DesignSession, to: DesignSession) {
  const picture = await fetch(await readDesignAsset(from, source));
  return saveImage(to, new File([await picture.blob()], source.slice(ASSETS_DIR.length + 1)));
}

/** Replaces references to tokens that only the design `from` has with their values. */
export function inlineForeignTokens(layer: DesignNode, from: DesignSession, to: DesignSession): DesignNode {
  const [values, own] = [from, to].map(({ document }) => tokenValues(document.get().snapshot?.tokens ?? ""));
  if (!values || !own) return layer;
  const foreign = [...values].filter(([name]) => !own.has(name));
  const resolved = new Map(foreign.map(([name, value]) => [name, resolveTokens(value, values)]));
  return mapStyles(layer, (style) => mapVarValues(style, (value) => inlineVarRefs(value, resolved)));
}
