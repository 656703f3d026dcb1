import { DEFAULT_BOARD_SIZE } from "@shared/design/manifest";
import { addArtboard } from "../../actions/boards";
import { createLayer } from "../../actions/create-layers";
import { selectBoardToDrawOn, setTool, showHint } from "../../actions/editor";
import type { DrawingTool } from "../../model/editor-store";
import { type Box, boxBetween, type Point } from "../../model/geometry";
import { flowDropIndicator } from "../../model/layout/drop-indicator";
import { flowAxisOf, isLayoutFrame, takesClickIntoFlow } from "../../model/layout/frame-kinds";
import { containerFrameOf } from "../../model/picking";
import { boardTree } from "../../model/session";
import type { ShapeTool } from "../../model/vector/vector-nodes";
import { toScreenPoint } from "../../model/viewport";
import type { Canvas } from "../canvas-state";
import { type CanvasTarget, canvasBox, findLayerElement, pointInFrame } from "../measure";
import type { Gesture, Pointer, Press } from "./gesture";
import { flowCellsOf } from "./reorder";

type Tool = DrawingTool | ShapeTool;

/** The size on the screen, in pixels, up to which a drag counts as a click. */
const CLICK_SIZE_PX = 4;

/** Handles a press with a drawing tool. The layer or board is created on release. */
export function startDraw(canvas: Canvas, press: Press): Gesture | null {
  const { tool } = canvas.editor.get();
  if (tool === "select" || tool === "hand" || tool === "pen") return null;
  if (press.target) selectBoardToDrawOn(canvas, press.target.board);
  return {
    move: ({ page }) => ({ area: boxBetween(press.page, page) }),
    end(release) {
      const area = boxBetween(press.page, release.page);
      const isDrawn = Math.max(area.width, area.height) * canvas.viewport.get().zoom > CLICK_SIZE_PX;
      if (press.target) drawLayer(canvas, tool, press.target, press.page, isDrawn ? release : null);
      else drawBoard(canvas, tool, isDrawn ? area : { ...press.page, ...DEFAULT_BOARD_SIZE });
      setTool(canvas, "select");
    },
  };
}

function drawBoard(canvas: Canvas, tool: Tool, box: Box): void {
  if (tool === "frame") addArtboard(canvas, box);
  else showHint(canvas, "Draw inside an artboard, or use Frame (F) on the empty canvas to make one");
}

/**
 * Creates the drawn layer. `release` is null for a click, which inserts the layer into the flow of a flex or grid
 * frame, except on a board with drawn layers. After a drag, the layer always has an absolute position.
 */
function drawLayer(canvas: Canvas, tool: Tool, target: CanvasTarget, start: Point, release: Pointer | null) {
  const { board, leaf } = target;
  const tree = boardTree(canvas, board);
  if (!tree) return;
  const container = containerFrameOf(tree, leaf);
  const parent = release && isLayoutFrame(container) ? tree : container;
  const element = findLayerElement(board, parent.id);
  if (!element) return;

  const onSurface = toScreenPoint(start, canvas.viewport.get());
  const surface = canvasBox();
  const from = pointInFrame(element, { x: surface.x + onSurface.x, y: surface.y + onSurface.y });
  const to = release ? pointInFrame(element, release.client) : from;
  const end = parent.children?.length ?? 0;
  const cells = !release && takesClickIntoFlow(parent, tree) ? flowCellsOf(canvas, board, parent) : [];
  const index = flowDropIndicator(cells, start, flowAxisOf(parent), end)?.index ?? end;
  createLayer(canvas, board, parent.id, index, tool, boxBetween(from, to), { x: to.x < from.x, y: to.y < from.y });
}
