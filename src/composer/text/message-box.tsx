import { type ClipboardEvent, type FocusEvent, type KeyboardEvent, type RefObject, use, useState } from "react";
import { hasContent } from "@/lib/drafts/draft";
import { readDraft } from "@/lib/drafts/drafts";
import { useDraft } from "@/lib/drafts/use-draft";
import { isImeComposing } from "@/lib/keyboard/composition";
import { isSendKey, type SendKey } from "@/lib/keyboard/send-key";
import { translate } from "@/lib/language/translate";
import { isWindowBlur } from "@/lib/overlays/focus";
import { useAppStore, useDispatch, useFocusOnOpen } from "@/store";
import { ThreadDirectoryContext } from "@/threads";
import { type Conversation, imagesError } from "../conversation";
import { SuggestionList } from "../suggestions/suggestion-list";
import { useSuggestions } from "../suggestions/use-suggestions";
import { MentionTextarea } from "./mention-textarea";
import { interceptPaste } from "./paste";
import { useDraftField } from "./use-draft-field";
import { useDraftMigration } from "./use-draft-migration";
import { useHighlightText } from "./use-highlight-text";
import { usePeers } from "./use-peers";

export interface MessageBoxProps {
  readonly conversation: Conversation;
  readonly field: RefObject<HTMLTextAreaElement | null>;
  readonly placeholder: string;
  readonly sendKey: SendKey;
  readonly disabled: boolean;
  readonly onSend: () => void;
  readonly onEditLast?: () => void;
  /** Set while dictating. */
  readonly onStopDictation?: () => void;
}

/** The composer's text input, with autocomplete, keyboard shortcuts and paste handling. */
export function MessageBox({
  conversation,
  field,
  placeholder,
  sendKey,
  disabled,
  onSend,
  onEditLast,
  onStopDictation,
}: MessageBoxProps) {
  const { draftId, recipient, name } = conversation;
  const dispatch = useDispatch();
  const engines = useAppStore(({ instances }) => instances);
  const { threads } = use(ThreadDirectoryContext);
  const suggestions = useSuggestions(conversation, field);
  const markedText = useHighlightText(draftId);
  const [isFocused, setFocused] = useState(false);
  const [hasTypedMeanwhile, setTypedMeanwhile] = useState(false);
  // An approval request disables the field, but not while the user is typing, because further letters would be lost.
  // The user still counts as typing after deleting the whole text, because another message may follow.
  const isWriting = (useDraft(draftId, hasContent) || hasTypedMeanwhile) && isFocused;
  // Order matters: move earlier drafts first, because the user may be typing when the bot gets its first thread.
  useDraftMigration(recipient, draftId);
  useDraftField(field, draftId);
  useFocusOnOpen(field);

  function handleComposerKeyDown(event: KeyboardEvent<HTMLTextAreaElement>) {
    if (isImeComposing(event.nativeEvent)) return;
    if (suggestions.handleKeyDown(event)) {
      event.stopPropagation();
    } else if (event.key === "ArrowUp" && onEditLast && !hasContent(readDraft(draftId))) {
      onEditLast();
    } else if (isSendKey(event.nativeEvent, sendKey)) {
      if (!event.repeat) onSend(); // a repeated Enter could send the message into the running turn, or send the draft of another thread
    } else if (event.key === "Escape" && onStopDictation) {
      event.stopPropagation();
      onStopDictation();
    } else return;
    event.preventDefault();
  }
  function handleBlur(event: FocusEvent) {
    suggestions.close();
    if (isWindowBlur(event)) return;
    setFocused(false);
    setTypedMeanwhile(false);
  }
  function handleInput() {
    setTypedMeanwhile(disabled);
    suggestions.refresh(true);
  }
  function handleComposerPaste(event: ClipboardEvent<HTMLTextAreaElement>) {
    const isHandled = interceptPaste(event.clipboardData, {
      field: event.currentTarget,
      draftId,
      imagesError: imagesError(conversation, engines, readDraft(draftId)),
      threads,
      ownerId: recipient.kind === "bot" ? recipient.bot.id : recipient.group.id,
      showError: (message) => dispatch({ type: "error", message }),
    });
    if (isHandled) event.preventDefault();
  }
  return (
    <>
      {suggestions.list && <SuggestionList {...suggestions.list} />}
      <MentionTextarea
        inputRef={field}
        text={markedText}
        peers={usePeers(recipient)}
        everyone={recipient.kind === "group" && !recipient.group.dm}
        className="min-w-24 flex-1 phone:order-first phone:basis-full"
        aria-label={translate("composer.placeholder.bot", { name })}
        placeholder={placeholder}
        disabled={disabled && !isWriting}
        enterKeyHint="enter"
        onInput={handleInput}
        onSelect={() => suggestions.refresh(false)}
        onFocus={() => setFocused(true)}
        onBlur={handleBlur}
        onKeyDown={handleComposerKeyDown}
        onPaste={handleComposerPaste}
        {...suggestions.fieldProps}
      />
    </>
  );
}
