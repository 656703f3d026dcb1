import { type RefObject, useEffect, useEffectEvent, useLayoutEffect, useRef } from "react";
import { useIsPhoneLayout } from "@/lib/layout/layout-class";
import type { Observable } from "@/lib/observable/observable";
import { wheelUnitPx } from "@/lib/pointer/wheel-unit";
import type { Point } from "../model/arrangement";
import { type CanvasView, fitViewToTiles, viewOfFirstTile, zoomViewAt } from "../model/canvas-view";
import type { Size, TeamTile } from "../model/tiles";

export const ZOOM_STEP = 1.2;
const WHEEL_ZOOM = 0.006;

/** The minimum distances of a focused element from the canvas's edges. The controls cover the bottom one. */
const REVEAL_MARGINS = { side: 16, bottom: 70 };

/** An observable instead of React state, so that panning re-renders no tiles. */
export type ObservableView = Observable<CanvasView>;

export interface ViewControls {
  /** Moves the view by this distance, in pixels of the canvas. */
  pan(by: Point): void;
  /** Zooms around the middle of the canvas. */
  zoom(factor: number): void;
  fit(): void;
  /** Pans if the element is near an edge or outside the canvas. */
  reveal(element: Element): void;
}

interface ViewOptions {
  readonly tiles: readonly TeamTile[];
  /** Whether the stored positions of the tiles are known. */
  readonly isReady: boolean;
  /** While something is dragged, the view neither follows the wheel nor fits itself. */
  readonly isDragging: boolean;
  /** The bot that stays in the middle when the canvas is resized. */
  readonly centredBotId: string | undefined;
}

export function useCanvasView(
  region: RefObject<HTMLElement | null>,
  view: ObservableView,
  { tiles, isReady, isDragging, centredBotId }: ViewOptions,
): ViewControls {
  const isPhone = useIsPhoneLayout();
  const lastSize = useRef<Size>({ width: 0, height: 0 });
  const shownLayout = useRef<string>(undefined);

  const regionBox = () => region.current?.getBoundingClientRect() ?? new DOMRect();
  const pan = ({ x, y }: Point) => view.change({ x: view.get().x + x, y: view.get().y + y });
  const zoomAt = (factor: number, point: Point) =>
    view.change(zoomViewAt(view.get(), view.get().scale * factor, point));
  const fitTiles = () => view.change(fitViewToTiles(tiles, regionBox()));
  // Fitted into the width of a phone, the tiles would be too small to read and to press.
  const showTiles = () => (isPhone ? view.change(viewOfFirstTile(tiles)) : fitTiles());

  const layout = isPhone ? [tiles[0]?.key] : tiles.map(({ key, width, height }) => [key, width, height]);
  const layoutKey = JSON.stringify([isPhone, isReady, layout]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a moved tile must not change the view
  useLayoutEffect(() => {
    if (isDragging || shownLayout.current === layoutKey) return;
    shownLayout.current = layoutKey;
    showTiles();
  }, [layoutKey, isDragging]);

  const keepViewCentred = useEffectEvent(() => {
    const { left, top, width, height } = regionBox();
    const last = lastSize.current;
    lastSize.current = { width, height };
    if (last.width === 0) return showTiles();
    if (isPhone) return; // on a phone, the first team stays at the top left
    const bot = centredBotId && region.current?.querySelector(`[data-bot-id="${CSS.escape(centredBotId)}"]`);
    if (!bot) return pan({ x: (width - last.width) / 2, y: (height - last.height) / 2 });
    const tile = bot.getBoundingClientRect();
    pan({ x: left + width / 2 - (tile.x + tile.width / 2), y: top + height / 2 - (tile.y + tile.height / 2) });
  });

  const applyWheel = useEffectEvent((event: WheelEvent) => {
    event.preventDefault();
    if (isDragging) return;
    const { left, top, height } = regionBox();
    const unit = wheelUnitPx(event, height);
    if (event.ctrlKey || event.metaKey) {
      zoomAt(Math.exp(-WHEEL_ZOOM * event.deltaY * unit), { x: event.clientX - left, y: event.clientY - top });
    } else pan({ x: -event.deltaX * unit, y: -event.deltaY * unit });
  });

  useEffect(() => {
    const element = region.current;
    if (!element) return undefined;
    const resizeObserver = new ResizeObserver(() => keepViewCentred());
    resizeObserver.observe(element);
    // React's wheel listeners are passive, so they cannot keep the page from scrolling.
    const handleWheel = (event: WheelEvent) => applyWheel(event);
    element.addEventListener("wheel", handleWheel, { passive: false });
    return () => {
      resizeObserver.disconnect();
      element.removeEventListener("wheel", handleWheel);
    };
  }, [region]);

  return {
    pan,
    fit: fitTiles,
    zoom(factor) {
      const { width, height } = regionBox();
      zoomAt(factor, { x: width / 2, y: height / 2 });
    },
    reveal(element) {
      const { side, bottom } = REVEAL_MARGINS;
      const [inner, outer] = [element.getBoundingClientRect(), regionBox()];
      pan({
        x: shiftInto([inner.left, inner.right], [outer.left + side, outer.right - side]),
        y: shiftInto([inner.top, inner.bottom], [outer.top + side, outer.bottom - bottom]),
      });
    },
  };
}

/** How far a range must move to lie within another one. If it does not fit, its start takes precedence. */
function shiftInto([start, end]: readonly [number, number], [from, to]: readonly [number, number]): number {
  if (start < from) return from - start;
  return end > to ? to - end : 0;
}
