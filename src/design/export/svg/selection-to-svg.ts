import type { DesignNode } from "@shared/design/types";
import { findLayerElement } from "../../canvas/measure";
import type { Size } from "../../model/geometry";
import { type RenderedLayout, readBackgroundSizes, readRenderedLayers } from "../measure/rendered-layers";
import { SvgDefinitions } from "./svg-definitions";
import { layerSvg } from "./svg-layer";
import { svgElement, svgNumber } from "./svg-text";

/** The white background that the canvas gives to boards. */
const BOARD_COLOR = "#ffffff";

export interface SvgPicture extends Size {
  readonly svg: string;
}

/**
 * Exports a layer, or a board's root, as it looks on the canvas. Undefined if it is not on the canvas or has no size.
 */
export async function selectionToSvg(
  boardId: string,
  layer: DesignNode,
  isBoard: boolean,
): Promise<SvgPicture | undefined> {
  const element = findLayerElement(boardId, layer.id);
  if (!element) return undefined;
  const layout = readRenderedLayers(element, layer);
  const root = layout.layers.get(layer.id);
  if (!root || root.width === 0 || root.height === 0) return undefined;
  const size = { width: svgNumber(root.width), height: svgNumber(root.height) };
  const backgroundSizes = await readBackgroundSizes(layout);
  return { ...size, svg: svgDocument(layer, { ...layout, backgroundSizes }, size, isBoard ? BOARD_COLOR : undefined) };
}

function svgDocument(root: DesignNode, layout: RenderedLayout, { width, height }: Size, fill?: string): string {
  const definitions = new SvgDefinitions(layout);
  const backdrop = fill ? `${svgElement("rect", { width, height, fill })}\n` : "";
  const markup = backdrop + (layerSvg(root, definitions) ?? "");
  const attributes = {
    xmlns: "http://www.w3.org/2000/svg",
    "xmlns:xlink": "http://www.w3.org/1999/xlink",
    width,
    height,
    viewBox: `0 0 ${width} ${height}`,
  };
  const defs = definitions.markup.length > 0 ? `<defs>\n${definitions.markup.join("\n")}\n</defs>\n` : "";
  return `${svgElement("svg", attributes, `\n${defs}${markup}\n`)}\n`;
}
