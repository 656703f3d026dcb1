import { ArrowUp, ListPlus, Paperclip, Square } from "lucide-react";
import { type ReactNode, type RefObject, use, useState } from "react";
import { ThreadApprovalMode } from "@/agent-requests";
import { useIsAttaching } from "@/lib/drafts/attaching";
import { hasContent } from "@/lib/drafts/draft";
import { readDraft } from "@/lib/drafts/drafts";
import { useDraft } from "@/lib/drafts/use-draft";
import { hasTouchKeyboard, sendKeyLabel, useSendKey } from "@/lib/keyboard/send-key";
import { translate } from "@/lib/language/translate";
import { useIsPhoneLayout } from "@/lib/layout/layout-class";
import type { EngineInstance } from "@/lib/records/engine-instance";
import { taskView } from "@/lib/threads/task-view";
import { useDispatch } from "@/store";
import type { ThreadPlace } from "@/this-pc";
import { ThreadDirectoryContext } from "@/threads";
import { IconButton, useFilePicker } from "@/ui";
import { ClickShield } from "@/ui/click-shield";
import { type Conversation, placeholderOf } from "./conversation";
import { EffortControl } from "./effort/effort-control";
import { sendDraft } from "./send/send-message";
import { SpeechButtons } from "./speech/speech-buttons";
import type { Speech } from "./speech/use-speech";
import { MessageBox } from "./text/message-box";
import type { Queue } from "./turn/use-queue";

export interface EntryRowProps {
  readonly conversation: Conversation;
  readonly engines: readonly EngineInstance[];
  readonly queue: Queue;
  readonly place: ThreadPlace;
  readonly speech: Speech;
  readonly field: RefObject<HTMLTextAreaElement | null>;
  readonly onAttach: (files: readonly File[]) => void;
  readonly onStop: () => void;
  readonly onEditLast?: () => void;
  readonly live?: ReactNode;
}

/** The composer's main row: attach and approval buttons, the text input, and the stop, effort and send buttons. */
export function EntryRow(props: EntryRowProps) {
  const { conversation, engines, queue, place, speech, field, onAttach, onStop, onEditLast, live } = props;
  const { recipient, draftId, sending, isLocked, approvals } = conversation;
  const dispatch = useDispatch();
  const { threads } = use(ThreadDirectoryContext);
  const [openPicker, picker] = useFilePicker(attachPicked, { multiple: true });
  const hasDraft = useDraft(draftId, hasContent);
  const channelMode = useDraft(draftId, (draft) => draft.channelMode);
  const isUploading = useIsAttaching(draftId);
  const sendKey = useSendKey();
  const isPhone = useIsPhoneLayout();
  const [hasSent, setHasSent] = useState(false);
  const isDisabled = isLocked || approvals.length > 0;
  const isTranscribing = speech.dictation.status === "transcribing";
  const bot = recipient.kind === "bot" ? taskView(recipient.bot) : undefined;

  function handleSend() {
    if (isTranscribing) return; // the message would lack the dictated words
    if (place.needsFolder) void place.chooseFolder();
    else if (speech.dictation.status === "listening") speech.dictation.stop();
    else if (!hasContent(readDraft(draftId)) && speech.voiceMessage.state === "recording") speech.voiceMessage.finish();
    else if (!hasContent(readDraft(draftId)) && queue.steerWindowOpen()) queue.steer?.();
    else sendDraft({ conversation, engines, threads, dispatch });
  }
  function attachPicked(files: readonly File[]) {
    field.current?.focus();
    onAttach(files);
  }
  return (
    // On the phone, the text input gets its own line above the buttons. Elsewhere, the last buttons wrap if they would
    // leave the input too little space, as in a narrow window with a large font.
    <div className="flex flex-wrap items-end gap-0.5">
      {!isLocked && (
        <>
          {picker}
          <IconButton icon={<Paperclip />} label={translate("composer.attach")} size="large" onClick={openPicker} />
          {bot && <ThreadApprovalMode bot={bot} />}
        </>
      )}
      <MessageBox
        conversation={conversation}
        field={field}
        placeholder={placeholderOf(conversation, {
          isUploading,
          needsFolder: place.needsFolder,
          hasQueue: queue.messages.length > 0,
          channelMode,
          dictation: speech.dictation.status,
          isShort: isPhone,
        })}
        sendKey={sendKey}
        disabled={isDisabled}
        onSend={handleSend}
        onEditLast={onEditLast}
        onStopDictation={speech.dictation.status === "listening" ? speech.dictation.stop : undefined}
      />
      <div className="ms-auto flex items-end gap-0.5">
        {/* Reserve space for the stop and send buttons, so that the controls beside them stay in place. */}
        <span className="size-button flex-none">
          {sending !== "starts" && !isLocked && (
            <IconButton
              icon={<Square className="size-3.5" />}
              label={translate("chat.stopTurn")}
              hint={translate("chat.stop")}
              size="large"
              onClick={onStop}
            />
          )}
        </span>
        {bot && <EffortControl bot={bot} disabled={bot.busy} />}
        <span className="flex min-w-[calc(var(--spacing-button)+0.25rem)] items-end justify-end gap-0.5">
          <SpeechButtons speech={speech} isOffered={!isDisabled && !hasDraft && sending !== "waits"} />
          {!hasDraft && !isDisabled && speech.dictation.status === "idle" && live && (
            <span className="relative flex">
              {live}
              {/* The button replaces "Send", so a second tap on "Send" must not start a call. */}
              {hasSent && <ClickShield delay="delay-1000" />}
            </span>
          )}
          {hasDraft && !isDisabled && (
            <IconButton
              icon={sending === "waits" ? <ListPlus /> : <ArrowUp />}
              label={translate(SEND_LABELS[sending])}
              hint={sendHint(sending, hasTouchKeyboard() ? undefined : sendKeyLabel(sendKey))}
              variant={sending === "waits" ? "raised" : "accent"}
              size="large"
              disabled={isUploading || isTranscribing}
              className="ms-1 rounded-md"
              onClick={() => {
                handleSend();
                setHasSent(true);
                field.current?.focus();
              }}
            />
          )}
        </span>
      </div>
    </div>
  );
}

const SEND_LABELS = {
  starts: "composer.send.message",
  steers: "composer.send.steer",
  waits: "composer.send.queue",
} as const;

function sendHint(sending: Conversation["sending"], key: string | undefined): string {
  if (sending === "steers") return translate("composer.send.steer");
  if (sending === "waits") return translate("composer.send.queueHint");
  return key ? `${translate("chat.send")} (${key})` : translate("chat.send");
}
