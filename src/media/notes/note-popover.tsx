import { type KeyboardEvent, useRef, useState } from "react";
import { translate } from "@/lib/language/translate";
import { Button, TextArea } from "@/ui";
import { FloatingPanel } from "@/ui/floating-panel";

export interface NotePopoverProps {
  /** The popover's position, in viewport pixels. */
  readonly x: number;
  readonly y: number;
  readonly quote?: string;
  readonly onSave: (comment: string) => void;
  readonly onCancel: () => void;
}

/** A popover for commenting on quoted text or on an image region. */
export function NotePopover({ x, y, quote = "", onSave, onCancel }: NotePopoverProps) {
  const [comment, setComment] = useState("");
  const field = useRef<HTMLDivElement>(null);
  const canSave = comment.trim() !== "" || quote.trim() !== "";

  const save = () => canSave && onSave(comment.trim());
  const handleKeyDown = (event: KeyboardEvent) => {
    if (event.nativeEvent.isComposing) return;
    const isSave = event.key === "Enter" && (event.ctrlKey || event.metaKey);
    if (!isSave && event.key !== "Escape") return;
    event.preventDefault();
    event.stopPropagation();
    if (isSave) save();
    else onCancel();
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
      onClose={() => comment.trim() === "" && onCancel()}
      onKeyDown={handleKeyDown}
      className="grid gap-2.5 p-3"
    >
      {quote !== "" && <p className="line-clamp-3 border-s-2 ps-2.5 text-ink-secondary">{quote}</p>}
      <div ref={field} className="grid">
        <TextArea
          label={translate("note.title")}
          rows={3}
          placeholder={translate("note.placeholder")}
          value={comment}
          onChange={({ target }) => setComment(target.value)}
        />
      </div>
      <div className="flex items-center gap-2">
        <span className="flex-1 text-ink-secondary text-sm">{translate("note.hint")}</span>
        <Button onClick={onCancel}>{translate("note.cancel")}</Button>
        <Button variant="accent" disabled={!canSave} onClick={save}>
          {translate("note.add")}
        </Button>
      </div>
    </FloatingPanel>
  );
}
