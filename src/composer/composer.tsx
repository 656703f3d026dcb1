import { useRef } from "react";
import { PendingApprovals } from "@/agent-requests";
import { useAddNoteListener } from "@/lib/attachments/add-note";
import { type PasteAttachment, withPastedText } from "@/lib/attachments/paste";
import { setAttachNotice, useAttachNotice } from "@/lib/drafts/attaching";
import { addDraftAttachments, editDraft, readDraft } from "@/lib/drafts/drafts";
import { focusComposerEnd } from "@/lib/drafts/focus-composer";
import { clearReply } from "@/lib/drafts/reply-target";
import { useDraft } from "@/lib/drafts/use-draft";
import { haptic } from "@/lib/phone/haptic";
import type { Bot } from "@/lib/records/bot";
import type { Group } from "@/lib/records/group";
import { useAppStore, useDispatch } from "@/store";
import { classNames } from "@/ui/class-names";
import { attachToDraft, removeAttachment } from "./attachments/attach-to-draft";
import { AttachmentTray } from "./attachments/attachment-tray";
import { useFileDrop } from "./attachments/use-file-drop";
import { conversationOf, type Reader, takesImages } from "./conversation";
import { EntryRow } from "./entry-row";
import { ReplyToBar } from "./reply/reply-to-bar";
import { resendMessage } from "./send/send-message";
import { UnsentMessages } from "./send/unsent-messages";
import { useReturningFocus } from "./text/use-returning-focus";
import { TurnTools } from "./turn/turn-tools";
import { useQueue } from "./turn/use-queue";

export type ComposerProps = BotComposerProps | GroupComposerProps;

interface BotComposerProps {
  readonly bot: Bot;
  /** Opens what the person wrote last, to be written anew; missing while that is not possible. */
  readonly onEditLast?: () => void;
}

interface GroupComposerProps {
  readonly group: Group;
  readonly members: readonly Bot[];
  /** The room is not set up yet. */
  readonly locked?: boolean;
}

/** Where the person writes to a bot, or to the bots of a room. What stands there waits in its thread until it is sent. */
export function Composer(props: ComposerProps) {
  const dispatch = useDispatch();
  const engines = useAppStore(({ instances }) => instances);
  const conversation = conversationOf(readerOf(props), engines);
  const { reader, draftId, threadId, name, messages, approvals, workerName } = conversation;
  const frame = useRef<HTMLDivElement>(null);
  const field = useRef<HTMLTextAreaElement>(null);
  const attachments = useDraft(draftId, (draft) => draft.attachments);
  const replyToId = useDraft(draftId, (draft) => draft.replyToId);
  const replyTo = replyToId && messages.find(({ id }) => id === replyToId);
  const notice = useAttachNotice(draftId);
  useAddNoteListener((note) => addDraftAttachments(draftId, [note]));

  const queue = useQueue(conversation);
  const isAsked = approvals.length > 0;
  useReturningFocus(frame, field, isAsked);

  function attach(files: readonly File[]) {
    const allowsImages = takesImages(conversation, engines, readDraft(draftId));
    void attachToDraft(draftId, files, { allowsImages, execution: conversation.execution });
  }
  const isDragging = useFileDrop(attach);

  function insert(paste: PasteAttachment) {
    const draft = readDraft(draftId);
    const others = draft.attachments.filter(({ id }) => id !== paste.id);
    editDraft(draftId, { text: withPastedText(draft.text, paste.text), attachments: others });
    focusComposerEnd();
  }
  function stop() {
    haptic();
    if (reader.kind === "bot") dispatch({ type: "interrupt", botId: reader.bot.id, threadId });
    else dispatch({ type: "interruptGroup", groupId: reader.group.id, threadId });
  }
  return (
    <div ref={frame} data-composer-drop="" className="relative min-w-0">
      <UnsentMessages
        conversation={conversation}
        onRetry={(item) => resendMessage({ conversation, engines, dispatch }, item)}
      />
      <div data-tour="composer" className="rounded-xl bg-card p-1.5 shadow-sm inset-ring inset-ring-hairline">
        <PendingApprovals approvals={approvals} threadId={threadId} requester={workerName} onCancelTurn={stop} />
        <div className={classNames(isAsked && "border-t pt-1.5")}>
          {replyTo && <ReplyToBar message={replyTo} fallbackName={name} onClear={() => clearReply(draftId)} />}
          <AttachmentTray
            attachments={attachments}
            notice={notice}
            onDismissNotice={() => setAttachNotice(draftId, null)}
            onRemove={(attachment) => removeAttachment(draftId, attachment)}
            onInsert={insert}
          />
          <TurnTools conversation={conversation} queue={queue} />
          <EntryRow
            conversation={conversation}
            engines={engines}
            queue={queue}
            field={field}
            onAttach={attach}
            onStop={stop}
            onEditLast={"bot" in props ? props.onEditLast : undefined}
          />
        </div>
      </div>
      {isDragging && (
        <div className="pointer-events-none absolute inset-0 z-20 grid place-items-center rounded-xl bg-accent-tint font-medium inset-ring-2 inset-ring-accent">
          Drop here to attach
        </div>
      )}
    </div>
  );
}

function readerOf(props: ComposerProps): Reader {
  if ("bot" in props) return { kind: "bot", bot: props.bot };
  return { kind: "group", group: props.group, members: props.members, isLocked: props.locked ?? false };
}
