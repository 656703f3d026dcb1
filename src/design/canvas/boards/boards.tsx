import { type RefObject, useLayoutEffect, useRef } from "react";
import type { ViewportStore } from "../../model/viewport";
import type { Canvas } from "../canvas-state";
import { Board } from "./board";
import { BoardLabel } from "./board-label";
import { useFilledBoards, useVisibleBoards } from "./use-visible-boards";

/** How long after the last pan or zoom the boards are rasterised again, so that text is sharp at rest. */
const SETTLE_MS = 160;

export function Boards({ canvas }: { canvas: Canvas }) {
  const boards = useVisibleBoards(canvas);
  const isFilled = useFilledBoards(canvas, boards);
  const boardLayer = useRef<HTMLDivElement>(null);
  const labelLayer = useRef<HTMLDivElement>(null);
  useViewportTransform(canvas.viewport, boardLayer, labelLayer);
  return (
    <>
      <div ref={boardLayer} className="absolute top-0 left-0 origin-top-left cursor-default">
        {boards.map((board) => (
          <Board key={board.id} board={board} isFilled={isFilled(board.id)} />
        ))}
      </div>
      <div ref={labelLayer} className="absolute top-0 left-0 will-change-transform">
        {boards.map((board) => (
          <BoardLabel key={board.id} board={board} />
        ))}
      </div>
    </>
  );
}

type LayerRef = RefObject<HTMLElement | null>;

/** Writes the transforms without a render, so that whatever is measured right after a viewport change is current. */
function useViewportTransform(viewport: ViewportStore, boardLayer: LayerRef, labelLayer: LayerRef): void {
  useLayoutEffect(() => {
    const [boards, labels] = [boardLayer.current?.style, labelLayer.current?.style];
    if (!boards || !labels) return;
    let settleTimer: number | undefined;
    const applyTransform = () => {
      const { x, y, zoom } = viewport.get();
      boards.transform = `translate(${x}px, ${y}px) scale(${zoom})`;
      labels.transform = `translate(${Math.round(x)}px, ${Math.round(y)}px)`;
    };
    applyTransform();
    const unsubscribe = viewport.subscribe(() => {
      applyTransform();
      boards.willChange = "transform";
      window.clearTimeout(settleTimer);
      settleTimer = window.setTimeout(() => boards.removeProperty("will-change"), SETTLE_MS);
    });
    return () => {
      unsubscribe();
      window.clearTimeout(settleTimer);
    };
  }, [viewport, boardLayer, labelLayer]);
}
