import { moveCaretToEnd } from "@shared/input/move-caret-to-end";
import { type KeyboardEvent, useRef } from "react";
import { z } from "zod";
import { type KeptInput, useKeptInput } from "@/lib/drafts/kept-input";
import { translate } from "@/lib/language/translate";
import { Button, TextArea } from "@/ui";
import { FloatingPanel } from "@/ui/floating-panel";

export interface NotePopoverProps {
  /** The popover's position, in viewport pixels. */
  readonly x: number;
  readonly y: number;
  readonly quote?: string;
  readonly comment: KeptInput<string>;
  readonly onSave: (comment: string) => void;
  readonly onCancel: () => void;
}

const commentText = z.string();

/** The unsaved comment on a message or an image. `subject` identifies it. */
export function useComment(subject: string): KeptInput<string> {
  return useKeptInput(`comment on ${subject}`, "", commentText);
}

/** A popover for commenting on quoted text or on an image region. */
export function NotePopover({ x, y, quote = "", comment, onSave, onCancel }: NotePopoverProps) {
  const field = useRef<HTMLDivElement>(null);
  const written = comment.value.trim();
  const canSave = written !== "" || quote.trim() !== "";

  const save = () => canSave && onSave(written);
  const cancel = () => {
    comment.discard();
    onCancel();
  };
  const handleKeyDown = (event: KeyboardEvent) => {
    if (event.nativeEvent.isComposing) return;
    const isSave = event.key === "Enter" && (event.ctrlKey || event.metaKey);
    if (!isSave && event.key !== "Escape") return;
    event.preventDefault();
    event.stopPropagation();
    if (isSave) save();
    else cancel();
  };

  return (
    <FloatingPanel
      role="dialog"
      aria-label={translate("note.title")}
      data-note-popover=""
      anchor={{ left: x, top: y, width: 0, height: 0 }}
      beside={{ side: "bottom", align: "start", gap: 0 }}
      width={320}
      focus={() => field.current?.querySelector("textarea")}
      // A click outside must not discard a typed comment.
      onClose={() => written === "" && cancel()}
      onKeyDown={handleKeyDown}
      className="grid gap-2.5 p-3"
    >
      {quote !== "" && <p className="line-clamp-3 border-s-2 ps-2.5 text-ink-secondary">{quote}</p>}
      <div ref={field} className="grid">
        <TextArea
          ref={moveCaretToEnd}
          label={translate("note.title")}
          rows={3}
          placeholder={translate("note.placeholder")}
          value={comment.value}
          onChange={({ target }) => comment.change(target.value)}
        />
      </div>
      <div className="flex items-center gap-2">
        <span className="flex-1 text-ink-secondary text-sm">{translate("note.hint")}</span>
        <Button onClick={cancel}>{translate("note.cancel")}</Button>
        <Button variant="accent" disabled={!canSave} onClick={save}>
          {translate("note.add")}
        </Button>
      </div>
    </FloatingPanel>
  );
}
