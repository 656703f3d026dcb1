import type { DesignNode, DesignStyle } from "@shared/design/types";
import { normalizeName } from "@shared/design/values";
import type { DrawingTool } from "./editor-store";
import type { Size } from "./geometry";
import { MIN_DRAWN_SIDE } from "./vector/vector-nodes";

const PLACEHOLDER_SVG =
  '<svg xmlns="http://www.w3.org/2000/svg" width="240" height="160" viewBox="0 0 240 160">' +
  '<rect width="240" height="160" fill="#e5e5e5"/><circle cx="150" cy="58" r="10" fill="#bdbdbd"/>' +
  '<path d="M74 112l32-44 24 32 14-16 22 28z" fill="#bdbdbd"/></svg>';

/** The image that a new image layer shows until the user picks a file. */
export const PLACEHOLDER_IMAGE = `data:image/svg+xml;base64,${btoa(PLACEHOLDER_SVG)}`;

export function newLayer(tool: DrawingTool, id: string, size?: Size): DesignNode {
  const drawn = drawnSize(size);
  switch (tool) {
    case "text": {
      const { width } = drawn;
      return { id, type: "text", name: "Text", style: { "font-size": "16px", ...(width && { width }) }, text: "Text" };
    }
    case "image": {
      const style = { width: "240px", height: "160px", ...drawn, "object-fit": "cover" };
      return { id, type: "image", name: "Image", style, src: PLACEHOLDER_IMAGE, alt: "" };
    }
    case "rect": {
      const style = { width: "100px", height: "100px", ...drawn, "background-color": "#d9d9d9" };
      return { id, type: "frame", name: "Rectangle", style, children: [] };
    }
    case "frame": {
      const style = { width: "200px", height: "200px", ...drawn, "background-color": "#ffffff" };
      return { id, type: "frame", name: "Frame", style, children: [] };
    }
  }
}

function drawnSize(size: Size | undefined): DesignStyle {
  if (!size || size.width <= MIN_DRAWN_SIDE) return {};
  const width = `${Math.round(size.width)}px`;
  return size.height > MIN_DRAWN_SIDE ? { width, height: `${Math.round(size.height)}px` } : { width };
}

export function droppedImageLayer(id: string, fileName: string, src: string): DesignNode {
  const name = normalizeName(fileName.replace(/\.[^.]*$/, ""), "Image");
  return { id, type: "image", name, style: { width: "320px", height: "220px", "object-fit": "cover" }, src, alt: "" };
}
