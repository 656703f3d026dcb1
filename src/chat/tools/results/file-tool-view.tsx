import { formatNumber } from "@/lib/language/format-number";
import { toDisplayWorkspacePath } from "@/lib/workspace/display-path";
import { Chip, FileTypeIcon } from "@/ui";
import { classNames } from "@/ui/class-names";
import { ResultFrame } from "./result-frame";
import { truncateLine } from "./truncate-line";

const SHOWN = 14;

export interface FileToolViewProps {
  readonly path: string;
  readonly lines: readonly string[];
  readonly verb: "read" | "wrote";
}

/** Previews the first lines of a file that was read or written. */
export function FileToolView({ path, lines, verb }: FileToolViewProps) {
  const name = path.split(/[\\/]/).at(-1) || path;
  const lineCount = lines.length === 1 ? "1 line" : `${formatNumber(lines.length)} lines`;
  return (
    <ResultFrame testId={`tool-view-${verb}`}>
      <header className="flex items-center gap-2.5 py-2 pr-2 pl-3">
        <FileTypeIcon name={name} />
        <span className="min-w-0 flex-1">
          <span className="block truncate font-medium">{name}</span>
          <span dir="ltr" className="block truncate text-start text-ink-secondary text-sm">
            {toDisplayWorkspacePath(path)}
          </span>
        </span>
        <Chip>{verb === "wrote" ? "Saved" : lineCount}</Chip>
      </header>
      {lines.length > 0 && (
        <ol
          dir="ltr"
          className={classNames(
            "max-h-72 overflow-hidden border-t py-2 font-mono text-sm/5",
            lines.length > SHOWN && "mask-b-from-60%",
          )}
        >
          {lines.slice(0, SHOWN).map((line, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: the index is the line number
            <li key={index} className="flex min-h-5 gap-3 px-3">
              <span aria-hidden="true" className="w-6 flex-none select-none text-end text-ink-secondary">
                {verb === "wrote" ? "+" : index + 1}
              </span>
              <span className="min-w-0 flex-1 whitespace-pre-wrap [overflow-wrap:anywhere]">{truncateLine(line)}</span>
            </li>
          ))}
        </ol>
      )}
    </ResultFrame>
  );
}
