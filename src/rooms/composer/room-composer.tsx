import { withAsciiAt } from "@shared/rooms/mentions";
import { ArrowUp, AtSign, Users } from "lucide-react";
import { type KeyboardEvent, useEffect, useEffectEvent, useId, useLayoutEffect, useRef, useState } from "react";
import { editDraft, readDraft } from "@/lib/drafts/drafts";
import { useDraft } from "@/lib/drafts/use-draft";
import { isImeComposing } from "@/lib/keyboard/composition";
import { replaceRangeAsTyped } from "@/lib/keyboard/replace-range-as-typed";
import { hasTouchKeyboard, isSendKey, type SendKey, sendKeyLabel, useSendKey } from "@/lib/keyboard/send-key";
import { translate } from "@/lib/language/translate";
import { useFocusOnOpen } from "@/store";
import { IconButton, PersonOrBotAvatar } from "@/ui";
import { classNames } from "@/ui/class-names";
import type { RoomParticipants } from "../people/room-participants";
import type { RoomSender } from "../view/use-room-actions";
import {
  buildMentionSuggestions,
  insertMention,
  type MentionSuggestion,
  roomMentionQueryAt,
  type SuggestionGroup,
} from "./mention-suggestions";

export interface RoomComposerProps {
  /** Identifies the unsent text, which survives leaving the room. */
  readonly draftId: string;
  readonly placeholder: string;
  readonly roomName: string;
  /** The id of the bot that the room belongs to. */
  readonly projectId: string;
  readonly participants: RoomParticipants;
  /** Sends the messages. The caller must show its errors. */
  readonly sender: RoomSender;
  readonly onSend: () => void;
  /** Whether a thread is open beside the room. Its message box then takes the focus instead of the room's. */
  readonly isThreadOpen?: boolean;
}

const GROUP_TITLES = { members: "rooms.inThisRoom", agents: "rooms.agents", people: "rooms.people" } as const;

