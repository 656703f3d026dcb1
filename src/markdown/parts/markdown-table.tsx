import type { ReactNode } from "react";
import { translate } from "@/lib/language/translate";
import { Chip, useCopy } from "@/ui";
import type { Direction } from "../source/text-direction";
import { tableCsv } from "./table-csv";

export interface MarkdownTableProps {
  readonly dir: Direction;
  readonly head: ReactNode;
  readonly rows: ReactNode;
  /** The texts of all cells, headers first; asked for when they are copied. */
  readonly cells: () => readonly (readonly string[])[];
}

/** A table that scrolls inside its frame, its headers staying in sight. */
export function MarkdownTable({ dir, head, rows, cells }: MarkdownTableProps) {
  const { isCopied, copy } = useCopy(1500);
  return (
    <div className="group relative">
      <div className="max-h-112 overflow-auto rounded-lg border bg-code">
        <table dir={dir} className="w-full border-collapse text-base">
          <thead>{head}</thead>
          <tbody>{rows}</tbody>
        </table>
      </div>
      {/* On the frame, where it covers no header. */}
      <Chip
        outlined
        onClick={() => void copy(tableCsv(cells()))}
        className="absolute -top-3.5 right-2 bg-card opacity-0 focus-visible:opacity-100 group-hover:opacity-100 pointer-coarse:opacity-100"
      >
        {translate(isCopied ? "chat.table.copied" : "chat.table.copyCsv")}
      </Chip>
    </div>
  );
}
