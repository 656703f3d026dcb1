import {
  type KeyboardEvent,
  type MouseEvent,
  memo,
  type PointerEvent,
  useEffect,
  useId,
  useRef,
  useState,
} from "react";
import { shortcutLetter } from "@/lib/keyboard/shortcut-letter";
import { useCopy } from "@/ui";
import { classNames } from "@/ui/class-names";
import type { SheetRows } from "./read-sheets";
import {
  type Cell,
  columnLetters,
  HEADER,
  moveSelection,
  rangeAsTsv,
  rangeName,
  rangeOf,
  type Selection,
  selectTarget,
} from "./sheet-selection";
import { useSheetZoom } from "./use-sheet-zoom";

const COPIED_SHOWN_MS = 1200;
/** More characters than a cell can show. Without a limit, a file with megabytes of text would freeze the app. */
const SHOWN_LENGTH = 300;
/** Matches a formatted number. Some languages separate thousands by a no-break space or an apostrophe. */
const NUMBER_PATTERN = /^-?[\d,.\u00a0\u202f’]+%?$/;
const HEADER_CLASSES = "sticky border-e border-b bg-inset px-2 font-normal text-ink-secondary text-xs";

export function SheetGrid({ rows }: { readonly rows: SheetRows }) {
  const box = useRef<HTMLDivElement>(null);
  const table = useRef<HTMLTableElement>(null);
  const focusId = useId();
  const zoom = useSheetZoom(box, table, rows);
  const [selection, setSelection] = useState<Selection>();
  const { isCopied, copy } = useCopy(COPIED_SHOWN_MS);
  const isDragging = useDragFlag();
  const columnCount = Math.max(1, ...rows.map((row) => row.length));
  const last = { row: Math.max(0, rows.length - 1), column: columnCount - 1 };
  const range = selection && rangeOf(selection);

  function onPointerDown(event: PointerEvent) {
    const cell = cellAt(event);
    if (!cell || event.button !== 0) return;
    event.preventDefault();
    table.current?.focus({ preventScroll: true });
    isDragging.current = true;
    setSelection(selectTarget(cell, last, event.shiftKey ? selection?.anchor : undefined));
  }

  function onPointerOver(event: PointerEvent) {
    const cell = cellAt(event);
    if (!cell || !isDragging.current || (cell.row === HEADER && cell.column === HEADER)) return;
    setSelection((current) => current && selectTarget(cell, last, current.anchor));
  }

  function onDoubleClick(event: MouseEvent) {
    const cell = cellAt(event);
    if (cell && cell.row !== HEADER && cell.column !== HEADER) void copy(rangeAsTsv(rows, cell, cell));
  }

  function onKeyDown(event: KeyboardEvent) {
    const shortcut = event.ctrlKey || event.metaKey ? shortcutLetter(event) : undefined;
    const moved = moveSelection(selection, event, last);
    if (moved) {
      setSelection(moved);
      const cell = table.current?.rows[moved.focus.row + 1]?.cells[moved.focus.column + 1];
      cell?.scrollIntoView({ block: "nearest", inline: "nearest" });
    } else if (shortcut === "a") setSelection(selectTarget({ row: HEADER, column: HEADER }, last));
    else if (shortcut === "c" && selection) void copy(rangeAsTsv(rows, selection.anchor, selection.focus));
    else if (event.key === "Escape" && selection) setSelection(undefined);
    else return;
    event.preventDefault();
    event.stopPropagation(); // Escape would also close the file
  }

  return (
    <div className="flex min-h-0 flex-1 flex-col">
      <FormulaBar rows={rows} selection={selection} isCopied={isCopied} />
      <div ref={box} className="min-h-0 flex-1 overflow-auto [scrollbar-gutter:stable]">
        <table
          ref={table}
          // biome-ignore lint/a11y/noNoninteractiveElementToInteractiveRole: the ARIA grid pattern is built on a table
          role="grid"
          aria-label="Spreadsheet: click to select, Ctrl+C to copy"
          aria-multiselectable="true"
          aria-activedescendant={selection && rows.length > 0 ? focusId : undefined}
          tabIndex={0}
          onPointerDown={onPointerDown}
          onPointerOver={onPointerOver}
          onDoubleClick={onDoubleClick}
          onKeyDown={onKeyDown}
          className={classNames(
            "w-max cursor-cell select-none border-separate border-spacing-0 text-sm/6",
            selection && "outline-none",
          )}
          style={{ zoom }}
        >
          <thead>
            <tr className="h-6">
              <td title="Select all" className={classNames(HEADER_CLASSES, "start-0 top-0 z-2 min-w-9")} />
              {Array.from({ length: columnCount }, (_, column) => columnLetters(column)).map((letters) => (
                <th key={letters} scope="col" className={classNames(HEADER_CLASSES, "top-0 z-1 min-w-18")}>
                  {letters}
                </th>
              ))}
            </tr>
          </thead>
          <tbody>
            {rows.map((cells, row) => {
              const inRange = range && row >= range.start.row && row <= range.end.row ? range : undefined;
              return (
                <GridRow
                  // biome-ignore lint/suspicious/noArrayIndexKey: rows are identified by position
                  key={row}
                  row={row}
                  cells={cells}
                  columnCount={columnCount}
                  selectedFrom={inRange?.start.column ?? 0}
                  selectedTo={inRange?.end.column ?? -1}
                  focusColumn={selection?.focus.row === row ? selection.focus.column : undefined}
                  focusId={focusId}
                />
              );
            })}
          </tbody>
        </table>
      </div>
    </div>
  );
}

