import { CalendarClock } from "lucide-react";
import { translate } from "@/lib/language/translate";
import { ownsThread, useAppStore, useDispatch, useStore } from "@/store";
import { Button } from "@/ui";

export interface RoutineRunBannerProps {
  readonly botId: string;
  readonly threadId: string;
}

/** Shows that a routine ran in this thread, with links to its results and logs. */
export function RoutineRunBanner({ botId, threadId }: RoutineRunBannerProps) {
  const dispatch = useDispatch();
  const store = useStore();
  const run = useAppStore(({ routineRuns }) =>
    routineRuns.find((run) => {
      const worksIn = run.executionThreadId ?? run.threadId;
      return run.target === "bot" && run.botId === botId && worksIn === threadId;
    }),
  );
  const resultsThreadId = run?.resultsThreadId ?? run?.sourceThreadId;
  const hasResults = useAppStore(
    ({ bots, groups }) =>
      resultsThreadId !== undefined &&
      resultsThreadId !== threadId &&
      [...bots, ...groups].some((owner) => ownsThread(owner, resultsThreadId)),
  );
  if (!run || !threadId) return null;
  return (
    <div className="mx-auto flex w-full max-w-184 flex-wrap items-center gap-x-3 gap-y-1 px-4 pt-3">
      <p className="flex min-w-0 flex-1 items-center gap-2 text-ink-secondary">
        <CalendarClock />
        <span className="truncate">{translate("routines.executionDetails", { name: run.routineName })}</span>
      </p>
      {hasResults && resultsThreadId && (
        <Button onClick={() => store.selectThread({ botId, threadId: resultsThreadId })}>
          {translate("routines.results.back")}
        </Button>
      )}
      <Button onClick={() => dispatch({ type: "showRoutines", section: "logs", routineId: run.routineId, botId })}>
        {translate("routines.logs")}
      </Button>
    </div>
  );
}
