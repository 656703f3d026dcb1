import { BOARD_DEFAULTS } from "@shared/design/element-reset";
import type { DesignArtboard, DesignNode } from "@shared/design/types";
import { screenVariables } from "@shared/design/viewport-units";
import type { CSSProperties, ReactNode } from "react";
import { reactStyle } from "../../model/react-style";
import { CanvasNode } from "../layers/canvas-node";

interface ArtboardViewProps {
  board: DesignArtboard;
  tree: DesignNode | null | undefined;
  /** Whether the browser may skip the layout and painting of the layers. They can still be measured. */
  isSkipped?: boolean;
  /** Content that is shown if the tree is missing. */
  children?: ReactNode;
}

/** CSS containment keeps the board's layout, painting and fixed layers inside the board. */
const BOARD_STYLE: CSSProperties = {
  ...reactStyle(BOARD_DEFAULTS),
  position: "absolute",
  inset: 0,
  overflow: "clip",
  contain: "strict",
  cursor: "inherit",
  userSelect: "inherit",
};
const SKIPPED_STYLE: CSSProperties = { ...BOARD_STYLE, contentVisibility: "hidden" };

/** A board with its layers. It fills its positioned parent and needs `BoardStyles` in the page. */
export function ArtboardView({ board, tree, isSkipped, children }: ArtboardViewProps) {
  const style = { ...(isSkipped ? SKIPPED_STYLE : BOARD_STYLE), ...screenVariables(board) };
  return (
    <div data-design-artboard={board.id} data-mode={board.mode} style={style}>
      {tree ? <CanvasNode node={tree} isRoot /> : children}
    </div>
  );
}
