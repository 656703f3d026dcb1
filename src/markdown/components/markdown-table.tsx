import type { ReactNode } from "react";
import { translate } from "@/lib/language/translate";
import { useLanguage } from "@/lib/language/use-language";
import { Chip, useCopy } from "@/ui";
import type { Direction } from "../source/text-direction";
import { tableCsv } from "./table-csv";

export interface MarkdownTableProps {
  readonly dir: Direction;
  readonly head: ReactNode;
  readonly rows: ReactNode;
  /** Returns the text of all cells, header row first. Called only on copy. */
  readonly cells: () => readonly (readonly string[])[];
}

/** A scrollable table with a sticky header and a button that copies it as CSV. */
export function MarkdownTable({ dir, head, rows, cells }: MarkdownTableProps) {
  useLanguage();
  const { isCopied, copy } = useCopy(1500);
  return (
    <div className="group relative">
      {/* The direction is also set here, so that a wide table starts scrolled to its first column. */}
      <div dir={dir} className="isolate max-h-112 overflow-auto rounded-lg border bg-code">
        <table className="w-full border-collapse text-base">
          <thead>{head}</thead>
          <tbody>{rows}</tbody>
        </table>
      </div>
      {/* Placed on the table's border, to cover no header cell. On touch screens, always visible below the table. */}
      <Chip
        outlined
        onClick={() => void copy(tableCsv(cells()))}
        className="absolute -top-3.5 right-2 select-none bg-card opacity-0 focus-visible:opacity-100 group-hover:opacity-100 pointer-coarse:static pointer-coarse:mt-1.5 pointer-coarse:opacity-100"
      >
        {translate(isCopied ? "chat.table.copied" : "chat.table.copyCsv")}
      </Chip>
    </div>
  );
}
