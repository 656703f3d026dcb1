/* Frames that look like devices. They depict hardware, so their colours are the same in every skin. */
import { presentDevice, presentViewport } from "@shared/design/device-screen";
import type { DesignArtboard, DesignNode } from "@shared/design/types";
import { ArtboardView } from "../canvas/boards/artboard-view";
import { BrokenBoardNote } from "../canvas/boards/broken-board-note";
import type { Size } from "../model/geometry";
import { deviceInsets, fitScale } from "../model/prototype/devices";

const STAGE_MARGIN_PX = 28;
const BROWSER_LOOK = {
  background: "#2a2a2c",
  boxShadow: "0 24px 80px rgba(0,0,0,0.55), 0 0 0 1px rgba(255,255,255,0.08)",
};
const HANDHELD_LOOK = {
  background: "#0a0a0b",
  boxShadow: "0 30px 90px rgba(0,0,0,0.6), 0 0 0 2px #2c2c2e, inset 0 0 0 1px rgba(255,255,255,0.06)",
};
const WINDOW_BUTTON_COLORS = ["#ff5f57", "#febc2e", "#28c840"];
const CENTERED_PILL = "pointer-events-none absolute left-1/2 -translate-x-1/2 rounded-full";

interface DeviceFrameProps {
  readonly board: DesignArtboard;
  readonly tree: DesignNode | null | undefined;
  readonly stage: Size;
}

/** Shows the board in a phone, a tablet or a browser window, centred on the stage and scaled down to fit. */
export function DeviceFrame({ board, tree, stage }: DeviceFrameProps) {
  const { width } = board;
  const device = presentDevice(width);
  const { scrolls, ...screen } = presentViewport(board);
  const { top, side, radius } = deviceInsets(device, width);
  const outer = { width: screen.width + 2 * side, height: screen.height + top + side };
  const scale = fitScale(outer, stage, STAGE_MARGIN_PX);
  const corner = `${Math.max(0, radius - side)}px`;
  return (
    <div
      data-device={device}
      className="absolute top-1/2 left-1/2 -translate-1/2"
      style={{ ...outer, scale, borderRadius: radius, ...(device === "browser" ? BROWSER_LOOK : HANDHELD_LOOK) }}
    >
      {device === "browser" && <BrowserChrome name={board.name} height={top} />}
      <div
        tabIndex={scrolls ? 0 : undefined}
        className="absolute isolate overflow-hidden overscroll-contain"
        style={{
          ...screen,
          top,
          left: side,
          borderRadius: device === "browser" ? `0 0 ${corner} ${corner}` : corner,
          overflowY: scrolls ? "auto" : undefined,
          scrollbarWidth: "none",
        }}
      >
        <div className="relative" style={{ height: board.height }}>
          <ArtboardView board={board} tree={tree}>
            <BrokenBoardNote boardId={board.id} zoom={scale} />
          </ArtboardView>
        </div>
      </div>
      {device === "phone" && (
        <div
          className={`${CENTERED_PILL} h-1.25 bg-white mix-blend-difference`}
          style={{ bottom: side + 8, width: Math.round(width * 0.34) }}
        />
      )}
      {/* The camera is in the frame, where it covers nothing of the board. */}
      {device !== "browser" && (
        <div className={`${CENTERED_PILL} size-1.5`} style={{ top: top / 2 - 3, background: "#1c1c1e" }} />
      )}
    </div>
  );
}

function BrowserChrome({ name, height }: { readonly name: string; readonly height: number }) {
  return (
    <div className="flex items-center justify-between px-3.5" style={{ height }}>
      <span className="flex w-13 gap-2">
        {WINDOW_BUTTON_COLORS.map((background) => (
          <span key={background} className="size-3 rounded-full" style={{ background }} />
        ))}
      </span>
      <span className="w-1/3 min-w-40 truncate rounded-sm bg-white/8 px-3 text-center text-sm text-white/75 leading-6">
        {name}
      </span>
      <span className="w-13" />
    </div>
  );
}
