import type { DesignArtboard } from "@shared/design/types";
import { useStoredSwitch } from "@/lib/storage/stored-switch";
import { layoutGridsShown } from "../../model/canvas-aids";
import { gridBands } from "../../model/layout/layout-grid";
import { useDesignSession } from "../../session-context";
import { useViewportZoom } from "../use-viewport";

const GRID_BAND_COLOR = "rgba(255, 64, 64, 0.1)";
const GRID_LINE_COLOR = "rgba(255, 64, 64, 0.28)";
/** The minimum distance of grid lines on the screen, in pixels. Closer lines would merge into a solid colour. */
const MIN_SQUARE_PX = 4;

export function LayoutGridOverlay({ board: { layoutGrid, width, height } }: { board: DesignArtboard }) {
  if (!useStoredSwitch(layoutGridsShown) || !layoutGrid) return null;
  const band = { position: "absolute", inset: 0, background: GRID_BAND_COLOR } as const;
  return (
    <div data-overlay="layout-grid" className="pointer-events-none absolute inset-0 overflow-clip">
      {layoutGrid.square && <SquareGrid size={layoutGrid.square} />}
      {gridBands(layoutGrid.columns, width).map(({ start, size }) => (
        <div key={start} style={{ ...band, left: start, width: size }} />
      ))}
      {gridBands(layoutGrid.rows, height).map(({ start, size }) => (
        <div key={start} style={{ ...band, top: start, height: size }} />
      ))}
    </div>
  );
}

function SquareGrid({ size }: { size: number }) {
  const zoom = useViewportZoom(useDesignSession().viewport);
  if (size * zoom < MIN_SQUARE_PX) return null;
  const gridLines = (direction: string) =>
    `linear-gradient(${direction}, ${GRID_LINE_COLOR} ${1 / zoom}px, transparent 0)`;
  return (
    <div
      className="absolute inset-0"
      style={{
        backgroundImage: `${gridLines("to right")}, ${gridLines("to bottom")}`,
        backgroundSize: `${size}px ${size}px`,
      }}
    />
  );
}
