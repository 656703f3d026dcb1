import { useState } from "react";
import { effectiveApprovalMode } from "@/lib/approvals/approval-mode";
import type { ApprovalMode } from "@/lib/records/approval";
import type { Bot } from "@/lib/records/bot";
import { taskView } from "@/lib/threads/task-view";
import { useAppStore, useDispatch } from "@/store";
import { ApprovalModeMenu } from "./approval-mode-menu";
import { LocalAutoModeDialog } from "./local-auto-mode-dialog";

/** The approval mode menu for a bot's current thread. The choice applies to that thread only. */
export function ThreadApprovalMode({ bot }: { readonly bot: Bot }) {
  const dispatch = useDispatch();
  const [isWarning, setWarning] = useState(false);
  const { id: botId, threadId, busy, modelSelection, ...level } = taskView(bot);
  const engine = useAppStore(({ instances }) =>
    instances.find(({ instanceId }) => instanceId === modelSelection.instanceId),
  );
  const thread = bot.tasks.find((task) => task.threadId === threadId);
  const awaitedMode = useAppStore(({ bots }) =>
    thread ? undefined : bots.find(({ id }) => id === botId)?.newThreadSettings?.approvalMode,
  );
  if (!engine) return <span className="size-button flex-none" />; // reserves the space until the engines have loaded

  function selectMode(approvalMode: ApprovalMode) {
    // The mode is stored per thread, so create a thread if the bot has none yet.
    if (!threadId) dispatch({ type: "newTask", botId });
    // The thread runs on the user's own computer, where Auto mode controls their mouse and keyboard: warn first.
    if (approvalMode === "auto" && thread?.execution) setWarning(true);
    else dispatch({ type: "updateTask", botId, threadId, patch: { approvalMode } });
  }
  function confirmLocalAuto() {
    setWarning(false);
    dispatch({ type: "updateTask", botId, threadId, patch: { approvalMode: "auto", acknowledgeLocalAuto: true } });
  }
  return (
    <>
      <ApprovalModeMenu
        mode={awaitedMode ?? effectiveApprovalMode(level)}
        engine={engine}
        disabled={busy || (threadId !== "" && !thread)}
        isOnThisPc={thread?.execution !== undefined}
        onSelect={selectMode}
      />
      {isWarning && <LocalAutoModeDialog onCancel={() => setWarning(false)} onConfirm={confirmLocalAuto} />}
    </>
  );
}
