import { type RefObject, useEffect } from "react";

/** The `data-row` of a table's header, which is always mounted. */
export const HEADER_ROW = -1;

/** An end of the selection in a virtualised list: a row, and the number of the row's characters before that end. */
interface SelectionEnd {
  readonly row: number;
  readonly offset: number;
}

/** The first and the last end of what to copy; undefined for the whole list. */
type SelectionEnds = readonly [SelectionEnd, SelectionEnd] | undefined;

/**
 * Keeps a selection that begins in a virtualised list within its visible rows. Dragging over the edge, which scrolls
 * the list, would otherwise select what lies beside it.
 */
export function useSelectionWithin(list: RefObject<HTMLElement | null>): void {
  useEffect(() => {
    const listening = new AbortController();
    document.addEventListener("selectionchange", () => list.current && limitSelection(list.current), {
      signal: listening.signal,
    });
    return () => listening.abort();
  }, [list]);
}

/**
 * The rows in which the selection begins and ends. They must stay mounted, or the browser would shrink the selection to
 * the rendered rows. Each row's element has its index in `data-row`.
 */
export function selectionEndRows(list: Element | null): readonly number[] {
  return [...new Set(knownEnds(list).flatMap((end) => end?.row ?? []))];
}

/** Handles a copy event of a virtualised list. The browser would leave out the selected rows that are not rendered. */
export function copySelectedRows(
  event: Pick<ClipboardEvent, "clipboardData" | "preventDefault">,
  list: Element | null,
  textBetween: (ends: SelectionEnds) => string,
): void {
  const ends = selectionEnds(list);
  // The browser copies a table well, because it keeps the cells, but a text would be pasted as a single line.
  const copiesWell = (whole: NonNullable<SelectionEnds>) => list?.matches("table") && !lacksRows(list, whole);
  if (!list || (ends ? copiesWell(ends) : !isSelectedWhole(list))) return;
  event.preventDefault();
  event.clipboardData?.setData("text/plain", textBetween(ends));
}

function limitSelection(list: HTMLElement): void {
  const selection = document.getSelection();
  const { anchorNode = null, focusNode = null } = selection ?? {};
  if (!focusNode || !list.contains(anchorNode) || list.contains(focusNode)) return;
  const view = list.closest("section")?.getBoundingClientRect();
  const visible = rowsOf(list).filter((row) => {
    const { top, bottom } = row.getBoundingClientRect();
    return Number(row.dataset.row) !== HEADER_ROW && view && bottom > view.top && top < view.bottom;
  });
  const isAbove = (list.compareDocumentPosition(focusNode) & Node.DOCUMENT_POSITION_PRECEDING) !== 0;
  const edge = visible.at(isAbove ? 0 : -1);
  if (edge) selection?.extend(edge, isAbove ? 0 : edge.childNodes.length);
}

function selectionEnds(list: Element | null): SelectionEnds {
  const [anchor, focus] = knownEnds(list);
  if (!anchor || !focus) return undefined;
  const isForward = anchor.row < focus.row || (anchor.row === focus.row && anchor.offset < focus.offset);
  return isForward ? [anchor, focus] : [focus, anchor];
}

/** The anchor and the focus of the selection, as far as they are in the list. */
function knownEnds(list: Element | null): readonly (SelectionEnd | undefined)[] {
  const { anchorNode = null, anchorOffset = 0, focusNode = null, focusOffset = 0 } = document.getSelection() ?? {};
  return [selectionEnd(list, anchorNode, anchorOffset), selectionEnd(list, focusNode, focusOffset)];
}

function selectionEnd(list: Element | null, node: Node | null, offset: number): SelectionEnd | undefined {
  const row = (node instanceof Element ? node : node?.parentElement)?.closest<HTMLElement>("[data-row]");
  if (!node || !row || !list?.contains(row)) return undefined;
  const before = document.createRange();
  before.setStart(row, 0);
  before.setEnd(node, offset);
  return { row: Number(row.dataset.row), offset: before.toString().length };
}

function lacksRows(list: Element, [start, end]: NonNullable<SelectionEnds>): boolean {
  const rendered = rowsOf(list).map(({ dataset }) => Number(dataset.row));
  return rendered.filter((row) => row >= start.row && row <= end.row).length <= end.row - start.row;
}

function isSelectedWhole(list: Element): boolean {
  const selection = document.getSelection();
  if (!selection?.rangeCount) return false;
  const range = selection.getRangeAt(0);
  return range.comparePoint(list, 0) === 0 && range.comparePoint(list, list.childNodes.length) === 0;
}

function rowsOf(list: Element): HTMLElement[] {
  return [...list.querySelectorAll<HTMLElement>("[data-row]")];
}
