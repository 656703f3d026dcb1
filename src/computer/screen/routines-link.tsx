import { CalendarClock, ChevronRight } from "lucide-react";
import { translate } from "@/lib/language/translate";
import { isActiveRun, runStatusLabel, runStatusTone } from "@/lib/routines/run-status";
import { useAppStore } from "@/store";
import { classNames } from "@/ui/class-names";
import { TONE_TEXT } from "@/ui/tone";

/** A link to the Routines tab that also names the running routine. */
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
        <span
          className={classNames("block truncate text-sm", run ? TONE_TEXT[runStatusTone(run)] : TONE_TEXT.secondary)}
        >
          {run ? `${run.routineName} · ${runStatusLabel(run)}` : translate("computer.routines.openTitle")}
        </span>
      </span>
      <ChevronRight className="text-ink-tertiary" />
    </button>
  );
}
