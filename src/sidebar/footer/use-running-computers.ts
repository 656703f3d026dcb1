import { useCallback, useEffect, useRef, useState } from "react";
import { onComputerAction, sendComputerAction } from "@/lib/computer/computer-actions";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { pollWhileVisible } from "@/lib/polling/poll-while-visible";
import type { RunningComputer } from "@/lib/records/computer";
import { type AppState, useAppStore } from "@/store";

const POLL_MS = 30_000;

export function useRunningComputers() {
  const [computers, setComputers] = useState<readonly RunningComputer[]>([]);
  const [stoppingId, setStoppingId] = useState<string>();
  const activity = useAppStore(activityOf);
  const lastRequest = useRef(0);

  const load = useCallback(async () => {
    const request = ++lastRequest.current;
    // If a poll fails, keep the last known list.
    const response = await fetchLocalApi<{ computers: RunningComputer[] }>("/api/computers/running").catch(() => {});
    if (response && request === lastRequest.current) setComputers(response.computers);
  }, []);

  // biome-ignore lint/correctness/useExhaustiveDependencies: a change of `activity` restarts the polling
  useEffect(() => pollWhileVisible(load, POLL_MS, { immediately: true }), [load, activity]);
  useEffect(() => onComputerAction((result) => setComputers(result.computers)), []);

  async function stop(computer: RunningComputer) {
    setStoppingId(computer.threadId);
    await sendComputerAction(computer, "stop").catch(load);
    setStoppingId(undefined);
  }
  return { computers, stoppingId, stop };
}

/** Changes whenever a computer may have started or gone away: with a turn, a wake or the number of threads. */
function activityOf({ bots, provisioning }: AppState): string {
  const starting = Object.keys(provisioning).filter((id) => provisioning[id]);
  return [...bots.map(({ busy, tasks }) => `${busy}:${tasks.length}`), ...starting].join();
}
