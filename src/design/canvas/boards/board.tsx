import type { DesignArtboard, DesignNode } from "@shared/design/types";
import { memo, type ReactNode } from "react";
import { useDesignDocument, useDesignSession, useEditorState } from "../../session-context";
import type { Canvas } from "../canvas-state";
import { useViewportZoom } from "../use-viewport";
import { ArtboardPicture } from "./artboard-picture";
import { ArtboardView } from "./artboard-view";
import { BrokenBoardNote } from "./broken-board-note";
import { CanvasBoardContext } from "./canvas-board-context";
import { LayoutGridOverlay } from "./layout-grid-overlay";
import { useIsBoardSkipped } from "./use-visible-boards";

interface BoardProps {
  canvas: Canvas;
  board: DesignArtboard;
  /** Whether the board may render its layers. Boards are filled one after another. */
  isFilled: boolean;
  /** The URL of a picture that replaces the layers; empty for a white board. */
  picture?: string;
}

/** A board at its position on the page. */
export const Board = memo(function Board({ canvas, board, isFilled, picture }: BoardProps) {
  const tree = useDesignDocument(({ snapshot }) => snapshot?.artboards.get(board.id));
  const isMarked = useEditorState(({ marked }) => marked.has(board.id));
  const progress = useEditorState((state) => state.progress.get(board.id));
  return (
    <div
      className="absolute"
      style={{
        left: board.x,
        top: board.y,
        width: board.width,
        height: board.height,
        boxShadow: isMarked ? undefined : "0 1px 3px rgba(0,0,0,0.35)",
      }}
    >
      {tree && picture !== undefined ? (
        <ArtboardPicture board={board} url={picture} />
      ) : (
        <LiveArtboard canvas={canvas} board={board} tree={isFilled ? tree : null}>
          {!tree && <ZoomedBrokenBoardNote boardId={board.id} />}
        </LiveArtboard>
      )}
      {isMarked && <NewBoardRing />}
      {progress === "building" && <BuildingGlow />}
      {progress === "next" && <UpNextVeil />}
    </div>
  );
});

interface LiveArtboardProps {
  canvas: Canvas;
  board: DesignArtboard;
  tree: DesignNode | null | undefined;
  children: ReactNode;
}

function LiveArtboard({ canvas, board, tree, children }: LiveArtboardProps) {
  const isSkipped = useIsBoardSkipped(canvas, board);
  return (
    <>
      <CanvasBoardContext value={board.id}>
        <ArtboardView board={board} tree={tree} isSkipped={isSkipped}>
          {children}
        </ArtboardView>
      </CanvasBoardContext>
      {board.layoutGrid && !isSkipped && <LayoutGridOverlay board={board} />}
    </>
  );
}

/** Returns the length of one screen pixel in page pixels, for marks that have the same size at every zoom. */
function useScreenPixel(): number {
  return 1 / useViewportZoom(useDesignSession().viewport);
}

function ZoomedBrokenBoardNote({ boardId }: { boardId: string }) {
  return <BrokenBoardNote boardId={boardId} zoom={1 / useScreenPixel()} />;
}

function NewBoardRing() {
  const pixel = useScreenPixel();
  return (
    <div
      className="pointer-events-none absolute inset-0 text-accent/60"
      style={{ boxShadow: `0 0 0 ${2 * pixel}px currentColor` }}
    />
  );
}

function BuildingGlow() {
  const pixel = useScreenPixel();
  return (
    <div
      className="pointer-events-none absolute animate-breathe text-accent/55"
      style={{
        inset: -3 * pixel,
        borderRadius: 4 * pixel,
        boxShadow: `0 0 0 ${2 * pixel}px var(--color-accent), 0 0 ${28 * pixel}px currentColor`,
      }}
    />
  );
}

function UpNextVeil() {
  const pixel = useScreenPixel();
  return (
    <div className="pointer-events-none absolute inset-0 grid place-content-center overflow-clip bg-black/25">
      <span
        className="whitespace-nowrap rounded-full bg-card font-medium text-ink"
        style={{ fontSize: 14 * pixel, lineHeight: 1.4, padding: `${5 * pixel}px ${14 * pixel}px` }}
      >
        Up next
      </span>
    </div>
  );
}
