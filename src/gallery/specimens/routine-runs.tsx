import { RoutineRunCard } from "@/chat/routines/routine-run-card";
import type { RoutineRunMessage } from "@/lib/records/message";
import type { RoutineRun } from "@/lib/records/routine";
import { Specimen } from "./specimen";

const RUN: RoutineRun = {
  id: "run",
  routineId: "digest",
  routineName: "Morning digest",
  prompt: "",
  target: "bot",
  botId: "ledger",
  runOn: "cloud",
  status: "completed",
  manual: false,
  scheduledFor: Date.now(),
  createdAt: Date.now(),
  executionThreadId: "thread",
};

const RUNS: readonly Partial<RoutineRun>[] = [
  { status: "running" },
  { summary: `Three suppliers raised their prices. ${"Here is what changed since yesterday. ".repeat(12)}` },
  { status: "failed", error: "The mail server did not respond." },
  { status: "completed", goalStatus: "needs-input", summary: "Which of the two offers should I accept?" },
  { status: "queued", deferredAt: Date.now() },
];

export function RoutineRuns() {
  return (
    <Specimen name="RoutineRunCard">
      {RUNS.map((fields, index) => {
        const routineRun = { ...RUN, ...fields };
        const message: RoutineRunMessage = { id: `${index}`, kind: "routine.run", role: "bot", at: 0, routineRun };
        return <RoutineRunCard key={message.id} message={message} onOpen={() => {}} />;
      })}
    </Specimen>
  );
}
