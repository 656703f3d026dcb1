import type { LocalComputerStatus } from "@shared/bridge/local-computer";
import { useState } from "react";
import { isRemoteClient } from "@/lib/bridge/bridge";
import { chooseLocalFolder } from "@/lib/computer/choose-local-folder";
import { describeExecutionTarget, needsWorkingFolder } from "@/lib/computer/execution";
import { useLocalComputerStatus } from "@/lib/computer/this-pc-status";
import { emptyComposerField } from "@/lib/drafts/focus-composer";
import { showError, showNotice } from "@/lib/notices/notices";
import { isFocusLost } from "@/lib/overlays/focus";
import type { ComputerExecution, ExecutionTarget } from "@/lib/records/computer";
import { rememberOpenView, useStore } from "@/store";
import { askToConnectThisPc, connectThisPc } from "./connect/connect-this-pc";

/** Where a bot's thread works, and the actions that change it. */
export interface ThreadPlace {
  /** Null where this computer cannot be used, and until its status is known. */
  readonly status: LocalComputerStatus | null;
  /** Missing for a thread in the cloud. */
  readonly execution?: ComputerExecution;
  /** Whether the user must choose a folder before anything can be sent. */
  readonly needsFolder: boolean;
  /** The operation in progress. */
  readonly work: "connect" | "folder" | null;
  /** Moves the thread to this computer. Connects it first if necessary, and lets the user choose a folder. */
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
  const store = useStore();
  const { dispatch } = store;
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
  /**
   * Offers the folder picker in a notice. Used if the user has left the thread, because opening the picker would
   * interrupt them.
   */
  function offerFolder(thisPc: LocalComputerStatus) {
    showNotice({
      text: `${thisPc.deviceName} is connected. Choose a folder for the thread that you left.`,
      action: { label: "Choose folder", run: () => void run(() => chooseFolderOn(thisPc)) },
    });
  }
  async function run(steps: () => Promise<void>) {
    try {
      await steps();
    } catch (error) {
      showError(error, { title: "This PC" });
    } finally {
      setWork(null);
      if (isFocusLost()) emptyComposerField()?.focus(); // the chip that had the focus was disabled meanwhile
    }
  }
  async function moveToThisPc() {
    if (!status || work) return;
    const isHere = execution !== undefined && describeExecutionTarget(execution, status).here;
    // A rejected pairing never connects again by itself.
    if (isHere && status.paired && status.connection !== "rejected") return;
    if (!status.paired && !(await askToConnectThisPc(status))) return;
    const isStillHere = rememberOpenView(store);
    await run(async () => {
      setWork("connect");
      const thisPc = await connectThisPc();
      // A new pairing can have a new device id.
      if (isHere && execution.workingDirectory && thisPc.deviceId) moveTo({ ...execution, deviceId: thisPc.deviceId });
      else if (isStillHere()) await chooseFolderOn(thisPc);
      else offerFolder(thisPc);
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