interface FormulaBarProps {
  readonly rows: SheetRows;
  readonly selection: Selection | undefined;
  readonly isCopied: boolean;
}

function FormulaBar({ rows, selection, isCopied }: FormulaBarProps) {
  return (
    <div className="flex min-h-8 flex-none items-center gap-3 border-b px-3 text-sm">
      <output aria-label="Selected cells" className="fact min-w-14 flex-none">
        {selection && rangeName(selection)}
      </output>
      <span aria-hidden="true" className="text-ink-secondary italic">
        fx
      </span>
      {/* A phone has no tooltips, so a long text scrolls there. The key resets the scroll position for each cell. */}
      <span
        key={selection && rangeName(selection)}
        className="min-w-0 flex-1 select-text truncate phone:overflow-x-auto phone:text-clip"
        title={focusText(rows, selection)}
      >
        {focusText(rows, selection)}
      </span>
      <span role="status" className="flex-none text-success">
        {isCopied && "Copied"}
      </span>
    </div>
  );
}

interface GridRowProps {
  readonly row: number;
  readonly cells: readonly string[];
  readonly columnCount: number;
  /** The selected columns of this row, inclusive. Plain numbers, so that unaffected rows skip rendering. */
  readonly selectedFrom: number;
  readonly selectedTo: number;
  readonly focusColumn: number | undefined;
  readonly focusId: string;
}

const GridRow = memo(function GridRow(props: GridRowProps) {
  const { row, cells, columnCount, selectedFrom, selectedTo, focusColumn, focusId } = props;
  return (
    <tr className={classNames(row === 0 && "font-semibold")}>
      <th scope="row" className={classNames(HEADER_CLASSES, "start-0")}>
        {row + 1}
      </th>
      {Array.from({ length: columnCount }, (_, column) => ({ column, text: cells[column] ?? "" })).map(
        ({ column, text }) => (
          // biome-ignore lint/a11y/useAriaPropsSupportedByRole: in a grid, a `td` is a grid cell
          <td
            key={column}
            id={column === focusColumn ? focusId : undefined}
            title={text}
            aria-selected={column >= selectedFrom && column <= selectedTo}
            className={classNames(
              "max-w-56 scroll-ms-10 scroll-mt-7 truncate border-e border-b px-2 aria-selected:bg-accent-tint",
              NUMBER_PATTERN.test(text.trim()) && "text-end tabular-nums",
              column === focusColumn && "inset-ring-2 inset-ring-accent",
            )}
          >
            {text.slice(0, SHOWN_LENGTH)}
          </td>
        ),
      )}
    </tr>
  );
});

/** A flag for the caller to set. It is cleared when the pointer is released anywhere. */
function useDragFlag() {
  const isDragging = useRef(false);
  useEffect(() => {
    const listening = new AbortController();
    const endDrag = () => {
      isDragging.current = false;
    };
    for (const type of ["pointerup", "pointercancel"])
      window.addEventListener(type, endDrag, { signal: listening.signal });
    return () => listening.abort();
  }, []);
  return isDragging;
}

function cellAt({ target }: MouseEvent): Cell | undefined {
  if (!(target instanceof HTMLTableCellElement && target.parentElement instanceof HTMLTableRowElement))
    return undefined;
  return { row: target.parentElement.rowIndex - 1, column: target.cellIndex - 1 };
}

function focusText(rows: SheetRows, selection: Selection | undefined): string | undefined {
  return selection && rows[selection.focus.row]?.[selection.focus.column];
}
