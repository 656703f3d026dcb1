import { ChevronRight } from "lucide-react";
import { memo } from "@/lib/language/use-language";
import { classNames } from "@/ui/class-names";
import type { InspectorLine } from "./inspector-log";

export interface InspectorRowProps {
  readonly row: InspectorLine;
  readonly open: boolean;
  readonly onToggle: (key: string) => void;
}

/** One entry of the log on one line. When expanded, it also shows the entry's data. */
export const InspectorRow = memo(function InspectorRow({ row, open, onToggle }: InspectorRowProps) {
  const { key, kind, at, tag, summary, tone, data, count } = row;
  const isError = tone === "error";
  return (
    <div
      className={classNames(
        "border-b font-mono text-xs",
        tone === "boundary" && "bg-raised",
        isError && "bg-danger-tint",
      )}
    >
      <button
        type="button"
        aria-expanded={open}
        className="flex min-h-control w-full items-center gap-2 px-3 py-1 text-left -outline-offset-2 hover:bg-raised"
        onClick={() => onToggle(key)}
      >
        <ChevronRight
          className={classNames("flex-none text-ink-secondary transition-transform", open && "rotate-90")}
        />
        <span className="flex min-w-0 flex-1 flex-wrap items-baseline gap-x-2 gap-y-0.5">
          <time className="flex-none text-ink-secondary tabular-nums">{formatClockMs(at)}</time>
          <span
            className={classNames(
              "flex-none rounded-xs px-1.5",
              kind === "native" ? "bg-accent-tint text-accent-text" : "bg-inset",
              isError && "text-danger",
            )}
          >
            {tag}
            {count > 1 && ` ×${count}`}
          </span>
          <span className={classNames("wrap-anywhere min-w-0 basis-full", isError ? "text-danger" : "text-ink")}>
            {summary}
          </span>
        </span>
      </button>
      {open && (
        <pre
          // biome-ignore lint/a11y/noNoninteractiveTabindex: it must be focusable to scroll by keyboard
          tabIndex={0}
          className="wrap-anywhere max-h-[50vh] overflow-auto whitespace-pre-wrap border-t bg-inset px-4 py-2 -outline-offset-2"
        >
          {JSON.stringify(data, undefined, 2)}
        </pre>
      )}
    </div>
  );
}, isSameRow);

/**
 * Compares two versions of a line for `memo`. Lines are rebuilt for each event, but an entry never changes, and a line
 * of streamed text only grows.
 */
function isSameRow(before: InspectorRowProps, after: InspectorRowProps): boolean {
  const [old, row] = [before.row, after.row];
  const hasSameData = old.data === row.data || (row.count > 1 && old.count === row.count);
  return old.key === row.key && hasSameData && before.open === after.open && before.onToggle === after.onToggle;
}

/** Hours, minutes, seconds and milliseconds. */
function formatClockMs(at: number | string): string {
  const time = new Date(at);
  if (Number.isNaN(time.getTime())) return "--:--:--";
  const digits = (value: number, length = 2) => String(value).padStart(length, "0");
  const clock = [time.getHours(), time.getMinutes(), time.getSeconds()].map((value) => digits(value)).join(":");
  return `${clock}.${digits(time.getMilliseconds(), 3)}`;
}
