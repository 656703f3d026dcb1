import { ArrowUp } from "lucide-react";
import { type KeyboardEvent, useEffect, useRef } from "react";
import { PendingApprovals, ThreadApprovalMode } from "@/agent-requests";
import { shownApprovals } from "@/lib/approvals/approval-request";
import { botDraftId } from "@/lib/drafts/draft";
import { editDraft, moveDraft, subscribeDraft } from "@/lib/drafts/drafts";
import { removeOutboxItem, restoreSentMessage, sendOffDraft } from "@/lib/drafts/outbox";
import { useDraft } from "@/lib/drafts/use-draft";
import { belongsToComposition } from "@/lib/keyboard/composition";
import { translate } from "@/lib/language/translate";
import { currentLayoutClass } from "@/lib/layout/layout-class";
import { isFocusLost } from "@/lib/overlays/focus";
import type { Bot } from "@/lib/records/bot";
import { useDispatch } from "@/store";
import { IconButton } from "@/ui";
import { classNames } from "@/ui/class-names";

/** Where the person writes to a bot. What stands there waits in its thread until it is sent. */
export function Composer({ bot }: { readonly bot: Bot }) {
  const { id: botId, threadId, name } = bot;
  const dispatch = useDispatch();
  const draftId = botDraftId(botId, threadId);
  // What is written to a bot that has no thread yet belongs to the first one that it gets.
  const firstDraftId = botDraftId(botId, "");
  const text = useDraft(draftId, (draft) => draft.text);
  useEffect(() => {
    if (!threadId) return;
    const move = () => moveDraft(firstDraftId, draftId);
    move();
    return subscribeDraft(firstDraftId, move);
  }, [threadId, firstDraftId, draftId]);

  function write(next: string) {
    editDraft(draftId, { text: next });
  }
  function send() {
    if (!text.trim()) return;
    const sent = sendOffDraft(draftId, threadId, text);
    const { sendId } = sent.item;
    dispatch({
      type: "send",
      botId,
      threadId,
      text,
      sendId,
      onSent: () => removeOutboxItem(draftId, sendId),
      onError: () => restoreSentMessage(sent),
    });
  }
  function sendOnEnter(event: KeyboardEvent) {
    if (event.key !== "Enter" || event.shiftKey || belongsToComposition(event.nativeEvent)) return;
    event.preventDefault();
    send();
  }

  const approvals = shownApprovals(bot);
  const isAsked = approvals.length > 0;
  const field = useRef<HTMLTextAreaElement>(null);
  const wasAsked = useRef(isAsked);
  useEffect(() => {
    // On the phone, focus would bring up the keyboard.
    const givesBack = wasAsked.current && !isAsked && currentLayoutClass() !== "phone";
    if (givesBack && isFocusLost()) field.current?.focus();
    wasAsked.current = isAsked;
  }, [isAsked]);

  const placeholder = isAsked
    ? translate("composer.placeholder.approval")
    : translate("composer.placeholder.bot", { name });
  return (
    <div className="rounded-xl bg-card p-1.5 shadow-sm inset-ring inset-ring-hairline">
      <PendingApprovals
        approvals={approvals}
        threadId={threadId}
        requester={name}
        onCancelTurn={() => dispatch({ type: "interrupt", botId, threadId })}
      />
      <div className={classNames("flex items-end gap-1", isAsked && "border-t pt-1.5")}>
        <ThreadApprovalMode bot={bot} />
        <textarea
          ref={field}
          rows={1}
          value={text}
          disabled={isAsked}
          aria-label={placeholder}
          placeholder={placeholder}
          onChange={(event) => write(event.target.value)}
          onKeyDown={sendOnEnter}
          className="field-sizing-content max-h-52 min-w-0 flex-1 resize-none bg-transparent px-2 py-[calc((var(--spacing-button)-1.25rem)/2)] text-lg leading-5 outline-none"
        />
        {text.trim() && !isAsked && (
          <IconButton
            icon={<ArrowUp />}
            label={translate("chat.send")}
            variant="accent"
            size="large"
            className="rounded-md"
            onClick={send}
          />
        )}
      </div>
    </div>
  );
}
