import { CircleAlert, CircleCheck, CirclePause, CircleStop, CircleX } from "lucide-react";
import type { ReactNode } from "react";
import type { GoalRun, GoalRunMessage } from "@/lib/records/message";
import { Spinner } from "@/ui";
import { classNames } from "@/ui/class-names";

type GoalStatus = GoalRun["status"];

const GOAL_CARD_TEXT_LIMIT = 280;
const TITLE_LIMIT = 180;

interface StatusStyle {
  readonly label: string;
  readonly className: string;
  readonly icon: ReactNode;
}

const PAUSED = { className: "text-warning", icon: <CirclePause /> };

const GOAL_STATUS_STYLES: Readonly<Record<GoalStatus, StatusStyle>> = {
  working: { label: "Working", className: "text-accent-text", icon: <Spinner /> },
  completed: { label: "Completed", className: "text-success", icon: <CircleCheck /> },
  "needs-input": { label: "Needs your input", className: "text-warning", icon: <CircleAlert /> },
  blocked: { label: "Blocked", ...PAUSED },
  "limit-reached": { label: "Turn limit reached", ...PAUSED },
  paused: { label: "Paused", ...PAUSED },
  stopped: { label: "Stopped", className: "text-ink-secondary", icon: <CircleStop /> },
  failed: { label: "Failed", className: "text-danger", icon: <CircleX /> },
};

/** A goal that the bots of a group chat work on, with its status. */
export function GoalRunCard({ message: { text = "", goalRun } }: { readonly message: GoalRunMessage }) {
  if (!goalRun) {
    const line = clipLine(text, GOAL_CARD_TEXT_LIMIT);
    return line && <p className="max-w-140 rounded-lg border px-3.5 py-2.5">{line}</p>;
  }
  const { status, goal = "", detail = "", coordinatorName } = goalRun;
  const { label, className, icon } = GOAL_STATUS_STYLES[status];
  return (
    <section aria-label={`Goal run: ${label}`} className="flex w-full max-w-140 gap-3 rounded-lg border px-3.5 py-3">
      <span className={classNames("flex-none pt-0.5", className)}>{icon}</span>
      <div className="min-w-0 flex-1">
        <div className="flex items-baseline gap-3">
          <p className="min-w-0 flex-1 font-medium">{clipLine(goal, TITLE_LIMIT) || "Group goal"}</p>
          <p role="status" className={classNames("flex-none font-medium text-sm", className)}>
            {label}
          </p>
        </div>
        <p className="mt-1 line-clamp-2 text-ink-secondary empty:hidden">{clipLine(detail, GOAL_CARD_TEXT_LIMIT)}</p>
        <p className="mt-1.5 text-ink-secondary text-sm">
          {coordinatorName && `${coordinatorName} coordinating · `}
          {progressOf(goalRun)}
        </p>
      </div>
    </section>
  );
}

function progressOf({ status, turnCount = 0, maxTurns = 0 }: GoalRun): string {
  if (status === "working") return `Turn ${Math.min(turnCount + 1, maxTurns)} of ${maxTurns}`;
  return `${turnCount} ${turnCount === 1 ? "turn" : "turns"}`;
}

function clipLine(text: string, limit: number): string {
  const line = text.replace(/\s+/g, " ").trim();
  return line.length <= limit ? line : `${line.slice(0, limit - 1).trimEnd()}…`;
}
