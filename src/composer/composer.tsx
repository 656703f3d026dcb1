import { type ReactNode, useRef } from "react";
import { PendingApprovalBanner } from "@/agent-requests";
import { useDraftForNotes } from "@/lib/attachments/add-note";
import { appendPastedText, type PasteAttachment } from "@/lib/attachments/paste";
import { setAttachNotice, useAttachNotice } from "@/lib/drafts/attaching";
import { editDraft, readDraft } from "@/lib/drafts/drafts";
import { focusComposerEnd } from "@/lib/drafts/focus-composer";
import { clearReply } from "@/lib/drafts/reply-target";
import { useDraft } from "@/lib/drafts/use-draft";
import { translate } from "@/lib/language/translate";
import { haptic } from "@/lib/phone/haptic";
import type { Bot } from "@/lib/records/bot";
import type { Group } from "@/lib/records/group";
import { useAppStore, useDispatch } from "@/store";
import { useThreadPlace } from "@/this-pc";
import { classNames } from "@/ui/class-names";
import { attachToDraft, removeAttachment } from "./attachments/attach-to-draft";
import { AttachmentTray } from "./attachments/attachment-tray";
import { useFileDrop } from "./attachments/use-file-drop";
import { conversationOf, imagesError, type Recipient } from "./conversation";
import { EntryRow } from "./entry-row";
import { ReplyToBar } from "./reply/reply-to-bar";
import { resendOutboxItem } from "./send/send-message";
import { UnsentMessages } from "./send/unsent-messages";
import { DictationProblem } from "./speech/dictation-problem";
import { useSpeech } from "./speech/use-speech";
import { useRestoreFieldFocus } from "./text/use-restore-field-focus";
import { NeedsFolderLine } from "./turn/needs-folder-line";
import { TurnTools } from "./turn/turn-tools";
import { useQueue } from "./turn/use-queue";

export type ComposerProps = BotComposerProps | GroupComposerProps;

interface BotComposerProps {
  readonly bot: Bot;
  /** Undefined while editing is not possible. */
  readonly onEditLast?: () => void;
  /** The phone's button that starts a call, shown while the draft is empty. */
  readonly live?: ReactNode;
}

interface GroupComposerProps {
  readonly group: Group;
  readonly members: readonly Bot[];
  /** Disables input until the room is set up. */
  readonly locked?: boolean;
}

/** The message input for a bot or a room. Unsent text is persisted as a draft per thread. */
export function Composer(props: ComposerProps) {
  const dispatch = useDispatch();
  const engines = useAppStore(({ instances }) => instances);
  const conversation = conversationOf(recipientOf(props), engines);
  const { recipient, draftId, threadId, name, messages, approvals, workerName } = conversation;
  const frame = useRef<HTMLDivElement>(null);
  const field = useRef<HTMLTextAreaElement>(null);
  const attachments = useDraft(draftId, (draft) => draft.attachments);
  const replyToId = useDraft(draftId, (draft) => draft.replyToId);
  const replyTo = replyToId && messages.find(({ id }) => id === replyToId);
  const notice = useAttachNotice(draftId);
  useDraftForNotes(draftId);

  const place = useThreadPlace({
    botId: recipient.kind === "bot" ? recipient.bot.id : undefined,
    threadId,
    execution: conversation.execution,
  });
  const queue = useQueue(conversation);
  const speech = useSpeech(conversation);
  const hasApprovals = approvals.length > 0;
  useRestoreFieldFocus(frame, field, hasApprovals || conversation.isLocked);

  function attachFiles(files: readonly File[]) {
    const refusal = imagesError(conversation, engines, readDraft(draftId));
    void attachToDraft(draftId, files, { imagesError: refusal, execution: conversation.execution });
  }
  const isDragging = useFileDrop(attachFiles);

  function insertPastedText(paste: PasteAttachment) {
    const draft = readDraft(draftId);
    const others = draft.attachments.filter(({ id }) => id !== paste.id);
    editDraft(draftId, { text: appendPastedText(draft.text, paste.text), attachments: others });
    focusComposerEnd();
  }
  function stopTurn() {
    haptic();
    if (recipient.kind === "bot") dispatch({ type: "interrupt", botId: recipient.bot.id, threadId });
    else dispatch({ type: "interruptGroup", groupId: recipient.group.id, threadId });
  }
  return (
    <div ref={frame} data-composer-drop="" className="relative min-w-0">
      <NeedsFolderLine name={name} place={place} />
      <DictationProblem problem={speech.dictation.problem} />
      <UnsentMessages
        conversation={conversation}
        onRetry={(item) => resendOutboxItem({ conversation, engines, dispatch }, item)}
      />
      <div data-tour="composer" className="rounded-xl bg-card p-1.5 shadow-sm inset-ring inset-ring-hairline">
        <PendingApprovalBanner
          approvals={approvals}
          messages={messages}
          threadId={threadId}
          requester={workerName}
          onCancelTurn={stopTurn}
        />
        <div className={classNames(hasApprovals && "border-t pt-1.5")}>
          {replyTo && <ReplyToBar message={replyTo} fallbackName={name} onClear={() => clearReply(draftId)} />}
          <AttachmentTray
            attachments={attachments}
            notice={notice}
            onDismissNotice={() => setAttachNotice(draftId, null)}
            onRemove={(attachment) => removeAttachment(draftId, attachment)}
            onInsert={insertPastedText}
          />
          <TurnTools conversation={conversation} queue={queue} place={place} />
          <EntryRow
            conversation={conversation}
            engines={engines}
            queue={queue}
            place={place}
            speech={speech}
            field={field}
            onAttach={attachFiles}
            onStop={stopTurn}
            onEditLast={"bot" in props ? props.onEditLast : undefined}
            live={"bot" in props ? props.live : undefined}
          />
        </div>
      </div>
      {isDragging && (
        <div className="pointer-events-none absolute inset-0 z-20 grid place-items-center rounded-xl bg-accent-tint font-medium inset-ring-2 inset-ring-accent">
          {translate("composer.drop")}
        </div>
      )}
    </div>
  );
}

function recipientOf(props: ComposerProps): Recipient {
  if ("bot" in props) return { kind: "bot", bot: props.bot };
  return { kind: "group", group: props.group, members: props.members, isLocked: props.locked ?? false };
}
