import type { MemoryIndexStats } from "@/lib/records/memory";
import { classNames } from "@/ui/class-names";
import { Hint } from "../section-parts";
import { formatBytesKb, type MemoryBudget, memoryBudget } from "./memory-budget";

const FILLS: Readonly<Record<MemoryBudget["level"], string>> = {
  over: "bg-danger",
  near: "bg-warning",
  ok: "bg-accent",
};

export function MemoryBudgetMeter({ stats }: { readonly stats: MemoryIndexStats }) {
  const { level, lineShare, byteShare, sentence, warning } = memoryBudget(stats);
  const isOver = level === "over";
  return (
    <section
      className={classNames(
        "grid grid-cols-1 gap-2 rounded-lg border px-4 py-3.5",
        isOver && "border-danger bg-danger-tint",
      )}
    >
      <div className="flex flex-wrap items-baseline justify-between gap-x-3">
        <h3 className="font-medium">How much of MEMORY.md loads</h3>
        <span className={classNames("fact", isOver ? "text-danger" : "text-ink-secondary")}>
          {stats.lines} / {stats.maxLines} lines · {formatBytesKb(stats.bytes)} / {formatBytesKb(stats.maxBytes)}
        </span>
      </div>
      <MemoryBudgetBar label="Lines" share={lineShare} fill={FILLS[level]} />
      <MemoryBudgetBar label="Size" share={byteShare} fill={FILLS[level]} />
      {warning && <p className="text-danger text-sm">{warning}</p>}
      <Hint>{sentence}</Hint>
    </section>
  );
}

function MemoryBudgetBar({
  label,
  share,
  fill,
}: {
  readonly label: string;
  readonly share: number;
  readonly fill: string;
}) {
  const percent = Math.min(100, Math.round(share * 100));
  return (
    <div className="flex items-center gap-2">
      <Hint className="w-10">{label}</Hint>
      {/* biome-ignore lint/a11y/useSemanticElements: a native meter cannot be styled alike in all browsers */}
      <div
        role="meter"
        aria-label={`${label} used`}
        aria-valuemin={0}
        aria-valuemax={100}
        aria-valuenow={percent}
        className="h-1.5 flex-1 overflow-hidden rounded-full bg-raised"
      >
        <div className={classNames("h-full rounded-full", fill)} style={{ width: `${percent}%` }} />
      </div>
    </div>
  );
}
