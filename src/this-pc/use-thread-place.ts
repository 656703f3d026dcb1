import type { LocalComputerStatus } from "@shared/bridge/local-computer";
import { ignored } from "@shared/errors/ignored";
import { useState } from "react";
import { isRemoteClient } from "@/lib/bridge/bridge";
import { chooseLocalFolder } from "@/lib/computer/choose-local-folder";
import { describeExecutionTarget, needsWorkingFolder } from "@/lib/computer/execution";
import { useLocalComputerStatus } from "@/lib/computer/this-pc-status";
import { emptyComposerField } from "@/lib/drafts/focus-composer";
import { showError, showNotice } from "@/lib/notices/notices";
import { isFocusLost } from "@/lib/overlays/focus";
import type { ComputerExecution, ExecutionTarget } from "@/lib/records/computer";
import { openThreadId, rememberOpenView, useStore } from "@/store";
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

  /** The thread's id. Waits for a thread that is being created: until then, the bot seems to have no thread. */
  async function findThreadId(): Promise<string> {
    const isBeingCreated = store.state().bots.some(({ id, beforeNewThread }) => id === botId && beforeNewThread);
    return botId && !threadId && isBeingCreated ? store.ensureThread(botId) : threadId;
  }
  function moveTo(target: ExecutionTarget, id = threadId) {
    if (!botId) return;
    // The place is stored per thread, so create one if the bot has none yet.
    if (!id) dispatch({ type: "newTask", botId });
    dispatch({ type: "updateTask", botId, threadId: id, patch: { execution: target } });
  }
  async function chooseFolderOn({ deviceId, deviceName }: LocalComputerStatus, id = threadId) {
    setWork("folder");
    const folder = await chooseLocalFolder(execution?.workingDirectory);
    if (folder && deviceId) moveTo({ target: "computer", deviceId, deviceName, workingDirectory: folder.path }, id);
  }
  /**
   * Offers the folder picker in a notice. Used if the user has left the thread, because opening the picker would
   * interrupt them.
   */
  function offerFolder(thisPc: LocalComputerStatus, id: string) {
    showNotice({
      text: `${thisPc.deviceName} is connected. Choose a folder for the thread that you left.`,
      action: { label: "Choose folder", run: () => void run(() => chooseFolderOn(thisPc, id)) },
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
    const thread = findThreadId();
    thread.catch(ignored("handled below, where `thread` is awaited"));
    if (!status.paired && !(await askToConnectThisPc(status))) return;
    const isStillHere = rememberOpenView(store);
    await run(async () => {
      setWork("connect");
      const id = await thread;
      const thisPc = await connectThisPc();
      // A new pairing can have a new device id.
      if (isHere && execution.workingDirectory && thisPc.deviceId) moveTo({ ...execution, deviceId: thisPc.deviceId });
      else if (isStillHere() || openThreadId(store.state()) === id) await chooseFolderOn(thisPc, id);
      else offerFolder(thisPc, id);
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
