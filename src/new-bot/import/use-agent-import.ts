import { confirmPageCloseDuring } from "@/lib/local-api/confirm-leaving";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { useAction } from "@/lib/local-api/use-action";
import { Observable, useObservable } from "@/lib/observable/observable";
import { countOf } from "@/lib/text/count-of";
import { useDispatch } from "@/store";
import type { AgentImport } from "./agent-archive";
import type { AgentImportResult } from "./run-agent-import";

/** A text that says what the running import is doing. */
const progress = new Observable({ text: "" });

/**
 * Imports agents. The import is independent of the dialog: it continues after the dialog has closed, and the dialog
 * shows its result when it is opened again.
 */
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
    /** The result of the last import, until the user has confirmed it. */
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
