import { MessageSquarePlus } from "lucide-react";
import { useEffect, useEffectEvent, useRef, useState } from "react";
import { addNote } from "@/lib/attachments/add-note";
import { noteAttachment } from "@/lib/attachments/note";
import { focusComposerEnd } from "@/lib/drafts/focus-composer";
import { translate } from "@/lib/language/translate";
import { isPageCovered } from "@/lib/overlays/layers";
import type { ChatMessage } from "@/lib/records/message";
import { formatClockTime } from "@/lib/time/clock-time";
import { NotePopover } from "@/media";
import { Button } from "@/ui";
import { OverPage } from "@/ui/layer";
import { focusThreadWhenLost } from "../column/thread-focus";
import { type MarkedWords, markedWords } from "./marked-words";

export interface SelectionNoteProps {
  readonly messages: readonly ChatMessage[];
  readonly botName: string;
}

/** Offers to comment on words that the person has marked in a reply. The comment goes with the next message. */
export function SelectionNote({ messages, botName }: SelectionNoteProps) {
  const [marked, setMarked] = useState<MarkedWords>();
  const [isWriting, setWriting] = useState(false);
  const offer = useRef<HTMLDivElement>(null);

  const look = useEffectEvent(() => !isWriting && setMarked(markedWords()));
  const leave = useEffectEvent((target: EventTarget | null) => {
    if (!isWriting && !(target instanceof Node && offer.current?.contains(target))) setMarked(undefined);
  });
  useEffect(() => {
    // The selection is settled only after the event.
    const lookSoon = () => requestAnimationFrame(() => look());
    const answerPress = ({ target }: MouseEvent) => leave(target);
    document.addEventListener("mouseup", lookSoon);
    document.addEventListener("keyup", lookSoon);
    document.addEventListener("mousedown", answerPress);
    return () => {
      document.removeEventListener("mouseup", lookSoon);
      document.removeEventListener("keyup", lookSoon);
      document.removeEventListener("mousedown", answerPress);
    };
  }, []);
  const isOffered = marked !== undefined && !isWriting;
  useEffect(() => {
    if (!isOffered) return undefined;
    const ending = new AbortController();
    const first = { capture: true, signal: ending.signal };
    let wasReached = false;
    // The offer lies over the page, behind everything else in the order of Tab.
    const reachByTab = (event: KeyboardEvent) => {
      if (wasReached || event.key !== "Tab" || event.shiftKey || isPageCovered()) return;
      wasReached = true;
      event.preventDefault();
      offer.current?.querySelector("button")?.focus();
    };
    document.addEventListener("keydown", reachByTab, first);
    document.addEventListener("scroll", () => look(), first);
    return () => ending.abort();
  }, [isOffered]);
  if (!marked) return null;

  function end() {
    focusThreadWhenLost();
    setWriting(false);
    setMarked(undefined);
  }
  function save(comment: string, { quote, messageId }: MarkedWords) {
    const message = messages.find(({ id }) => id === messageId);
    const source = message
      ? translate("note.sourceReply", { name: botName, time: formatClockTime(message.at) })
      : translate("note.sourceReplyNoTime", { name: botName });
    addNote(noteAttachment({ comment, quote, source }));
    document.getSelection()?.removeAllRanges();
    end();
    focusComposerEnd();
  }
  const { right, top, quote } = marked;
  if (isWriting) {
    return (
      <NotePopover
        x={right - 160}
        y={top + 24}
        quote={quote}
        onCancel={end}
        onSave={(comment) => save(comment, marked)}
      />
    );
  }
  return (
    <OverPage>
      <div
        ref={offer}
        className="fixed z-50 rounded-md bg-card shadow-md"
        style={{ left: Math.min(right + 6, innerWidth - 120), top: Math.max(8, top - 34) }}
      >
        <Button
          variant="plain"
          icon={<MessageSquarePlus className="size-3.5" />}
          onMouseDown={(event) => event.preventDefault()} // it would take the marks away
          onClick={() => setWriting(true)}
        >
          {translate("note.comment")}
        </Button>
      </div>
    </OverPage>
  );
}
