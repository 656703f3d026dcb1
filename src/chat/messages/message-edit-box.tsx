import { moveCaretToEnd } from "@shared/input/move-caret-to-end";
import { type KeyboardEvent, useEffect, useEffectEvent, useRef, useState } from "react";
import { emptyComposerField, isComposerField } from "@/lib/drafts/focus-composer";
import { isImeComposing } from "@/lib/keyboard/composition";
import { isSendKey } from "@/lib/keyboard/send-key";
import { translate } from "@/lib/language/translate";
import { focusFirstOf, isFocusLost } from "@/lib/overlays/focus";
import { Button, TextArea } from "@/ui";

export interface MessageEditBoxProps {
  readonly text: string;
  readonly takesFocus: boolean;
  readonly isSending: boolean;
  readonly onChange: (text: string) => void;
  readonly onSubmit: (text: string) => void;
  readonly onCancel: () => void;
}

/** The text box for editing a sent message. The send key submits and Escape cancels. */
export function MessageEditBox({ text, takesFocus, isSending, onChange, onSubmit, onCancel }: MessageEditBoxProps) {
  const [rows] = useState(() => Math.min(10, Math.max(2, text.split("\n").length)));
  const box = useRef<HTMLDivElement>(null);
  const takeFocus = useEffectEvent(() => {
    const field = takesFocus && box.current?.querySelector("textarea");
    if (!field) return;
    field.focus();
    moveCaretToEnd(field);
  });
  useEffect(() => {
    const previous = document.activeElement;
    takeFocus();
    return () => {
      if (isFocusLost()) focusFirstOf([isComposerField(previous) ? previous : emptyComposerField()]);
    };
  }, []);

  const submit = () => text.trim() && onSubmit(text.trim());
  function handleKeyDown(event: KeyboardEvent) {
    if (isSending || isImeComposing(event.nativeEvent)) return;
    if (event.key !== "Escape" && !isSendKey(event.nativeEvent)) return;
    event.preventDefault();
    if (event.key === "Escape") onCancel();
    else submit();
  }
  return (
    <div
      ref={box}
      data-sending-edit={isSending ? "" : undefined}
      className="flex w-full max-w-140 flex-col gap-2 self-end"
    >
      <TextArea
        label={translate("chat.editMessage")}
        value={text}
        readOnly={isSending}
        onChange={(event) => onChange(event.target.value)}
        onKeyDown={handleKeyDown}
        rows={rows}
        className="text-lg"
      />
      <div className="flex justify-end gap-2">
        <Button disabled={isSending} onClick={onCancel}>
          {translate("common.cancel")}
        </Button>
        <Button variant="accent" busy={isSending} disabled={!text.trim()} onClick={submit}>
          {translate("chat.send")}
        </Button>
      </div>
    </div>
  );
}
