import { moveCaretToEnd } from "@shared/input/move-caret-to-end";
import { onFirstClick } from "@shared/input/repeated-input";
import { ArrowUp, Square } from "lucide-react";
import { type MouseEvent, type KeyboardEvent as ReactKeyboardEvent, type ReactNode, useEffect, useRef } from "react";
import { type SendDraft, sendDraft, useDraft } from "../state/drafts";
import { runAction, usePageState } from "../state/store";
import { IconButton } from "../ui/controls";
import { COLUMN } from "../ui/layout";

interface ComposerProps {
  readonly draftId: string;
  readonly onSend: SendDraft;
  /** Stops the running turn; undefined while none is running. */
  readonly onStop?: () => Promise<unknown>;
  /** Controls below the text field. */
  readonly children: ReactNode;
}

/** What the user may have used last before typing a message: the choice of a mode, or a reply to copy from it. */
const TAKES_NO_TEXT = "select, [role=log], [role=log] :not(input)";

/**
 * The message field. It takes the focus when its chat opens and when the page gets the keyboard focus. Typing also
 * focuses it while a select, a reply or no element has the focus, for example because a clicked button has disappeared.
 */
export function Composer({ draftId, onSend, onStop, children }: ComposerProps) {
  const [text, edit] = useDraft(draftId);
  const field = useRef<HTMLTextAreaElement>(null);
  const { route } = usePageState();
  useEffect(() => moveCaretToEnd(field.current), []);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each navigation must rerun it, also to the same chat
  useEffect(() => {
    // Do not take the focus from a dialog or the main page. But blur the button that opened the dialog, which would
    // otherwise get the focus back: the listener below then focuses the field.
    if (document.hasFocus()) field.current?.focus();
    else if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
  }, [route]);
  useEffect(() => {
    const focus = () => document.activeElement === document.body && field.current?.focus();
    const focusForText = ({ key, ctrlKey, metaKey, altKey }: KeyboardEvent) => {
      if (key.length !== 1 || ctrlKey || metaKey || altKey) return;
      // A select would take the first letters as a choice, such as "Never ask". A space opens it, or scrolls the chat.
      if (key !== " " && document.activeElement?.matches(TAKES_NO_TEXT)) field.current?.focus();
      else focus();
    };
    window.addEventListener("focus", focus);
    window.addEventListener("keydown", focusForText);
    return () => {
      window.removeEventListener("focus", focus);
      window.removeEventListener("keydown", focusForText);
    };
  }, []);

  const send = () => sendDraft(draftId, onSend);
  // "Send" and "Stop" replace each other. A button that kept the focus would take the user's next space as a click.
  const onButtonClick = (act: () => void) => (click: MouseEvent) => {
    field.current?.focus();
    onFirstClick(act)(click);
  };
  function sendOnEnter(event: ReactKeyboardEvent) {
    if (event.key !== "Enter" || event.shiftKey || event.nativeEvent.isComposing) return;
    event.preventDefault();
    send();
  }
  return (
    <div className={`${COLUMN} flex-none pb-4`}>
      <div className="rounded-xl bg-card p-2 shadow-sm outline-focus has-[textarea:focus]:outline">
        <textarea
          ref={field}
          aria-label="Message"
          placeholder="Tell the agent what to do"
          value={text}
          onChange={(event) => edit(event.target.value)}
          onKeyDown={sendOnEnter}
          className="field-sizing-content block max-h-60 w-full resize-none px-1.5 py-1 text-lg outline-none placeholder:text-ink-secondary"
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