/** The message box of a room or thread, with suggestions for mentions. */
export function RoomComposer(props: RoomComposerProps) {
  const { draftId, placeholder, roomName, projectId, participants, sender, onSend, isThreadOpen } = props;
  const { isSending } = sender;
  const field = useRef<HTMLTextAreaElement>(null);
  const listId = useId();
  const sendKey = useSendKey();
  const draftText = useDraft(draftId, (draft) => draft.text);
  /** The text that is being sent. It stays in the draft, before what the user types meanwhile, until it has arrived. */
  const [sent, setSent] = useState("");
  const text = isSending && sent ? withoutSent(draftText, sent) : draftText;
  /** Set if the user pressed Enter while another message was being sent. The text is sent when that message arrives. */
  const nextSend = useRef<"waiting" | "due">(undefined);
  const [caret, setCaret] = useState(text.length);
  /** The position of the mention whose suggestions were closed. */
  const [dismissed, setDismissed] = useState<number>();
  const [chosen, setChosen] = useState({ mention: "", index: 0 });
  const newCaret = useRef<number | undefined>(text.length); // the browser puts the caret before the text of a new field
  useLayoutEffect(() => {
    if (newCaret.current === undefined) return;
    field.current?.setSelectionRange(newCaret.current, newCaret.current);
    newCaret.current = undefined;
  });
  useFocusOnOpen(field, !isThreadOpen);
  const sendNext = useEffectEvent(() => {
    const isDue = nextSend.current === "due";
    nextSend.current = undefined;
    if (isDue) sendDraft();
  });
  useEffect(() => {
    if (!isSending) sendNext();
  }, [isSending]);

  const typed = roomMentionQueryAt(text, caret);
  const mention = typed && typed.start !== dismissed ? typed : undefined;
  const botName = participants.bots.find(({ id }) => id === projectId)?.name;
  const groups = mention
    ? buildMentionSuggestions(mention.query, { ...participants, roomName, projectId, botName })
    : [];
  const suggestions = groups.flatMap(({ items }) => items);
  const mentionKey = mention ? `${mention.start} ${mention.query}` : "";
  const index = chosen.mention === mentionKey ? chosen.index : 0;
  const highlightSuggestion = (next: number) => setChosen({ mention: mentionKey, index: next });

  function updateText(next: string, caretAt: number) {
    setCaret(caretAt);
    nextSend.current = undefined;
    if (dismissed !== undefined && withAsciiAt(next)[dismissed] !== "@") setDismissed(undefined);
    editDraft(draftId, { text: text === draftText ? next : [sent, next].filter(Boolean).join("\n") });
  }
  function writeAndFocus([next, caretAt]: readonly [string, number]) {
    updateText(next, caretAt);
    newCaret.current = caretAt;
    field.current?.focus();
  }
  function insertSuggestion({ insert }: MentionSuggestion) {
    if (!mention || !field.current) return;
    const [next, caretAt] = insertMention(text, caret, mention.start, insert);
    const end = text.length - (next.length - caretAt);
    replaceRangeAsTyped(field.current, next.slice(mention.start, caretAt), mention.start, end);
  }
  function startMention() {
    setDismissed(undefined);
    const sign = /\S$/.test(text.slice(0, caret)) ? " @" : "@";
    if (field.current) replaceRangeAsTyped(field.current, sign, caret, caret);
  }
  function sendDraft() {
    const message = text.trim();
    // The message waits in the field. Text that is typed meanwhile must start on a line of its own.
    if (isSending && message) writeAndFocus([`${message}\n`, message.length + 1]);
    if (isSending) nextSend.current = "waiting";
    if (!message || isSending) return;
    onSend();
    setSent(text);
    setCaret(0);
    setDismissed(undefined);
    void sender.send(message, () => {
      // A changed draft stays: the user may have reopened the room and continued the text.
      editDraft(draftId, { text: withoutSent(readDraft(draftId).text, text) });
      if (nextSend.current) nextSend.current = "due";
    });
  }
  function handleKeyDown(event: KeyboardEvent) {
    if (isImeComposing(event.nativeEvent)) return;
    const suggestion = suggestions[index];
    const step = { ArrowDown: 1, ArrowUp: -1 }[event.key];
    if (mention && event.key === "Escape") {
      event.stopPropagation();
      setDismissed(mention.start);
    } else if (suggestion && step) highlightSuggestion((index + step + suggestions.length) % suggestions.length);
    else if (suggestion && ((event.key === "Enter" && !event.shiftKey) || event.key === "Tab"))
      insertSuggestion(suggestion);
    else if (!isSendKey(event.nativeEvent, sendKey)) return;
    else if (!event.repeat) sendDraft();
    event.preventDefault();
  }
  return (
    <div className="relative rounded-xl bg-card p-1.5 shadow-sm inset-ring inset-ring-hairline">
      {mention && (
        <SuggestionPopup
          id={listId}
          groups={groups}
          chosen={suggestions[index]}
          participants={participants}
          onPoint={(suggestion) => highlightSuggestion(suggestions.indexOf(suggestion))}
          onPick={insertSuggestion}
        />
      )}
      {/* On the phone, the text gets its own line above the buttons. */}
      <div className="flex items-end gap-0.5 phone:flex-wrap">
        <IconButton icon={<AtSign />} label={translate("rooms.mentionSomeone")} size="large" onClick={startMention} />
        <textarea
          ref={field}
          rows={1}
          aria-label={placeholder}
          placeholder={placeholder}
          value={text}
          enterKeyHint="enter"
          role="combobox"
          aria-autocomplete="list"
          aria-expanded={mention !== undefined}
          aria-controls={mention && listId}
          aria-activedescendant={mention && suggestions.length > 0 ? `${listId}-${index}` : undefined}
          className="field-sizing-content max-h-55 min-w-0 flex-1 resize-none bg-transparent px-2 py-[calc((var(--spacing-button)-1lh)/2)] text-lg leading-5 outline-none placeholder-shown:truncate phone:order-first phone:basis-full"
          onChange={({ target }) => updateText(target.value, target.selectionStart)}
          onSelect={({ currentTarget }) => setCaret(currentTarget.selectionStart)}
          onKeyDown={handleKeyDown}
        />
        <IconButton
          icon={<ArrowUp />}
          label={translate("rooms.send")}
          hint={hasTouchKeyboard() ? undefined : sendHint(sendKey)}
          variant="accent"
          size="large"
          className="ms-auto rounded-md"
          disabled={!text.trim()}
          busy={isSending}
          onClick={() => {
            sendDraft();
            field.current?.focus();
          }}
        />
      </div>
    </div>
  );
}

