import type { DesignArtboard } from "@shared/design/types";
import { memo } from "react";
import { classNames } from "@/ui/class-names";
import { useDesignSession, useEditorState } from "../../session-context";
import { useViewportZoom } from "../use-viewport";

/** The minimum width of a board on the screen, in pixels, at which its label also shows the board's size. */
const MIN_WIDTH_FOR_SIZE = 150;
const HEIGHT_PX = 24;
const TIGHT_HEIGHT_PX = 14;
const PILL = "flex-none rounded-full bg-accent px-1.5 font-medium text-2xs text-accent-ink";

interface BoardLabelProps {
  board: DesignArtboard;
  /** The free space above the board, in page pixels. */
  room: number;
}

/**
 * A board's name above its top-left corner. Labels move with the boards but are not scaled. At a low zoom, only the
 * label of a board in use may therefore cover another board.
 */
export const BoardLabel = memo(function BoardLabel({ board, room }: BoardLabelProps) {
  const zoom = useViewportZoom(useDesignSession().viewport);
  const isSelected = useEditorState(
    ({ selection }) => selection?.board === board.id && selection.nodes.length === 0 && !selection.boards,
  );
  const isMarked = useEditorState(({ marked }) => marked.has(board.id));
  const progress = useEditorState((state) => state.progress.get(board.id));
  const width = board.width * zoom;
  const hasPill = isMarked || progress !== undefined;
  if (room * zoom < TIGHT_HEIGHT_PX && !isSelected && !hasPill) return null;
  return (
    <div
      data-board-label={board.id}
      className={classNames(
        "absolute flex w-max -translate-y-full items-center gap-2 whitespace-nowrap text-sm",
        room * zoom < HEIGHT_PX ? "pb-0.5 leading-none" : "pb-1.5",
        // Clip only where necessary: each clipping element slows down every frame of a pan, and a name alone does not
        // need it.
        hasPill && "overflow-clip",
        isSelected ? "text-accent-text" : "text-ink-secondary hover:text-ink",
      )}
      style={{ left: board.x * zoom, top: board.y * zoom, maxWidth: width }}
    >
      <span className="min-w-0 overflow-x-clip text-ellipsis font-medium">{board.name}</span>
      {width >= MIN_WIDTH_FOR_SIZE && (
        <span className="flex-none text-ink-secondary text-xs tabular-nums">
          {Math.round(board.width)} × {Math.round(board.height)}
        </span>
      )}
      {isMarked && <span className={PILL}>New</span>}
      {progress === "building" && (
        <span className={PILL}>
          <span className="animate-breathe">●</span> Building…
        </span>
      )}
      {progress === "done" && (
        <span className="text-success" title="Built in this chat">
          ✓
        </span>
      )}
    </div>
  );
});
