import { moveCaretToEnd } from "@shared/input/move-caret-to-end";
import { onFirstClick } from "@shared/input/repeated-input";
import { ArrowUp, Square } from "lucide-react";
import { type MouseEvent as ReactMouseEvent, type ReactNode, useEffect, useRef } from "react";
import { type SendDraft, sendDraft, useDraft } from "../state/drafts";
import { runAction, usePageState } from "../state/store";
import { IconButton, TextArea } from "../ui/controls";
import { COLUMN } from "../ui/layout";

interface ComposerProps {
  readonly draftId: string;
  readonly onSend: SendDraft;
  /** Stops the running turn; undefined while none is running. */
  readonly onStop?: () => Promise<unknown>;
  /** Controls below the text field. */
  readonly children: ReactNode;
}

/**
 * The message field. It takes the focus when its chat opens, when the page gets the keyboard focus, and when an option
 * of a select is chosen by mouse. Typing or pasting also focuses it, unless another text field has the focus.
 */
export function Composer({ draftId, onSend, onStop, children }: ComposerProps) {
  const [text, edit] = useDraft(draftId);
  const field = useRef<HTMLTextAreaElement>(null);
  const { route } = usePageState();
  useEffect(() => moveCaretToEnd(field.current), []);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each navigation must rerun it, also to the same chat
  useEffect(() => {
    // Do not take the focus from a dialog or the main page. When they return it, the `focus` listener below focuses the
    // field, but only if no element has the focus. So blur the button that opened the dialog.
    if (document.hasFocus()) field.current?.focus();
    else if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
  }, [route]);
  useEffect(() => {
    const focus = () => document.activeElement === document.body && field.current?.focus();
    const focusForText = ({ key, ctrlKey, metaKey, altKey }: KeyboardEvent) => {
      const isPaste = key === "v" && (ctrlKey || metaKey);
      if (!isPaste && (key.length !== 1 || ctrlKey || metaKey || altKey)) return;
      // Leave a space to the focused element: it presses a button, opens a select or scrolls the chat.
      if (key === " ") focus();
      else if (!document.activeElement?.matches("input, textarea")) field.current?.focus();
    };
    // A select that kept the focus would take the next keys as a choice: End, for example, as "Never ask". A choice in
    // its open list fires `mouseup` with a click count of 0.
    const focusAfterChoice = ({ target, detail: clicks }: MouseEvent) =>
      target instanceof HTMLSelectElement && clicks === 0 && field.current?.focus();
    window.addEventListener("focus", focus);
    window.addEventListener("keydown", focusForText);
    window.addEventListener("mouseup", focusAfterChoice);
    return () => {
      window.removeEventListener("focus", focus);
      window.removeEventListener("keydown", focusForText);
      window.removeEventListener("mouseup", focusAfterChoice);
    };
  }, []);

  const send = () => sendDraft(draftId, onSend);
  // "Send" and "Stop" replace each other. A button that kept the focus would take the user's next space as a click.
  const onButtonClick = (act: () => void) => (click: ReactMouseEvent) => {
    field.current?.focus();
    onFirstClick(act)(click);
  };
  return (
    <div className={`${COLUMN} flex-none pb-4`}>
      <div className="rounded-xl bg-card p-2 shadow-sm outline-focus has-[textarea:focus]:outline">
        <TextArea
          ref={field}
          aria-label="Message"
          placeholder="Tell the agent what to do"
          value={text}
          onChange={(event) => edit(event.target.value)}
          onEnter={send}
          className="block w-full px-1.5 py-1 text-lg outline-none"
        />
        <div className="mt-1 flex flex-wrap items-center gap-1">
          {children}
          {onStop ? (
            <IconButton
              look="raised"
              label="Stop"
              className="ml-auto"
              onClick={onButtonClick(() => runAction(onStop, `stop ${draftId}`))}
            >
              <Square className="size-3 fill-current" />
            </IconButton>
          ) : (
            <IconButton
              look="accent"
              label="Send"
              className="ml-auto"
              disabled={!text.trim()}
              onClick={onButtonClick(send)}
            >
              <ArrowUp />
            </IconButton>
          )}
        </div>
      </div>
    </div>
  );
}
