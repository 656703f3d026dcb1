import { classNames } from "@/ui/class-names";
import { ScrollBox } from "../section-parts";

/** The first entry whose prefix a line has gives its style. */
const LINE_STYLES = [
  ["+++", "text-ink-secondary"],
  ["---", "text-ink-secondary"],
  ["+", "bg-success-tint text-success"],
  ["-", "bg-danger-tint text-danger"],
  ["@@", "text-accent-text"],
  ["diff ", "mt-3 font-semibold first:mt-0"],
] as const;

export function UnifiedDiffView({ text }: { readonly text: string }) {
  return (
    <ScrollBox label="Diff" className="max-h-112 rounded-md bg-inset py-2">
      <div dir="ltr" className="w-max min-w-full whitespace-pre font-mono text-sm">
        {text.split("\n").map((line, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the lines of a diff never move
          <div key={index} className={classNames("px-3", styleOf(line))}>
            {line || " "}
          </div>
        ))}
      </div>
    </ScrollBox>
  );
}

function styleOf(line: string): string {
  return LINE_STYLES.find(([prefix]) => line.startsWith(prefix))?.[1] ?? "text-ink-secondary";
}
