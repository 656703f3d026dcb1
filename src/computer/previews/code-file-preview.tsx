import { useMemo, useRef } from "react";
import { countLines } from "@/lib/text/count-lines";
import { copySelectedRows, useSelectionWithin } from "@/lib/text/selected-rows";
import { classNames } from "@/ui/class-names";
import { ScrollArea } from "./preview-parts";
import { useElementSize } from "./use-element-size";
import { HELD_ROW, useVisibleRows } from "./use-visible-rows";
import { TAB_SIZE, wrapText } from "./wrap-text";

const ROW_HEIGHT = 20;
const RULER_COLUMNS = 100;
/** The width of the gap after the line numbers plus the right margin, in characters. */
const MARGIN_COLUMNS = 3;
const MIN_COLUMNS = 8;

/**
 * Numbered source lines. The component wraps long lines itself, so that all rows have the same height. Only the visible
 * rows are then rendered, even within one huge line.
 */
export function CodeFilePreview({ text }: { readonly text: string }) {
  const scroller = useRef<HTMLElement>(null);
  const ruler = useRef<HTMLDivElement>(null);
  const list = useRef<HTMLDivElement>(null);
  useSelectionWithin(list);
  const { width } = useElementSize(scroller);
  const characterWidth = useElementSize(ruler).width / RULER_COLUMNS;
  const gutterColumns = useMemo(() => String(countLines(text)).length + 2, [text]);
  const columns =
    characterWidth && Math.max(MIN_COLUMNS, Math.floor(width / characterWidth) - gutterColumns - MARGIN_COLUMNS);
  const { starts, lineNumbers } = useMemo(() => wrapText(columns ? text : "", columns), [text, columns]);
  const { indexes, rows, before, after } = useVisibleRows(scroller, starts.length, ROW_HEIGHT);

  return (
    <ScrollArea
      ref={scroller}
      label="Source"
      dir="ltr"
      className="py-2 font-mono text-sm [font-variant-ligatures:none] [overflow-anchor:none] [scrollbar-gutter:stable]"
      style={{ lineHeight: `${ROW_HEIGHT}px`, tabSize: TAB_SIZE }}
      onCopy={(event) =>
        copySelectedRows(event, list.current, (ends) => {
          const [start, end] = ends?.map(({ row, offset }) => (starts[row] ?? 0) + offset) ?? [];
          return text.slice(start, end);
        })
      }
    >
      <div className="overflow-hidden">
        <div ref={ruler} style={{ width: `${RULER_COLUMNS}ch` }} />
      </div>
      <div className="relative" style={{ paddingTop: before, paddingBottom: after }}>
        <div
          aria-hidden="true"
          className="absolute select-none whitespace-pre text-right text-ink-secondary"
          style={{ width: `${gutterColumns}ch` }}
        >
          {indexes.map((row) => lineNumbers[row] || "").join("\n")}
        </div>
        {/*
         * The code also covers the line numbers, so that a selection continues when the pointer is dragged over them.
         */}
        <div ref={list} className="relative" style={{ paddingLeft: `${gutterColumns + 2}ch` }}>
          {rows.map(({ index, isHeld }) => (
            // Inline, so that a copied selection has line breaks only where the file has them.
            <span
              key={index}
              data-row={index}
              className={classNames("whitespace-pre align-top", isHeld ? HELD_ROW : "inline-block w-full")}
              style={{ height: ROW_HEIGHT }}
            >
              {columns > 0 && text.slice(starts[index], starts[index + 1])}
            </span>
          ))}
        </div>
      </div>
    </ScrollArea>
  );
}
