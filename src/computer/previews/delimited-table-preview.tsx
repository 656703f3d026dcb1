import { memo, useMemo, useRef } from "react";
import { copySelectedRows, HEADER_ROW, useSelectionWithin } from "@/lib/text/selected-rows";
import { classNames } from "@/ui/class-names";
import { splitDelimitedText } from "./delimited-text";
import { rangeAsTsv } from "./office/sheet-selection";
import { PreviewFootnote, PreviewNotice, ScrollArea } from "./preview-parts";
import { HELD_ROW, useVisibleRows } from "./use-visible-rows";

const ROW_HEIGHT = 28;
/** Limits for a file that is one huge line. */
const MAX_COLUMNS = 300;
const MAX_CELL_LENGTH = 2000;
/** Only this many rows determine the columns' widths, so that the widths stay the same while the table scrolls. */
const SAMPLED_ROWS = 200;
const MAX_COLUMN_CHARACTERS = 48;
const PADDING_CHARACTERS = 5;

type Row = readonly string[];

export function DelimitedTablePreview({ text }: { readonly text: string }) {
  const rows = useMemo(() => splitDelimitedText(text), [text]);
  if (rows.length === 0) return <PreviewNotice text="Empty file." />;
  const columnCount = countColumns(rows);
  return (
    <div className="flex size-full flex-col">
      <Table rows={rows} />
      {columnCount > MAX_COLUMNS && (
        <PreviewFootnote>
          Showing the first {MAX_COLUMNS} of {columnCount} columns. Download it to read the rest.
        </PreviewFootnote>
      )}
    </div>
  );
}

/** Renders the rows as a table. The first row is the header. */
function Table({ rows }: { readonly rows: readonly Row[] }) {
  const scroller = useRef<HTMLElement>(null);
  const table = useRef<HTMLTableElement>(null);
  useSelectionWithin(table);
  const columns = useMemo(() => columnsOf(rows), [rows]);
  const { rows: renderedRows, before, after } = useVisibleRows(scroller, rows.length - 1, ROW_HEIGHT);
  const numberWidth = String(rows.length).length + PADDING_CHARACTERS;
  const tableWidth = columns.reduce((total, { width }) => total + width, numberWidth);
  return (
    <ScrollArea
      ref={scroller}
      label="Table"
      className="[overflow-anchor:none]"
      onCopy={(event) =>
        copySelectedRows(event, table.current, (ends) => {
          const [first, last] = ends?.map(({ row }) => row + 1) ?? [0, rows.length - 1];
          return rangeAsTsv(rows, { row: first ?? 0, column: 0 }, { row: last ?? 0, column: countColumns(rows) - 1 });
        })
      }
    >
      <table
        ref={table}
        aria-rowcount={rows.length}
        className="relative min-w-full table-fixed text-sm tabular-nums"
        style={{ width: `${tableWidth}ch` }}
      >
        <thead className="sticky top-0 bg-inset text-start">
          <tr aria-rowindex={1} data-row={HEADER_ROW} style={{ height: ROW_HEIGHT }}>
            <th
              scope="col"
              className="px-3 text-end font-normal text-ink-secondary"
              style={{ width: `${numberWidth}ch` }}
            >
              #
            </th>
            {columns.map(({ index, title, width }) => (
              <th
                key={index}
                scope="col"
                title={title}
                className="truncate px-3 text-start font-semibold"
                style={{ width: `${width}ch` }}
              >
                {title}
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          <tr style={{ height: before }} />
          {renderedRows.map(({ index, isHeld }) => (
            <DataRow key={index} number={index + 1} row={rows[index + 1] ?? []} columns={columns} isHeld={isHeld} />
          ))}
          <tr style={{ height: after }} />
        </tbody>
      </table>
    </ScrollArea>
  );
}

interface Column {
  readonly index: number;
  readonly title: string;
  /** The width in characters. */
  readonly width: number;
}

interface DataRowProps {
  readonly number: number;
  readonly row: Row;
  readonly columns: readonly Column[];
  /** Whether the row is rendered only because the selection begins or ends in it. */
  readonly isHeld: boolean;
}

const DataRow = memo(function DataRow({ number, row, columns, isHeld }: DataRowProps) {
  return (
    <tr
      aria-rowindex={number + 1}
      data-row={number - 1}
      className={classNames("shadow-[inset_0_-1px_var(--color-hairline)]", isHeld && HELD_ROW)}
      style={{ height: ROW_HEIGHT }}
    >
      <td className="select-none px-3 text-end text-ink-secondary">{number}</td>
      {columns.map(({ index }) => (
        <td key={index} title={cellText(row, index)} className="truncate px-3">
          {cellText(row, index)}
        </td>
      ))}
    </tr>
  );
});

/** Counts the cells of the widest sampled row. The first row may have fewer, if it is a title above the table. */
function countColumns(rows: readonly Row[]): number {
  return Math.max(...rows.slice(0, SAMPLED_ROWS).map((row) => row.length));
}

function columnsOf(rows: readonly Row[]): Column[] {
  const sample = rows.slice(0, SAMPLED_ROWS);
  const [header = []] = sample;
  const lastRow = rows.at(-1) ?? []; // the last row often has the longest ids
  return Array.from({ length: Math.min(countColumns(rows), MAX_COLUMNS) }, (_, index) => {
    const longest = Math.max(...[...sample, lastRow].map((row) => cellText(row, index).length));
    return {
      index,
      title: cellText(header, index),
      width: Math.min(longest, MAX_COLUMN_CHARACTERS) + PADDING_CHARACTERS,
    };
  });
}

function cellText(row: Row, column: number): string {
  return row[column]?.slice(0, MAX_CELL_LENGTH) ?? "";
}
