import { desktopBridge } from "@/lib/bridge/bridge";
import { hasContent } from "@/lib/drafts/draft";
import { useDraft } from "@/lib/drafts/use-draft";
import { useIsPhoneLayout } from "@/lib/layout/layout-class";
import { activeBranch } from "@/lib/threads/active-branch";
import type { Conversation } from "../conversation";
import { QueuedMessages } from "./queued-messages";
import { QuickSteers } from "./quick-steers";
import { ScreenPeek } from "./screen-peek";
import { ThreadPlace } from "./thread-place";
import type { Queue } from "./use-queue";

/** Where the thread works, and what reaches into the running turn. */
export function TurnTools({ conversation, queue }: { readonly conversation: Conversation; readonly queue: Queue }) {
  const { reader, threadId, draftId, sending, approvals, workerName, execution } = conversation;
  const isFilled = useDraft(draftId, hasContent);
  const isPhone = useIsPhoneLayout();
  const isWorking = sending !== "answers";
  const hasOwnComputer = desktopBridge()?.localComputer !== undefined;
  const isElsewhere = execution !== undefined && !hasOwnComputer;
  const offersSteers = sending === "steers" && !isFilled && approvals.length === 0;
  return (
    <>
      <QueuedMessages
        queue={queue}
        workingName={isWorking ? workerName : undefined}
        steers={reader.kind === "bot" ? "all" : "next"}
        interrupts={sending !== "steers"}
      />
      {reader.kind === "bot" && (
        <>
          {isElsewhere && isWorking && (
            <ScreenPeek messages={activeBranch(reader.bot)} deviceName={execution.deviceName} />
          )}
          {offersSteers && (isElsewhere || (isPhone && !hasOwnComputer)) && (
            <QuickSteers botId={reader.bot.id} threadId={threadId} hasScreen={isElsewhere} />
          )}
          {execution && <ThreadPlace execution={execution} />}
        </>
      )}
    </>
  );
}
