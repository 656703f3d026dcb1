import { TriangleAlert, X } from "lucide-react";
import { useEffect } from "react";
import type { OutboxItem } from "@/lib/drafts/draft";
import { useOpenPages } from "@/lib/drafts/open-pages";
import { isAwaitedHere, removeOutboxItem, unsentMessages } from "@/lib/drafts/outbox";
import { useDraft } from "@/lib/drafts/use-draft";
import { translate } from "@/lib/language/translate";
import { Button, IconButton } from "@/ui";
import type { Conversation } from "../conversation";

export interface UnsentMessagesProps {
  readonly conversation: Conversation;
  readonly onRetry: (item: OutboxItem) => void;
}

/** Lists messages that failed to send after the user had started a new draft, with Retry and Dismiss buttons. */
export function UnsentMessages({ conversation: { draftId, messages }, onRetry }: UnsentMessagesProps) {
  const outbox = useDraft(draftId, (draft) => draft.outbox);
  // Another window may still be sending its items.
  const openPages = useOpenPages(outbox.flatMap((item) => (!isAwaitedHere(item) && item.awaitedBy) || []));
  const settled = outbox.filter(({ awaitedBy = "" }) => !openPages.includes(awaitedBy));
  const { unsent, arrived } = unsentMessages(settled, messages);
  const arrivedIds = arrived.map(({ sendId }) => sendId).join(" ");
  useEffect(() => {
    if (arrivedIds) for (const sendId of arrivedIds.split(" ")) removeOutboxItem(draftId, sendId);
  }, [draftId, arrivedIds]);

  return unsent.map((item) => (
    <div
      key={item.sendId}
      role="status"
      className="mb-1 flex items-center gap-2 rounded-md bg-danger-tint py-1 ps-2.5 pe-1"
    >
      <TriangleAlert className="text-danger" />
      <span title={item.text} className="min-w-0 flex-1 truncate">
        {translate("composer.failed.notSent", {
          text: item.text.trim() || translate("composer.failed.attachment"),
        })}
      </span>
      <Button variant="plain" onClick={() => onRetry(item)}>
        {translate("chat.retry")}
      </Button>
      <IconButton
        icon={<X />}
        label={translate("composer.failed.dismissAria")}
        hint={translate("composer.failed.dismiss")}
        onClick={() => removeOutboxItem(draftId, item.sendId)}
      />
    </div>
  ));
}
