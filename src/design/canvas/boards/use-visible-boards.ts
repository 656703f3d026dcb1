import type { DesignArtboard } from "@shared/design/types";
import { useEffect, useRef, useState } from "react";
import { isShallowEqual } from "@/lib/records/structural-sharing";
import { boxesMeet, distanceToBox } from "../../model/geometry";
import { linkedLayers } from "../../model/prototype/links";
import { selectedBoardIds } from "../../model/selection";
import { boardTree, currentPage } from "../../model/session";
import { toPagePoint, toScreenBox } from "../../model/viewport";
import { visibleBoards } from "../../model/visible-boards";
import { useEditorState } from "../../session-context";
import type { Canvas } from "../canvas-state";
import { markLayoutChanged, useCanvasValue } from "../canvas-state";

const BOARDS_PER_FRAME = 2;

/**
 * Returns the boards in or near the view, and those whose layers must be measurable: the selected and hovered boards
 * and, in the prototype view, those with links.
 */
export function useVisibleBoards(canvas: Canvas): readonly DesignArtboard[] {
  const shown = useRef<readonly DesignArtboard[]>([]);
  return useCanvasValue(canvas, ({ editor, viewport, state }) => {
    const { selection, hover, linksShown } = editor.get();
    const forced = [...(selection ? selectedBoardIds(selection) : []), ...(hover ? [hover.board] : [])];
    const boards = currentPage(canvas)?.artboards ?? [];
    if (linksShown)
      forced.push(...boards.map(({ id }) => id).filter((id) => linkedLayers(boardTree(canvas, id)).length > 0));
    const next = visibleBoards(boards, viewport.get(), state.get().size, forced, shown.current);
    if (!isShallowEqual(next, shown.current)) shown.current = next;
    return shown.current;
  });
}

/** Returns whether a mounted board is outside the view. Painting it would only slow down each frame of a pan. */
export function useIsBoardSkipped(canvas: Canvas, board: DesignArtboard): boolean {
  return useCanvasValue(canvas, ({ editor, viewport, state }) => {
    const isOnScreen = boxesMeet(toScreenBox(board, viewport.get()), { x: 0, y: 0, ...state.get().size });
    return !isOnScreen && editor.get().selection?.board !== board.id;
  });
}

/**
 * Returns a function that tells whether a board may mount its layers. In each frame, this becomes true for a few more
 * boards, starting with those nearest to the centre. Zooming out over hundreds of boards therefore never blocks the
 * page.
 */
export function useFilledBoards(canvas: Canvas, boards: readonly DesignArtboard[]): (id: string) => boolean {
  const [filled, setFilled] = useState<ReadonlySet<string>>(new Set());
  const selected = useEditorState(({ selection }) => selection?.board);
  const hovered = useEditorState(({ hover }) => hover?.board);

  useEffect(() => {
    const waiting = boards.filter(({ id }) => !filled.has(id));
    if (waiting.length === 0 && filled.size === boards.length) return;
    const frame = requestAnimationFrame(() => {
      const { width, height } = canvas.state.get().size;
      const center = toPagePoint({ x: width / 2, y: height / 2 }, canvas.viewport.get());
      const fillOrder = (board: DesignArtboard) => (board.id === selected ? -1 : distanceToBox(center, board));
      const next = waiting.sort((a, b) => fillOrder(a) - fillOrder(b)).slice(0, BOARDS_PER_FRAME);
      setFilled(new Set([...boards.filter(({ id }) => filled.has(id)), ...next].map(({ id }) => id)));
    });
    return () => cancelAnimationFrame(frame);
  }, [canvas, boards, filled, selected]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: newly mounted layers can now be measured
  useEffect(() => markLayoutChanged(canvas), [canvas, filled]);

  return (id) => filled.has(id) || id === selected || id === hovered;
}