function sendHint(sendKey: SendKey): string {
  const send = translate("rooms.send");
  return sendKey === "enter" ? `${send} · ${translate("rooms.newLineHint")}` : `${send} (${sendKeyLabel(sendKey)})`;
}

/** Removes a sent text from the start of the draft, and the line break after it. */
function withoutSent(draft: string, sent: string): string {
  if (draft === sent) return "";
  return draft.startsWith(`${sent}\n`) ? draft.slice(sent.length + 1) : draft;
}

interface SuggestionPopupProps {
  readonly id: string;
  readonly groups: readonly SuggestionGroup[];
  readonly chosen: MentionSuggestion | undefined;
  readonly participants: RoomParticipants;
  readonly onPoint: (suggestion: MentionSuggestion) => void;
  readonly onPick: (suggestion: MentionSuggestion) => void;
}

function SuggestionPopup({ id, groups, chosen, participants, onPoint, onPick }: SuggestionPopupProps) {
  const list = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: scrolls to the option that has just been chosen
  useEffect(() => {
    list.current?.querySelector('[aria-selected="true"]')?.scrollIntoView({ block: "nearest" });
  }, [chosen?.key]);
  const all = groups.flatMap(({ items }) => items);
  return (
    <div
      ref={list}
      id={id}
      role="listbox"
      aria-label={translate("rooms.mentionSuggestions")}
      className="absolute inset-x-0 bottom-full z-10 mb-2 max-h-[min(20rem,45dvh,100dvh-100%-2rem)] overflow-y-auto overscroll-contain rounded-lg bg-card p-1 shadow-md"
    >
      {groups.length === 0 && <p className="px-2 py-1.5 text-ink-secondary">{translate("rooms.noMatches")}</p>}
      {groups.map(({ key, items }) => (
        // biome-ignore lint/a11y/useSemanticElements: a fieldset is meant for form fields
        <div key={key} role="group" aria-label={translate(GROUP_TITLES[key])}>
          <div aria-hidden="true" className="px-2 pt-1.5 pb-1 font-medium text-ink-secondary text-xs">
            {translate(GROUP_TITLES[key])}
          </div>
          {items.map((suggestion) => (
            // biome-ignore lint/a11y/useKeyWithClickEvents: the message box keeps focus and handles the keys
            <div
              key={suggestion.key}
              id={`${id}-${all.indexOf(suggestion)}`}
              role="option"
              tabIndex={-1}
              aria-selected={suggestion.key === chosen?.key}
              className={classNames(
                "flex min-h-9 cursor-default items-center gap-2.25 rounded-sm px-2 phone:min-h-11",
                suggestion.key === chosen?.key && "bg-raised",
              )}
              onPointerMove={() => onPoint(suggestion)}
              onPointerDown={(event) => event.preventDefault()}
              onClick={() => onPick(suggestion)}
            >
              <SuggestionIcon suggestion={suggestion} participants={participants} />
              <span dir="auto" className="truncate">
                {suggestion.title}
              </span>
              <span className="min-w-0 flex-1 truncate text-ink-secondary text-sm">{suggestion.detail}</span>
            </div>
          ))}
        </div>
      ))}
    </div>
  );
}

function SuggestionIcon({
  suggestion: { kind, title, projectId },
  participants,
}: Pick<SuggestionPopupProps, "participants"> & { readonly suggestion: MentionSuggestion }) {
  if (kind === "everyone") {
    return (
      <span className="grid size-6 flex-none place-items-center text-ink-secondary">
        <Users />
      </span>
    );
  }
  return (
    <PersonOrBotAvatar kind={kind} label={title} bot={participants.bots.find(({ id }) => id === projectId)} size={24} />
  );
}
