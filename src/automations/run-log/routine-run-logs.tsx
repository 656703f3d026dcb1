import { useCallback, useState } from "react";
import { translate } from "@/lib/language/translate";
import { useLoaded } from "@/lib/loading/use-loading";
import type { Bot } from "@/lib/records/bot";
import type { RoutineRun, RunStatus } from "@/lib/records/routine";
import { runStatusLabel, runStatusTone } from "@/lib/routines/run-status";
import { shortDateTime } from "@/lib/time/recency";
import { Button, CardList, SearchField, SelectField, TextLink } from "@/ui";
import { classNames } from "@/ui/class-names";
import { TONE_TEXT } from "@/ui/tone";
import { LoadStatus, type LoadStatusProps } from "../load-status";
import { filterRuns } from "./filter-runs";

const PAGE_SIZE = 50;

const STATUSES: readonly RunStatus[] = ["queued", "running", "waiting", "completed", "failed", "missed", "cancelled"];

export interface RoutineRunLogsProps extends LoadStatusProps {
  readonly runs: readonly RoutineRun[];
  readonly bots: readonly Bot[];
  /** Shows the runs of this routine only. */
  readonly routineId?: string | undefined;
  readonly onClearRoutine: () => void;
  /** Loads the missing outputs of these runs. They arrive as changes of the runs. Never rejects. */
  readonly loadOutputs: (runIds: readonly string[]) => Promise<void>;
  readonly onOpen: (run: RoutineRun) => void;
}

export function RoutineRunLogs(props: RoutineRunLogsProps) {
  const { runs, bots, loading, error, routineId, onClearRoutine, loadOutputs, onOpen } = props;
  const [search, setSearch] = useState("");
  const [status, setStatus] = useState<RunStatus | "all">("all");
  const [shown, setShown] = useState(PAGE_SIZE);
  const matching = filterRuns(runs, bots, { routineId, status, search });
  const listed = matching.slice(0, shown);
  // A search may also match outputs that are not loaded yet.
  const wanted = search.trim() ? filterRuns(runs, bots, { routineId, status, search: "" }) : listed;
  const wantedIds = wanted.map(({ id }) => id).join("\n");
  const outputs = useLoaded(useCallback(() => loadOutputs(wantedIds.split("\n")), [loadOutputs, wantedIds]));
  return (
    <section aria-label={translate("routines.logs")} className="flex flex-col gap-3">
      <header>
        <h2 className="font-semibold text-lg">{translate("routines.logs")}</h2>
        <p className="text-ink-secondary">{translate("routines.logsHint")}</p>
      </header>
      <div className="flex flex-wrap items-center gap-2">
        <SearchField
          label={translate("routines.searchLogs")}
          placeholder={translate("routines.searchLogs")}
          className="min-w-48 flex-1"
          value={search}
          onChange={({ target }) => {
            setSearch(target.value);
            setShown(PAGE_SIZE);
          }}
        />
        <SelectField
          label={translate("routines.filterStatus")}
          value={status}
          onChange={({ target }) => {
            setStatus(target.value as RunStatus | "all");
            setShown(PAGE_SIZE);
          }}
        >
          <option value="all">{translate("routines.allStatuses")}</option>
          {STATUSES.map((option) => (
            <option key={option} value={option}>
              {translate(`routines.status.${option}`)}
            </option>
          ))}
        </SelectField>
      </div>
      {routineId && (
        <p className="text-ink-secondary">
          {translate("routines.filteredRoutine")}{" "}
          <TextLink onClick={onClearRoutine}>{translate("routines.showAll")}</TextLink>
        </p>
      )}
      <LoadStatus loading={loading} error={error} />
      {matching.length === 0 && !loading && !error && (
        <p className="py-6 text-center text-ink-secondary">
          {wanted.length > 0 && outputs.status === "loading"
            ? translate("chat.find.searching")
            : translate(runs.length > 0 ? "routines.noMatchingRuns" : "routines.noRuns")}
        </p>
      )}
      {matching.length > 0 && (
        <CardList>
          {listed.map((run) => (
            <li key={run.id}>
              <RunRow run={run} botName={bots.find(({ id }) => id === run.botId)?.name} onOpen={() => onOpen(run)} />
            </li>
          ))}
        </CardList>
      )}
      {matching.length > shown && (
        <Button className="self-center" onClick={() => setShown(shown + PAGE_SIZE)}>
          {translate("routines.loadMore")}
        </Button>
      )}
    </section>
  );
}

interface RunRowProps {
  readonly run: RoutineRun;
  readonly botName: string | undefined;
  readonly onOpen: () => void;
}

function RunRow({ run, botName = translate("routines.unavailableBot"), onOpen }: RunRowProps) {
  const { routineName: name, scheduledFor, attention, error, output } = run;
  const status = runStatusLabel(run);
  const source = run.triggerSource && translate(`routines.trigger.${run.triggerSource}`);
  const details = [botName, shortDateTime(scheduledFor), source].filter(Boolean);
  return (
    <div className="relative flex items-start gap-4 p-3 transition-colors hover:bg-raised">
      <div className="min-w-0 flex-1">
        <p className="truncate font-medium">{name}</p>
        <p className="truncate text-ink-secondary text-sm">{details.join(" · ")}</p>
        <p
          className={classNames(
            "wrap-anywhere mt-1 line-clamp-2 whitespace-pre-line text-sm",
            TONE_TEXT[error ? "danger" : "secondary"],
          )}
        >
          {attention ||
            error ||
            output ||
            translate(
              run.isOutputUnavailable
                ? "routines.outputUnavailable"
                : run.status === "waiting"
                  ? "needsYou.waiting"
                  : "routines.noOutput",
            )}
        </p>
      </div>
      <p className={classNames("flex-none font-medium text-sm", TONE_TEXT[runStatusTone(run)])}>{status}</p>
      {/* Covers the row, so that the row's text stays readable next to the button's own name. */}
      <button
        type="button"
        aria-label={translate("routines.openRun", { name, status })}
        className="-outline-offset-2 absolute inset-0"
        onClick={onOpen}
      />
    </div>
  );
}
