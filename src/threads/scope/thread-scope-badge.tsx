import { translate } from "@/lib/language/translate";
import type { Task } from "@/lib/records/task";
import { classNames } from "@/ui/class-names";

/** Marks a thread as shared or automated. Renders nothing for the user's own threads. */
export function ThreadScopeBadge({
  ownership,
  sharedBy,
  automatedBy,
}: Pick<Task, "ownership" | "sharedBy" | "automatedBy">) {
  if (!ownership) return null;
  const hint = hintFor(ownership, sharedBy, automatedBy);
  return (
    <span
      role="img"
      aria-label={hint}
      title={hint}
      className={classNames(
        "flex-none rounded-full px-1.5 text-2xs",
        ownership === "shared"
          ? "bg-accent-tint text-accent-text"
          : "inset-ring inset-ring-hairline text-ink-secondary",
      )}
    >
      {translate(ownership === "shared" ? "threadScope.shared" : "threadScope.automated")}
    </span>
  );
}

function hintFor(ownership: NonNullable<Task["ownership"]>, sharedBy?: string, automatedBy?: string): string {
  if (ownership === "shared") {
    return sharedBy ? translate("threadScope.sharedBy", { name: sharedBy }) : translate("threadScope.sharedThread");
  }
  return automatedBy
    ? translate("threadScope.automatedBy", { name: automatedBy })
    : translate("threadScope.automatedRun");
}
