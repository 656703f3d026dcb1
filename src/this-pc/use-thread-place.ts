import type { LocalComputerStatus } from "@shared/bridge/local-computer";
import { reasonOf } from "@shared/errors/reason";
import { useState } from "react";
import { isRemoteClient } from "@/lib/bridge/bridge";
import { chooseLocalFolder } from "@/lib/computer/choose-local-folder";
import { describeExecutionTarget, needsWorkingFolder } from "@/lib/computer/execution";
import { useLocalComputerStatus } from "@/lib/computer/this-pc-status";
import type { ComputerExecution, ExecutionTarget } from "@/lib/records/computer";
import { useDispatch } from "@/store";
import { askToConnectThisPc, connectThisPc } from "./connect/connect-this-pc";

/** Where a bot's thread works, and the actions that change it. */
export interface ThreadPlace {
  /** Null where this computer cannot be used, and until its status is known. */
  readonly status: LocalComputerStatus | null;
  /** Missing for a thread in the cloud. */
  readonly execution?: ComputerExecution;
  /** Nothing can be sent before a folder is chosen. */
  readonly needsFolder: boolean;
  /** What is in progress. */
  readonly work: "connect" | "folder" | null;
  /** Moves the thread to this computer. Connects it first if need be, and lets the user choose a folder. */
  readonly moveToThisPc: () => Promise<void>;
  readonly chooseFolder: () => Promise<void>;
  readonly moveToCloud: () => void;
}

interface PlacedThread {
  /** Undefined for the thread of a room, which always works in the cloud. */
  readonly botId?: string;
  readonly threadId: string;
  readonly execution?: ComputerExecution;
}

export function useThreadPlace({ botId, threadId, execution }: PlacedThread): ThreadPlace {
  const dispatch = useDispatch();
  const status = useLocalComputerStatus();
  const [work, setWork] = useState<ThreadPlace["work"]>(null);

  function moveTo(target: ExecutionTarget) {
    if (!botId) return;
    // The place is stored per thread, so create one if the bot has none yet.
    if (!threadId) dispatch({ type: "newTask", botId });
    dispatch({ type: "updateTask", botId, threadId, patch: { execution: target } });
  }
  async function chooseFolderOn({ deviceId, deviceName }: LocalComputerStatus) {
    setWork("folder");
    const folder = await chooseLocalFolder(execution?.workingDirectory);
    if (folder && deviceId) moveTo({ target: "computer", deviceId, deviceName, workingDirectory: folder.path });
  }
  async function run(steps: () => Promise<void>) {
    try {
      await steps();
    } catch (error) {
      dispatch({ type: "error", message: reasonOf(error) });
    } finally {
      setWork(null);
    }
  }
  async function moveToThisPc() {
    if (!status || work) return;
    const isHere = execution !== undefined && describeExecutionTarget(execution, status).here;
    // A rejected pairing never connects again by itself.
    if (isHere && status.paired && status.connection !== "rejected") return;
    if (!status.paired && !(await askToConnectThisPc(status))) return;
    await run(async () => {
      setWork("connect");
      const thisPc = await connectThisPc();
      // A new pairing can have a new device id.
      if (isHere && execution.workingDirectory && thisPc.deviceId) moveTo({ ...execution, deviceId: thisPc.deviceId });
      else await chooseFolderOn(thisPc);
    });
  }
  return {
    status,
    execution,
    needsFolder: botId !== undefined && !isRemoteClient() && needsWorkingFolder(execution, status),
    work,
    moveToThisPc,
    async chooseFolder() {
      if (status && !work) await run(() => chooseFolderOn(status));
    },
    moveToCloud() {
      if (execution) moveTo({ target: "cloud" });
    },
  };
}
