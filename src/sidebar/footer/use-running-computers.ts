import { useEffect, useState } from "react";
import { onComputerAction, sendComputerAction } from "@/lib/computer/computer-actions";
import { LatestValue, useLatestValue } from "@/lib/loading/latest-value";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { showError } from "@/lib/notices/notices";
import { pollWhileVisible } from "@/lib/polling/poll-while-visible";
import type { RunningComputer } from "@/lib/records/computer";
import { type AppState, useAppStore } from "@/store";

const POLL_MS = 30_000;

/** Polls the running cloud computers. If a poll fails, the last known list stays. */
export function useRunningComputers() {
  const [latest] = useState(() => new LatestValue<readonly RunningComputer[]>());
  const [stoppingId, setStoppingId] = useState<string>();
  const activity = useAppStore(computerActivityKey);

  // biome-ignore lint/correctness/useExhaustiveDependencies: a change of `activity` restarts the polling
  useEffect(
    () => pollWhileVisible(() => void latest.load(readComputers), POLL_MS, { immediately: true }),
    [latest, activity],
  );
  useEffect(() => onComputerAction(({ computers }) => latest.set(computers)), [latest]);

  async function stopComputer(computer: RunningComputer) {
    setStoppingId(computer.threadId);
    await sendComputerAction(computer, "stop").catch((error: unknown) => {
      showError(error, { title: `Stop ${computer.botName}'s computer` });
      void latest.load(readComputers);
    });
    setStoppingId(undefined);
  }
  return { computers: useLatestValue(latest).value ?? [], stoppingId, stop: stopComputer };
}

async function readComputers(): Promise<readonly RunningComputer[]> {
  return (await fetchLocalApi<{ computers: readonly RunningComputer[] }>("/api/computers/running")).computers;
}

/**
 * Returns a key that changes whenever a cloud computer may have started or stopped. It contains the busy bots, their
 * numbers of threads, and the computers that are starting.
 */
function computerActivityKey({ bots, provisioning }: AppState): string {
  const starting = Object.keys(provisioning).filter((id) => provisioning[id]);
  return [...bots.map(({ busy, tasks }) => `${busy}:${tasks.length}`), ...starting].join();
}
