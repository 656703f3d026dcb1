import type { DesignArtboard } from "@shared/design/types";
import type { CSSProperties } from "react";
import { LayoutGridOverlay } from "./layout-grid-overlay";

interface ArtboardPictureProps {
  board: DesignArtboard;
  /** The URL of the picture; empty for a white board. */
  url: string;
}

/**
 * Do not add CSS containment or clipping: with hundreds of boards, either makes each frame of a pan several times
 * slower.
 */
const STYLE: CSSProperties = { position: "absolute", inset: 0, background: "#ffffff", cursor: "inherit" };
const IMAGE_STYLE: CSSProperties = { display: "block", width: "100%", height: "100%" };

/** A board that shows a picture instead of its layers. It fills its positioned parent. */
export function ArtboardPicture({ board, url }: ArtboardPictureProps) {
  return (
    <>
      <div data-design-artboard={board.id} data-mode={board.mode} style={STYLE}>
        {url && <img src={url} alt="" decoding="async" draggable={false} style={IMAGE_STYLE} />}
      </div>
      {board.layoutGrid && <LayoutGridOverlay board={board} />}
    </>
  );
}
