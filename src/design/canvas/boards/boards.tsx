import type { DesignArtboard } from "@shared/design/types";
import { type CSSProperties, type RefObject, useLayoutEffect, useMemo, useRef } from "react";
import { boundsOfBoxes, endOf, overlapsOn } from "../../model/geometry";
import { toHexColor } from "../../model/hex-color";
import { currentPage } from "../../model/session";
import { useSessionValue } from "../../session-context";
import type { Canvas } from "../canvas-state";
import { boxStyle } from "../overlays/overlay-props";
import { wantsSnapshots } from "../snapshots/board-snapshots";
import { useBoardPictures } from "../snapshots/use-board-pictures";
import { Board } from "./board";
import { BoardLabel } from "./board-label";
import { useFilledBoards, useVisibleBoards } from "./use-visible-boards";

/** The time after the last pan or zoom at which the boards are rasterised again, so that text is sharp. */
const SETTLE_MS = 160;
/**
 * `PageGround` is rendered if less than this share of the boards shows live layers. Otherwise, each board keeps a
 * compositing layer of its own, so that an edit repaints only that board.
 */
const MAX_LIVE_SHARE = 0.25;

export function Boards({ canvas }: { canvas: Canvas }) {
  const boards = useVisibleBoards(canvas);
  const pictures = useBoardPictures(canvas, boards);
  const liveBoards = useMemo(() => boards.filter(({ id }) => !pictures[id]?.replacesLayers), [boards, pictures]);
  const isFilled = useFilledBoards(canvas, liveBoards);
  const background = useSessionValue((session) => currentPage(session)?.background);
  const boardLayer = useRef<HTMLDivElement>(null);
  const labelLayer = useRef<HTMLDivElement>(null);
  useViewportTransform(canvas, boardLayer, labelLayer);
  const boardPicture = (id: string) => {
    const picture = pictures[id];
    return picture?.replacesLayers || !isFilled(id) ? picture?.url : undefined;
  };
  return (
    <>
      <div ref={boardLayer} className="absolute top-0 left-0 origin-top-left cursor-default">
        {liveBoards.length < boards.length * MAX_LIVE_SHARE && <PageGround />}
        {boards.map((board) => (
          <Board
            key={board.id}
            canvas={canvas}
            board={board}
            isFilled={isFilled(board.id)}
            picture={boardPicture(board.id)}
          />
        ))}
      </div>
      <div ref={labelLayer} className="absolute top-0 left-0 will-change-transform" style={labelColorsOn(background)}>
        {boards.map((board) => (
          <BoardLabel key={board.id} board={board} room={distanceToBoardAbove(board, boards)} />
        ))}
      </div>
    </>
  );
}

/** Returns the distance to the nearest board above, for the board's label. */
function distanceToBoardAbove(board: DesignArtboard, boards: readonly DesignArtboard[]): number {
  const above = boards.filter((other) => other.y < board.y && overlapsOn(board, other, "x"));
  return board.y - Math.max(...above.map((other) => endOf(other, "y")));
}

/**
 * An empty box behind all boards of the page. Without it, Chromium creates a compositing layer for each board that is
 * surrounded by gaps, and every layer costs time in each step of a pan. With the box, the boards share one layer.
 */
function PageGround() {
  const boards = useSessionValue((session) => currentPage(session)?.artboards);
  const box = boundsOfBoxes(boards ?? []);
  return box && <div className="pointer-events-none" style={boxStyle(box)} />;
}

/**
 * Returns the colours of the labels. The skin's text colours suit only its own canvas colour, so labels on a page's own
 * colour are black or white.
 */
function labelColorsOn(background: string | undefined): CSSProperties | undefined {
  const hex = toHexColor(background);
  if (!hex) return undefined;
  const labelInk = (alpha: number) => `lch(from ${hex} calc((50 - l) * infinity) 0 0 / ${alpha})`;
  return {
    "--color-ink": labelInk(1),
    "--color-accent-text": labelInk(1),
    "--color-ink-secondary": labelInk(0.75),
  } as CSSProperties;
}

type LayerRef = RefObject<HTMLElement | null>;

/**
 * Moves the layers without rendering React components, so that elements can be measured at their new position right
 * after a viewport change.
 */
function useViewportTransform(canvas: Canvas, boardLayer: LayerRef, labelLayer: LayerRef): void {
  useLayoutEffect(() => {
    const { viewport } = canvas;
    if (!boardLayer.current || !labelLayer.current) return;
    const boards = createMovableLayer(boardLayer.current);
    const labels = createMovableLayer(labelLayer.current);
    let settleTimer: number | undefined;
    /** The zoom at which the boards were last rasterised. It stays the same while they move. */
    let rasterZoom: number | undefined;
    const applyTransforms = (way: "move" | "rest") => {
      const { x, y, zoom } = viewport.get();
      boards[way](`translate(${x}px, ${y}px) scale(${zoom})`);
      labels[way](`translate(${Math.round(x)}px, ${Math.round(y)}px)`);
    };
    const applyRestingTransforms = () => {
      rasterZoom = undefined;
      applyTransforms("rest");
    };
    applyRestingTransforms();
    const unsubscribe = viewport.subscribe(() => {
      applyTransforms("move");
      const { zoom } = viewport.get();
      rasterZoom ??= zoom;
      window.clearTimeout(settleTimer);
      // Pictures contain no text that must be sharpened, so do not rasterise all of them again during a pause in a pan.
      if (wantsSnapshots(canvas) && zoom === rasterZoom) return;
      settleTimer = window.setTimeout(applyRestingTransforms, SETTLE_MS);
    });
    return () => {
      unsubscribe();
      window.clearTimeout(settleTimer);
      applyRestingTransforms();
    };
  }, [canvas, boardLayer, labelLayer]);
}

/**
 * Makes an element fast to move. During the movement, a paused animation holds the transform: Chromium moves an
 * animated element directly, but computes all compositing layers of the window again for a new inline style.
 */
function createMovableLayer(element: HTMLElement) {
  const effect = new KeyframeEffect(element, null, { duration: 1, fill: "both" });
  const animation = new Animation(effect);
  return {
    move(transform: string) {
      effect.setKeyframes({ transform: [transform, transform] });
      if (animation.playState !== "paused") {
        animation.currentTime = 0;
        animation.pause();
      }
      element.style.willChange = "transform";
    },
    rest(transform: string) {
      animation.cancel();
      element.style.transform = transform;
      element.style.removeProperty("will-change");
    },
  };
}
