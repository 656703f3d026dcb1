import { confirmPageCloseDuring } from "@/lib/local-api/confirm-leaving";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { useAction } from "@/lib/local-api/use-action";
import { Observable, useObservable } from "@/lib/observable/observable";
import { countOf } from "@/lib/text/count-of";
import { useDispatch } from "@/store";
import type { AgentImport } from "./agent-archive";
import type { AgentImportResult } from "./run-agent-import";

/** What the running import is doing. */
const progress = new Observable({ text: "" });

/** The import of agents. It belongs to the app: it goes on without the dialog, which finds its outcome again. */
export function useAgentImport() {
  const dispatch = useDispatch();
  const { text } = useObservable(progress);
  const { isRunning, result, error, run, clearResult } = useAction<readonly AgentImportResult[]>({
    key: "import agents",
    title: "Import agents",
    doneNotice: (results) => ({
      text: summaryOf(results),
      shownMs: Number.POSITIVE_INFINITY,
      action: { label: "Show", run: () => dispatch({ type: "toggleNewBot", open: true }) },
    }),
  });
  return {
    isRunning,
    progress: text,
    error,
    /** Until the user has confirmed them. */
    results: result,
    confirmResults: clearResult,
    start: (archive: AgentImport) =>
      run(async () => {
        progress.change({ text: "Starting…" });
        const { runAgentImport } = await import("./run-agent-import");
        return confirmPageCloseDuring(runAgentImport(archive, fetchLocalApi, (text) => progress.change({ text })));
      }),
  };
}

function summaryOf(results: readonly AgentImportResult[]): string {
  const problems = results.flatMap((result) => result.problems).length;
  return problems > 0 ? `Import finished with ${countOf(problems, "problem")}` : "Import finished";
}
