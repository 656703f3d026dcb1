import { type ClipboardEvent, type KeyboardEvent, type RefObject, use } from "react";
import { hasContent } from "@/lib/drafts/draft";
import { readDraft } from "@/lib/drafts/drafts";
import { belongsToComposition } from "@/lib/keyboard/composition";
import { isSendKey, type SendKey } from "@/lib/keyboard/send-key";
import { translate } from "@/lib/language/translate";
import { useAppStore, useDispatch } from "@/store";
import { ThreadDirectoryContext } from "@/threads";
import { type Conversation, takesImages } from "../conversation";
import { SuggestionList } from "../suggestions/suggestion-list";
import { useSuggestions } from "../suggestions/use-suggestions";
import { MentionTextarea } from "./mention-textarea";
import { takePaste } from "./paste";
import { useDraftField } from "./use-draft-field";
import { useEarlierDrafts } from "./use-earlier-drafts";
import { useKeptFocus } from "./use-kept-focus";
import { useMarkedText } from "./use-marked-text";
import { usePeers } from "./use-peers";

export interface MessageBoxProps {
  readonly conversation: Conversation;
  readonly field: RefObject<HTMLTextAreaElement | null>;
  readonly placeholder: string;
  readonly sendKey: SendKey;
  readonly disabled: boolean;
  readonly onSend: () => void;
  /** Opens what the person wrote last, to be written anew. */
  readonly onEditLast?: () => void;
}

/** Where the person writes. Everything that a message needs can be done from its keys. */
export function MessageBox({
  conversation,
  field,
  placeholder,
  sendKey,
  disabled,
  onSend,
  onEditLast,
}: MessageBoxProps) {
  const { draftId, reader, name } = conversation;
  const dispatch = useDispatch();
  const engines = useAppStore(({ instances }) => instances);
  const { threads } = use(ThreadDirectoryContext);
  const suggestions = useSuggestions(conversation, field);
  const markedText = useMarkedText(draftId);
  // In this order: the person may be writing while the bot gets its first thread.
  useEarlierDrafts(reader, draftId);
  useDraftField(field, draftId);
  useKeptFocus(field);

  function answerKey(event: KeyboardEvent<HTMLTextAreaElement>) {
    if (belongsToComposition(event.nativeEvent)) return;
    if (suggestions.answerKey(event)) {
      event.stopPropagation();
    } else if (event.key === "ArrowUp" && onEditLast && !hasContent(readDraft(draftId))) {
      onEditLast();
    } else if (isSendKey(event.nativeEvent, sendKey)) {
      onSend();
    } else return;
    event.preventDefault();
  }
  function paste(event: ClipboardEvent<HTMLTextAreaElement>) {
    const isTaken = takePaste(event.clipboardData, {
      field: event.currentTarget,
      draftId,
      allowsImages: takesImages(conversation, engines, readDraft(draftId)),
      threads,
      ownerId: reader.kind === "bot" ? reader.bot.id : reader.group.id,
      refuse: (message) => dispatch({ type: "error", message }),
    });
    if (isTaken) event.preventDefault();
  }
  return (
    <>
      {suggestions.list && <SuggestionList {...suggestions.list} />}
      <MentionTextarea
        inputRef={field}
        text={markedText}
        peers={usePeers(reader)}
        everyone={reader.kind === "group" && !reader.group.dm}
        className="min-w-0 flex-1 phone:order-first phone:basis-full"
        aria-label={translate("composer.placeholder.bot", { name })}
        placeholder={placeholder}
        disabled={disabled}
        onInput={() => suggestions.look(true)}
        onSelect={() => suggestions.look(false)}
        onBlur={suggestions.close}
        onKeyDown={answerKey}
        onPaste={paste}
        {...suggestions.fieldProps}
      />
    </>
  );
}
