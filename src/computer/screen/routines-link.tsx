import { CalendarClock, ChevronRight } from "lucide-react";
import { translate } from "@/lib/language/translate";
import { isActiveRun, type RunTone, runStatusLabel, runStatusTone } from "@/lib/routines/run-status";
import { useAppStore } from "@/store";
import { classNames } from "@/ui/class-names";

const TONES: Readonly<Record<RunTone, string>> = {
  secondary: "text-ink-secondary",
  accent: "text-accent-text",
  warning: "text-warning",
  danger: "text-danger",
  success: "text-success",
};

/** Opens the Routines tab, and shows what runs now. */
export function RoutinesLink({ botId, onOpen }: { readonly botId: string; readonly onOpen: () => void }) {
  const count = useAppStore(({ routines }) => routines.filter((routine) => routine.botId === botId).length);
  const run = useAppStore(({ routineRuns }) => routineRuns.find((each) => each.botId === botId && isActiveRun(each)));
  return (
    <button
      type="button"
      className="flex items-center gap-3 rounded-lg border px-4 py-3 text-start transition-colors hover:bg-raised"
      onClick={onOpen}
    >
      <CalendarClock className="text-ink-secondary" />
      <span className="min-w-0 flex-1">
        <span className="font-medium">{translate("computer.tab.routines")}</span>{" "}
        <span className="font-mono text-ink-secondary text-xs">{count}</span>
        <span className={classNames("block truncate text-sm", run ? TONES[runStatusTone(run)] : TONES.secondary)}>
          {run ? `${run.routineName} · ${runStatusLabel(run)}` : translate("computer.routines.openTitle")}
        </span>
      </span>
      <ChevronRight className="text-ink-tertiary" />
    </button>
  );
}
