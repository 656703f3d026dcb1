import { expect, test } from "vitest";
import type { RoutineRun, RunStatus } from "@/lib/records/routine";
import { allThreadEntries } from "@/lib/threads/thread-entries";
import { fakeBot, fakeTask } from "@/store/fake-backend";
import { collectNeedsYou, NEEDS_YOU_WINDOW_MS, needsYouCount } from "./needs-you";

const NOW = 10 * NEEDS_YOU_WINDOW_MS;

function approvalRequest(id: string, at: number) {
  const card = { title: "", subtitle: "", options: [], requestId: id, tool: "bash" };
  return { id, role: "bot", kind: "options", at, card } as const;
}

function routineRun(id: string, status: RunStatus, scheduledFor: number, seenAt?: number): RoutineRun {
  const work = { prompt: "", target: "bot", botId: "b1", runOn: "cloud" } as const;
  return { id, routineId: "r", routineName: id, manual: false, createdAt: 0, status, scheduledFor, seenAt, ...work };
}

test("collects approvals, failed runs and waiting threads, each thread once", () => {
  const waiting = { activity: "waiting-on-you" } as const;
  const bots = [
    fakeBot("b1", {
      messages: [
        approvalRequest("old", NOW - NEEDS_YOU_WINDOW_MS),
        approvalRequest("new", NOW - NEEDS_YOU_WINDOW_MS + 1),
      ],
      tasks: [fakeTask("b1-t1", waiting), fakeTask("b1-t2", waiting)],
    }),
    fakeBot("b2", { hidden: true, messages: [approvalRequest("hidden", NOW)], tasks: [fakeTask("b2-t1", waiting)] }),
  ];
  const runs = [
    routineRun("failed", "failed", NOW + 1),
    routineRun("seen", "failed", NOW, NOW),
    routineRun("done", "completed", NOW),
    routineRun("long ago", "missed", NOW - 7 * NEEDS_YOU_WINDOW_MS),
  ];
  const inbox = collectNeedsYou(bots, runs, allThreadEntries({ bots, groups: [], pendingQueued: {} }), NOW);
  expect(inbox.approvals.map(({ pending }) => pending.id)).toEqual(["new"]);
  expect(inbox.failedRuns.map(({ id }) => id)).toEqual(["failed"]);
  expect(inbox.waiting.map(({ task }) => task.threadId)).toEqual(["b1-t2"]);
  expect(needsYouCount(inbox)).toBe(3);
});
