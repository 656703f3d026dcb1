import { GoalRunCard } from "@/chat/rows/goal-run-card";
import type { GoalRun, GoalRunMessage } from "@/lib/records/message";
import { Specimen } from "./specimen";

const RUNS: readonly GoalRun[] = [
  { status: "working", detail: "Milo builds the first page.", turnCount: 2 },
  { status: "completed", detail: "The page is online.", turnCount: 5 },
  { status: "needs-input", detail: "Which of the two headlines do you prefer?", turnCount: 3 },
  { status: "blocked", turnCount: 3 },
  { status: "limit-reached", turnCount: 5 },
  { status: "paused", turnCount: 2 },
  { status: "stopped", turnCount: 1 },
  { status: "failed", detail: "The web server did not start.", turnCount: 4 },
];

export function GoalRuns() {
  return (
    <Specimen name="GoalRunCard">
      {RUNS.map((run) => {
        const goalRun = { goal: "Publish the launch page", maxTurns: 5, coordinatorName: "Juno", ...run };
        const message: GoalRunMessage = { id: run.status, kind: "goal.run", role: "bot", at: 0, goalRun };
        return <GoalRunCard key={run.status} message={message} />;
      })}
    </Specimen>
  );
}
