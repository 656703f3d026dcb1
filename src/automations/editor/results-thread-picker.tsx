import { useId } from "react";
import { translate } from "@/lib/language/translate";
import type { Bot } from "@/lib/records/bot";
import type { Task } from "@/lib/records/task";
import { canCollectResults, computerOfRuns } from "@/lib/schedules/results-thread";
import { threadTitle } from "@/lib/threads/thread-title";
import { SelectField } from "@/ui";

/** The values of the options that are not threads. No thread id equals one of them. */
const KEEP = "current";
const NEW = "new";

export interface ResultsThreadPickerProps {
  readonly bot: Bot | undefined;
  /** Null creates a new thread for each run; undefined keeps the current destination. */
  readonly value: string | null | undefined;
  /** Offers to keep the current destination. */
  readonly allowCurrent?: boolean;
  readonly onChange: (value: string | null | undefined) => void;
}

/** Chooses where a routine posts its results. */
export function ResultsThreadPicker({ bot, value, allowCurrent = false, onChange }: ResultsThreadPickerProps) {
  const id = useId();
  const isCurrent = ({ ownership, threadId }: Task) => ownership !== "automated" && threadId === value;
  const threads = bot?.tasks.filter((task) => canCollectResults(task) || isCurrent(task)) ?? [];
  const folders = bot?.projects ?? [];
  const computer = computerOfRuns(bot, value);
  const isUnavailable = typeof value === "string" && !threads.some(({ threadId }) => threadId === value);
  const chooseDestination = (option: string) => onChange(option === KEEP ? undefined : option === NEW ? null : option);
  return (
    <div>
      <label htmlFor={id} className="mb-1.5 block font-medium">
        {translate("routines.results.label")}
      </label>
      <SelectField
        id={id}
        aria-describedby={`${id}-help`}
        disabled={!bot}
        value={value === null ? NEW : (value ?? KEEP)}
        onChange={({ target }) => chooseDestination(target.value)}
      >
        {allowCurrent && <option value={KEEP}>{translate("routines.results.keep")}</option>}
        <option value={NEW}>{translate("routines.results.new")}</option>
        {isUnavailable && (
          <option value={value} disabled>
            {translate("routines.results.unavailable")}
          </option>
        )}
        {folders.map((folder) => (
          <ThreadGroup
            key={folder.id}
            label={folder.name}
            threads={threads.filter(({ projectId }) => projectId === folder.id)}
          />
        ))}
        <ThreadGroup
          label={translate("folder.none")}
          threads={threads.filter(({ projectId }) => !folders.some((folder) => folder.id === projectId))}
        />
      </SelectField>
      <p id={`${id}-help`} className="mt-1.5 text-ink-secondary text-sm">
        {translate("routines.results.help")}
      </p>
      {computer && (
        <p role="status" className="mt-1.5 text-sm text-warning">
          {translate("routines.results.onComputer", { name: computer })}
        </p>
      )}
    </div>
  );
}

function ThreadGroup({ label, threads }: { readonly label: string; readonly threads: readonly Task[] }) {
  if (threads.length === 0) return null;
  return (
    <optgroup label={label}>
      {threads.map((thread) => (
        <option key={thread.threadId} value={thread.threadId}>
          {threadTitle(thread)}
        </option>
      ))}
    </optgroup>
  );
}
