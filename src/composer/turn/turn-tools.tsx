import { desktopBridge, isRemoteClient } from "@/lib/bridge/bridge";
import { describeExecutionTarget } from "@/lib/computer/execution";
import { hasContent } from "@/lib/drafts/draft";
import { useDraft } from "@/lib/drafts/use-draft";
import { useIsPhoneLayout } from "@/lib/layout/layout-class";
import { activeBranch } from "@/lib/threads/active-branch";
import { ThreadLocationMenu, type ThreadPlace } from "@/this-pc";
import type { Conversation } from "../conversation";
import { QueuedMessages } from "./queued-messages";
import { QuickSteers } from "./quick-steers";
import { ScreenPeek } from "./screen-peek";
import type { Queue } from "./use-queue";

export interface TurnToolsProps {
  readonly conversation: Conversation;
  readonly queue: Queue;
  readonly place: ThreadPlace;
}

/** The area above the input: queued messages, screen peek, quick steers and the thread's location. */
export function TurnTools({ conversation, queue, place }: TurnToolsProps) {
  const { recipient, threadId, draftId, sending, approvals, workerName, execution } = conversation;
  const hasDraft = useDraft(draftId, hasContent);
  const isPhone = useIsPhoneLayout();
  const isWorking = sending !== "starts";
  const hasLocalComputer = desktopBridge()?.localComputer !== undefined;
  const isElsewhere =
    execution !== undefined &&
    (place.status ? !describeExecutionTarget(execution, place.status).here : !hasLocalComputer);
  const offersSteers = sending === "steers" && !hasDraft && approvals.length === 0;
  return (
    <>
      <QueuedMessages
        queue={queue}
        workingName={isWorking ? workerName : undefined}
        steers={recipient.kind === "bot" ? "all" : "next"}
        interrupts={sending !== "steers"}
      />
      {recipient.kind === "bot" && (
        <>
          {isElsewhere && isWorking && (
            <ScreenPeek messages={activeBranch(recipient.bot)} deviceName={execution.deviceName} />
          )}
          {offersSteers && (isElsewhere || (isPhone && !hasLocalComputer)) && (
            <QuickSteers botId={recipient.bot.id} threadId={threadId} hasScreen={isElsewhere} />
          )}
          {!isRemoteClient() && <ThreadLocationMenu botId={recipient.bot.id} place={place} disabled={isWorking} />}
        </>
      )}
    </>
  );
}
