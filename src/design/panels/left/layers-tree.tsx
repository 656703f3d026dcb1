import {
  type KeyboardEvent,
  type MouseEvent,
  type RefObject,
  useEffectEvent,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from "react";
import { openContextMenu } from "../../actions/editor";
import { selectAndReveal } from "../../actions/selection";
import { editInPlace } from "../../canvas/in-place-editing";
import { isFromMenuKey } from "../../canvas/input/clicks";
import {
  BOARD_ROW,
  buildLayerRows,
  type CollapsedSets,
  LAYER_ROW_HEIGHT,
  type LayerRows,
  type RowCache,
  type TreeRow,
} from "../../model/layer-rows";
import { pathToNode } from "../../model/layer-tree";
import { parentsOfSelection, selectedBoardIds } from "../../model/selection";
import { boardTree, currentPage, type DesignSession } from "../../model/session";
import { useDesignDocument, useDesignSession, useEditorState, useSessionValue } from "../../session-context";
import { LayerRow, type RowActions, rowElementId, selectionOfRow } from "./layer-row";

/** The distance in pixels beyond each edge of the visible area within which rows are rendered. */
const OVERSCAN_PX = 300;

/**
 * The boards and layers of the current page. The tree is a single tab stop, and the arrow keys change the selection.
 */
export function LayersTree({ query }: { readonly query: string }) {
  const session = useDesignSession();
  const boards = useSessionValue((current) => currentPage(current)?.artboards);
  const trees = useDesignDocument(({ snapshot }) => snapshot?.artboards);
  const selection = useEditorState((state) => state.selection);
  const [collapsed, setCollapsed] = useState<CollapsedSets>(new Map());
  const [renamingId, setRenamingId] = useState<string | null>(null);
  const [cache] = useState<RowCache>(new Map());
  const scroller = useRef<HTMLDivElement>(null);
  const visible = useVisibleArea(scroller);

  const rows = useMemo(
    () => buildLayerRows({ boards: boards ?? [], trees: trees ?? new Map(), collapsed, selection, query }, cache),
    [boards, trees, collapsed, selection, query, cache],
  );
  const active = selection ? rows.find(selection.board, selection.nodes[0]) : undefined;
  const scrollToActive = useEffectEvent(() => scroller.current && active && scrollToRow(scroller.current, active));
  // biome-ignore lint/correctness/useExhaustiveDependencies: only a new selection scrolls the tree
  useLayoutEffect(() => void scrollToActive(), [selection]);
  // Boards without a match stay listed, so among many of them the matches could be far from the visible rows.
  const scrollToMatch = useEffectEvent(() => void scroller.current?.scrollTo({ top: rows.firstMatch }));
  // biome-ignore lint/correctness/useExhaustiveDependencies: only a new search text scrolls the tree
  useLayoutEffect(() => scrollToMatch(), [query]);

  const actions = useMemo<RowActions>(
    () => ({
      toggle(row) {
        // A row whose branch contains the selection is always expanded. To collapse it, select the row itself first.
        if (row.open && holdsSelection(session, row)) selectAndReveal(session, selectionOfRow(row));
        setCollapsed((sets) => withRowToggled(sets, row));
      },
      startRename: (row) => setRenamingId(rowElementId(row)),
      endRename(isFocusFree) {
        setRenamingId(null);
        if (isFocusFree) scroller.current?.focus({ preventScroll: true });
      },
    }),
    [session],
  );

  function handleKeyDown(event: KeyboardEvent) {
    if (event.ctrlKey || event.metaKey || event.altKey || event.shiftKey) return;
    const act = keyAction(event.key, session, rows, active, actions);
    if (!act) return;
    event.preventDefault();
    act();
  }
  /** Opens the menu of the selected rows for the Menu key, whose event goes to the tree and not to a row. */
  function handleContextMenu(event: MouseEvent) {
    if (!isFromMenuKey(event) || event.target !== event.currentTarget || !selection) return;
    event.preventDefault();
    openContextMenu(session, { at: { x: event.clientX, y: event.clientY }, target: selection });
  }

  const shown = rows.between(visible.top - OVERSCAN_PX, visible.top + visible.height + OVERSCAN_PX);
  // Always render the active row, even outside the visible area, because assistive technology follows it.
  if (active && !shown.some(({ top }) => top === active.top)) shown.push(active);
  const isSelected = ({ board, node }: TreeRow) => {
    if (!selection) return false;
    if (node) return selection.board === board && selection.nodes.includes(node.id);
    return selection.nodes.length === 0 && selectedBoardIds(selection).includes(board);
  };
  const isEmpty = rows.height === 0;

  return (
    <>
      {isEmpty && (
        <p className="px-4 text-ink-secondary text-sm">No artboards on this page. Draw one with the Frame tool.</p>
      )}
      <div
        ref={scroller}
        role="tree"
        aria-label="Layers"
        aria-multiselectable
        aria-activedescendant={active && rowElementId(active)}
        tabIndex={0}
        hidden={isEmpty}
        className="group/tree min-h-0 flex-1 overflow-y-auto px-2 pb-2 -outline-offset-2 contain-strict aria-[activedescendant]:outline-none"
        onKeyDown={handleKeyDown}
        onContextMenu={handleContextMenu}
      >
        <div className="relative" style={{ height: rows.height }}>
          {shown.map((row) => {
            const id = rowElementId(row);
            return (
              <LayerRow
                key={id}
                {...row}
                isSelected={isSelected(row)}
                isRenaming={id === renamingId}
                actions={actions}
              />
            );
          })}
        </div>
      </div>
    </>
  );
}

function useVisibleArea(scroller: RefObject<HTMLElement | null>): { top: number; height: number } {
  const [top, setTop] = useState(0);
  const [height, setHeight] = useState(800);
  useLayoutEffect(() => {
    const element = scroller.current;
    if (!element) return;
    const onScroll = () => setTop(element.scrollTop);
    const observer = new ResizeObserver(() => setHeight(element.clientHeight));
    observer.observe(element);
    element.addEventListener("scroll", onScroll, { passive: true });
    return () => {
      observer.disconnect();
      element.removeEventListener("scroll", onScroll);
    };
  }, [scroller]);
  return { top, height };
}

/** Scrolls a row to the middle, unless it is completely visible. */
function scrollToRow(scroller: HTMLElement, { top }: TreeRow): void {
  const { scrollTop, clientHeight } = scroller;
  if (top >= scrollTop && top + LAYER_ROW_HEIGHT <= scrollTop + clientHeight) return;
  scroller.scrollTop = Math.max(0, Math.round(top - (clientHeight - LAYER_ROW_HEIGHT) / 2));
}

function holdsSelection(session: DesignSession, { board, node }: TreeRow): boolean {
  const { selection } = session.editor.get();
  const tree = boardTree(session, board);
  if (!tree || selection?.board !== board) return false;
  return selection.nodes.some((id) =>
    pathToNode(tree, id)
      .slice(0, -1)
      .includes((node ?? tree).id),
  );
}

function withRowToggled(sets: CollapsedSets, { board, node, open }: TreeRow): CollapsedSets {
  const ids = new Set(sets.get(board));
  if (open) ids.add(node?.id ?? BOARD_ROW);
  else ids.delete(node?.id ?? BOARD_ROW);
  return new Map(sets).set(board, ids);
}

/** Returns the action for a key; undefined if the tree leaves the key to the editor's shortcuts. */
function keyAction(
  key: string,
  session: DesignSession,
  rows: LayerRows,
  active: TreeRow | undefined,
  actions: RowActions,
): (() => void) | undefined {
  const goTo = (row: TreeRow | undefined) => () => row && selectAndReveal(session, selectionOfRow(row));
  const rowAfter = (offset: number) => rows.between(offset, offset + LAYER_ROW_HEIGHT)[0];
  const rowBefore = (offset: number) => rows.between(offset - LAYER_ROW_HEIGHT, offset).at(-1);
  if (key === "Home" || (!active && key.startsWith("Arrow"))) return goTo(rowAfter(0));
  if (key === "End") return goTo(rowBefore(rows.height));
  if (!active) return undefined;
  const next = rowAfter(active.top + LAYER_ROW_HEIGHT);
  switch (key) {
    case "ArrowDown":
      return goTo(next);
    case "ArrowUp":
      return goTo(rowBefore(active.top));
    case "ArrowRight":
      return active.open ? goTo(next) : () => actions.toggle(active);
    case "ArrowLeft": {
      const tree = boardTree(session, active.board);
      const [parentId] = tree && active.node ? parentsOfSelection(tree, [active.node.id]) : [];
      return active.open ? () => actions.toggle(active) : goTo(rows.find(active.board, parentId));
    }
    case "Enter": {
      // The canvas is not a tab stop. Without this, a text could not be edited by keyboard alone.
      const { board, node } = active;
      return () => {
        const isEditing = node?.type === "text" && editInPlace(session, board, node);
        if (!isEditing) actions.startRename(active);
      };
    }
    case "F2":
      return () => actions.startRename(active);
    default:
      return undefined;
  }
}
