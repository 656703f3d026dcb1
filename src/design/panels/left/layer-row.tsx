import type { DesignNode } from "@shared/design/types";
import {
  ChevronDown,
  ChevronRight,
  Columns3,
  Eye,
  EyeOff,
  Frame,
  Image,
  LayoutGrid,
  Lock,
  LockOpen,
  type LucideIcon,
  Rows3,
  Spline,
  Square,
  Type,
} from "lucide-react";
import { type MouseEvent, memo } from "react";
import { classNames } from "@/ui/class-names";
import { renameBoard } from "../../actions/boards";
import { renameLayer, toggleLayerFlag } from "../../actions/edit-layers";
import { openContextMenu } from "../../actions/editor";
import { selectAndReveal } from "../../actions/selection";
import { findCanvasElement } from "../../canvas/measure";
import { LAYER_ROW_HEIGHT, type TreeRow } from "../../model/layer-rows";
import { isFlexFrame, isGridFrame, isRowFlex } from "../../model/layout/frame-kinds";
import type { DesignSelection } from "../../model/selection";
import { useDesignSession } from "../../session-context";
import { RenameInput, RowButton } from "./row-controls";

/**
 * The callbacks of the layer tree for its rows. The object stays the same, so that a row renders only when its own data
 * changes.
 */
export interface RowActions {
  toggle(row: TreeRow): void;
  startRename(row: TreeRow): void;
  endRename(isFocusFree: boolean): void;
}

interface LayerRowProps extends TreeRow {
  readonly isSelected: boolean;
  readonly isRenaming: boolean;
  readonly actions: RowActions;
}

export function rowElementId({ board, node }: TreeRow): string {
  return `layer-row:${board}/${node?.id ?? ""}`;
}

export function selectionOfRow({ board, node }: TreeRow): DesignSelection {
  return { board, nodes: node ? [node.id] : [] };
}

/** The row of a layer or board in the layer tree. */
export const LayerRow = memo(function LayerRow({ isSelected, isRenaming, actions, ...row }: LayerRowProps) {
  const session = useDesignSession();
  const { board, node, name, depth, hasChildren, open } = row;
  const Icon = node ? kindIcon(node) : Frame;

  function handleClick({ shiftKey, detail: clickCount }: MouseEvent) {
    // After a click, move the focus to the canvas, so that arrow keys and Enter apply to the layer. Clicks by assistive
    // technology have a count of 0; the focus then stays in the tree.
    if (clickCount > 0) findCanvasElement()?.focus({ preventScroll: true });
    const { selection } = session.editor.get();
    if (!shiftKey || !node || selection?.board !== board) return selectAndReveal(session, selectionOfRow(row));
    const others = selection.nodes.filter((id) => id !== node.id);
    selectAndReveal(session, { board, nodes: isSelected ? others : [...others, node.id] });
  }

  function handleContextMenu(event: MouseEvent) {
    if (isRenaming) return;
    event.preventDefault();
    if (!isSelected || session.editor.get().selection?.isVacated) selectAndReveal(session, selectionOfRow(row));
    openContextMenu(session, { at: { x: event.clientX, y: event.clientY }, target: session.editor.get().selection });
  }

  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents lint/a11y/useFocusableInteractive: the tree has the focus and the keys
    <div
      id={rowElementId(row)}
      role="treeitem"
      aria-label={name}
      aria-description={[node?.hidden && "Hidden", node?.locked && "Locked"].filter(Boolean).join(", ") || undefined}
      aria-level={depth + 1}
      aria-posinset={row.position}
      aria-setsize={row.siblingCount}
      aria-expanded={hasChildren ? open : undefined}
      aria-selected={isSelected}
      className={classNames(
        "group absolute inset-x-0 flex select-none items-center overflow-clip rounded-sm text-sm",
        isSelected
          ? "bg-accent-tint outline-focus -outline-offset-2 group-focus-visible/tree:outline-2"
          : "hover:bg-raised",
        !node && "font-medium",
      )}
      style={{ top: row.top, height: LAYER_ROW_HEIGHT, paddingInlineStart: `min(${4 + 14 * depth}px, 50%)` }}
      onPointerEnter={() => session.editor.set({ hover: node && { board, node: node.id } })}
      onClick={handleClick}
      onDoubleClick={({ shiftKey }) => shiftKey || actions.startRename(row)}
      onContextMenu={handleContextMenu}
    >
      <RowButton
        label={open ? "Collapse" : "Expand"}
        icon={open ? ChevronDown : ChevronRight}
        className={classNames("w-4 *:size-3", !hasChildren && "invisible")}
        {...POINTER_ONLY}
        onClick={() => actions.toggle(row)}
      />
      <span className={classNames("flex min-w-0 flex-1 items-center gap-2 ps-0.5", node?.hidden && "opacity-65")}>
        <Icon className={classNames("size-3.5 flex-none", isSelected ? "text-accent-text" : "text-ink-secondary")} />
        {isRenaming ? (
          <RenameInput
            label={node ? "Layer name" : "Artboard name"}
            value={name}
            onCommit={(text) => (node ? renameLayer(session, board, node.id, text) : renameBoard(session, board, text))}
            onClose={actions.endRename}
          />
        ) : (
          <span className="truncate">{name}</span>
        )}
      </span>
      {node && !isRenaming && <FlagButtons board={board} node={node} isSelected={isSelected} />}
    </div>
  );
});

/**
 * The props of buttons that cannot get the focus. The tree's keys and the editor's shortcuts have the same functions.
 */
const POINTER_ONLY = { tabIndex: -1, onMouseDown: (event: MouseEvent) => event.preventDefault() };

function FlagButtons({ board, node, isSelected }: { board: string; node: DesignNode; isSelected: boolean }) {
  const session = useDesignSession();
  const visibilityClass = (isOn = false) => (isOn || isSelected ? "w-6" : "invisible w-6 group-hover:visible");
  return (
    <span className={classNames("flex", !node.locked && !node.hidden && !isSelected && "not-group-hover:hidden")}>
      <RowButton
        label={node.locked ? "Unlock" : "Lock"}
        icon={node.locked ? Lock : LockOpen}
        className={visibilityClass(node.locked)}
        {...POINTER_ONLY}
        onClick={() => toggleLayerFlag(session, board, node.id, "locked")}
      />
      <RowButton
        label={node.hidden ? "Show" : "Hide"}
        icon={node.hidden ? EyeOff : Eye}
        className={visibilityClass(node.hidden)}
        {...POINTER_ONLY}
        onClick={() => toggleLayerFlag(session, board, node.id, "hidden")}
      />
    </span>
  );
}

function kindIcon(node: DesignNode): LucideIcon {
  if (node.type !== "frame") return { text: Type, image: Image, vector: Spline }[node.type];
  if (isGridFrame(node)) return LayoutGrid;
  if (isFlexFrame(node)) return isRowFlex(node) ? Columns3 : Rows3;
  return node.children?.length ? Frame : Square;
}
