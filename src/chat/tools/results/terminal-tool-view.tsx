import { formatNumber } from "@/lib/language/format-number";
import { ResultFrame } from "./result-frame";
import { truncateLine } from "./truncate-line";

const SHOWN = 14;

export interface TerminalToolViewProps {
  readonly command: string;
  readonly output: string;
  readonly failed: boolean;
}

/** A command and the last lines of its output, styled as a terminal. */
export function TerminalToolView({ command, output, failed }: TerminalToolViewProps) {
  const lines = output.trimEnd().split("\n");
  const hidden = lines.length - SHOWN;
  return (
    <ResultFrame testId="tool-view-terminal">
      <header className="flex items-center gap-1.5 border-b bg-raised px-3 py-1.5">
        <i className="size-2 rounded-full bg-failed" />
        <i className="size-2 rounded-full bg-waiting" />
        <i className="size-2 rounded-full bg-ready" />
        <span className="flex-1 text-end text-ink-secondary text-sm">{failed ? "failed" : "done"}</span>
      </header>
      <pre
        dir="ltr"
        className="max-h-88 overflow-y-auto whitespace-pre-wrap px-3 py-2 font-mono text-sm/5 [overflow-wrap:anywhere]"
      >
        <span className="text-ink-secondary">$ </span>
        {truncateLine(command)}
        {lines.some(Boolean) && "\n"}
        {hidden > 0 && <span className="text-ink-secondary">{`… ${formatNumber(hidden)} earlier lines\n`}</span>}
        {lines.slice(-SHOWN).map(truncateLine).join("\n")}
      </pre>
    </ResultFrame>
  );
}
