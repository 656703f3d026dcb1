import { MessageSquarePlus } from "lucide-react";
import { useEffect, useEffectEvent, useRef, useState } from "react";
import { noteAdderForOpenDraft } from "@/lib/attachments/add-note";
import { noteAttachment } from "@/lib/attachments/note";
import { focusComposerEnd } from "@/lib/drafts/focus-composer";
import { translate } from "@/lib/language/translate";
import { isPageCovered } from "@/lib/overlays/layers";
import type { ChatMessage } from "@/lib/records/message";
import { formatClockTime } from "@/lib/time/clock-time";
import { NotePopover, useComment } from "@/media";
import { Button } from "@/ui";
import { LayerPortal } from "@/ui/layer";
import { focusThreadIfFocusLost } from "../column/thread-focus";
import { copiedQuote, type SelectedText, selectedText } from "./selected-text";

export interface SelectionNoteProps {
  readonly messages: readonly ChatMessage[];
  readonly botName: string;
}

/** Shows a Comment button next to text selected in a reply. The comment is attached to the next message. */
export function SelectionNote({ messages, botName }: SelectionNoteProps) {
  const [selected, setSelected] = useState<SelectedText>();
  const [isWriting, setWriting] = useState(false);
  const comment = useComment(selected?.messageId ?? "");
  const offer = useRef<HTMLDivElement>(null);

  const readSelection = useEffectEvent(() => !isWriting && setSelected(selectedText()));
  const hideOfferIfOutside = useEffectEvent((target: EventTarget | null) => {
    if (!isWriting && !(target instanceof Node && offer.current?.contains(target))) setSelected(undefined);
  });
  useEffect(() => {
    // Wait for the next frame: the selection is only final after the event.
    const scheduleRead = () => requestAnimationFrame(() => readSelection());
    const handleMouseDown = ({ target }: MouseEvent) => hideOfferIfOutside(target);
    document.addEventListener("mouseup", scheduleRead);
    document.addEventListener("keyup", scheduleRead);
    document.addEventListener("mousedown", handleMouseDown);
    return () => {
      document.removeEventListener("mouseup", scheduleRead);
      document.removeEventListener("keyup", scheduleRead);
      document.removeEventListener("mousedown", handleMouseDown);
    };
  }, []);
  const isOffered = selected !== undefined && !isWriting;
  useEffect(() => {
    if (!isOffered) return undefined;
    const listeners = new AbortController();
    const first = { capture: true, signal: listeners.signal };
    let wasReached = false;
    // The button is in a portal, last in the tab order, so send the first Tab press straight to it.
    const reachByTab = (event: KeyboardEvent) => {
      if (wasReached || event.key !== "Tab" || event.shiftKey || isPageCovered()) return;
      wasReached = true;
      event.preventDefault();
      offer.current?.querySelector("button")?.focus();
    };
    document.addEventListener("keydown", reachByTab, first);
    document.addEventListener("scroll", () => readSelection(), first);
    return () => listeners.abort();
  }, [isOffered]);
  if (!selected) return null;

  function closeComment() {
    focusThreadIfFocusLost();
    setWriting(false);
    setSelected(undefined);
  }
  function addQuoteToDraft(written: string, { quote, messageId }: SelectedText) {
    const message = messages.find(({ id }) => id === messageId);
    const source = message
      ? translate("note.sourceReply", { name: botName, time: formatClockTime(message.at) })
      : translate("note.sourceReplyNoTime", { name: botName });
    noteAdderForOpenDraft()(noteAttachment({ comment: written, quote, source }));
    comment.discard();
    document.getSelection()?.removeAllRanges();
    closeComment();
    focusComposerEnd();
  }
  const { right, top, quote } = selected;
  if (isWriting) {
    return (
      <NotePopover
        x={right - 160}
        y={top + 24}
        quote={quote}
        onCancel={closeComment}
        comment={comment}
        onSave={(written) => addQuoteToDraft(written, selected)}
      />
    );
  }
  return (
    <LayerPortal>
      <div
        ref={offer}
        className="fixed left-0 z-50 rounded-md bg-card shadow-md"
        // The percentage is the button's own width, which depends on the language.
        style={{ translate: `min(${right + 6}px, 100vw - 100% - 8px)`, top: Math.max(8, top - 34) }}
      >
        <Button
          variant="plain"
          icon={<MessageSquarePlus className="size-3.5" />}
          onMouseDown={(event) => event.preventDefault()} // keeps the selection
          onClick={() => {
            setSelected({ ...selected, quote: copiedQuote() || quote });
            setWriting(true);
          }}
        >
          {translate("note.comment")}
        </Button>
      </div>
    </LayerPortal>
  );
}
