import { translate } from "@/lib/language/translate";
import type { RoutineRunMessage } from "@/lib/records/message";
import type { RoutineRun, RunStatus } from "@/lib/records/routine";
import { RUN_TEXT_MAX, type RunTone, runText } from "@/lib/routines/run-status";
import { shortDateTime } from "@/lib/time/recency";
import { ownsThread, useAppStore, useStore } from "@/store";
import { Button, Disclosure, LongText, Spinner } from "@/ui";
import { classNames } from "@/ui/class-names";
import { TONE_TEXT } from "@/ui/tone";
import { useChatThread } from "../chat-thread";

interface RunBadge {
  readonly label: string;
  readonly tone: RunTone;
}

const RUN_STATUS_BADGES: Readonly<Record<RunStatus, RunBadge>> = {
  queued: { label: "Queued", tone: "secondary" },
  running: { label: "Running", tone: "accent" },
  waiting: { label: "Waiting", tone: "warning" },
  completed: { label: "Completed", tone: "secondary" },
  failed: { label: "Failed", tone: "danger" },
  cancelled: { label: "Cancelled", tone: "secondary" },
  missed: { label: "Missed", tone: "danger" },
};

const GOAL_STATUS_BADGES: Readonly<Record<NonNullable<RoutineRun["goalStatus"]>, RunBadge>> = {
  completed: RUN_STATUS_BADGES.completed,
  "needs-input": { label: "Needs your input", tone: "warning" },
  blocked: { label: "Blocked", tone: "danger" },
  "limit-reached": { label: "Turn limit reached", tone: "warning" },
  paused: { label: "Paused", tone: "warning" },
  stopped: { label: "Stopped", tone: "secondary" },
  failed: RUN_STATUS_BADGES.failed,
};

/** A routine's run in the transcript, with a button that opens the thread it worked in, if that still exists. */
export function RoutineRunRow({ message }: { readonly message: RoutineRunMessage }) {
  const { botId } = useChatThread();
  const store = useStore();
  const threadId = message.routineRun?.executionThreadId;
  const isKnown = useAppStore(({ bots }) => threadId !== undefined && bots.some((bot) => ownsThread(bot, threadId)));
  const open = isKnown && threadId ? () => store.selectThread({ botId, threadId }) : undefined;
  return <RoutineRunCard message={message} onOpen={open} />;
}

export interface RoutineRunCardProps {
  readonly message: RoutineRunMessage;
  readonly onOpen?: (() => void) | undefined;
}

export function RoutineRunCard({ message: { routineRun: run, text = "", at }, onOpen }: RoutineRunCardProps) {
  if (!run) return runText(text) && <p className="wrap-anywhere text-lg">{runText(text)}</p>;
  const { routineName: name, goalStatus, status, executionThreadId } = run;
  const badge = badgeOf(run);
  const dueAt = run.scheduledFor || at;
  const isFailure = status === "failed" || status === "missed";
  const report = (isFailure ? run.error || run.summary : run.summary || run.error) ?? "";
  const isLong = status === "completed" && (run.summary ?? "").length > RUN_TEXT_MAX;
  const needsInput = goalStatus === "needs-input";
  const action = needsInput ? "Review" : "Open run";
  return (
    <section
      aria-label={`${name} routine run: ${badge.label}`}
      className="flex w-full min-w-0 flex-col gap-2 rounded-lg bg-card p-3 inset-ring inset-ring-hairline"
    >
      <div className="flex items-baseline gap-3">
        <h3 className="min-w-0 flex-1 truncate font-medium">{name}</h3>
        <p
          aria-live="polite"
          className={classNames("flex flex-none items-center gap-1.5 font-medium text-sm", TONE_TEXT[badge.tone])}
        >
          {status === "running" && !goalStatus && <Spinner className="size-3.5" />}
          {badge.label}
        </p>
      </div>
      <time dateTime={new Date(dueAt).toISOString()} className="text-ink-secondary text-sm">
        {shortDateTime(dueAt)}
      </time>
      {runText(report) && <p className="wrap-anywhere">{runText(report)}</p>}
      {isLong && (
        <Disclosure label={translate("routines.results.showReport")}>
          <LongText
            text={run.summary ?? ""}
            className="max-h-80 overflow-y-auto rounded-md bg-inset px-3 py-2 text-sm"
          />
        </Disclosure>
      )}
      {onOpen && executionThreadId && (
        <Button
          aria-label={`${action} for ${name}`}
          className={classNames("self-start", needsInput && TONE_TEXT.warning)}
          onClick={onOpen}
        >
          {action}
        </Button>
      )}
    </section>
  );
}

function badgeOf({ goalStatus, status, deferredAt }: RoutineRun): RunBadge {
  if (goalStatus) return GOAL_STATUS_BADGES[goalStatus];
  if (status === "queued" && deferredAt) return { label: "Deferred: target busy", tone: "warning" };
  return RUN_STATUS_BADGES[status];
}
