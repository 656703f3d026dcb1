import { type RefObject, useEffect, useLayoutEffect, useRef, useState } from "react";
import { isFrameCoveredByMode } from "@/lib/app-mode/mode-marker";
import { composeRequestText } from "@/lib/attachments/request-text";
import { botDraftId } from "@/lib/drafts/draft";
import { addDraftAttachments, appendToDraft, editDraft, readDraft } from "@/lib/drafts/drafts";
import { shortcutLetter } from "@/lib/keyboard/shortcut-letter";
import { hasOpenLayer, isPageCovered } from "@/lib/overlays/layers";
import { attachRecording, recordingFile } from "@/lib/voice/attach-recording";
import { canRecordAudio } from "@/lib/voice/microphones";
import { useDispatch } from "@/store";
import {
  type Dictation,
  useDictation,
  useVoiceMessage,
  type VoiceMessage,
  type VoiceMessageRecorder,
  voiceMessageText,
} from "@/voice";
import type { Conversation } from "../conversation";
import { sendVoiceMessage } from "../send/send-message";

/** Voice messages and dictation for the composer. */
export interface Speech {
  readonly dictation: Dictation;
  readonly voiceMessage: VoiceMessageRecorder;
  /** The element that grows with the input level, through its `--mic-level` property. */
  readonly ring: RefObject<HTMLSpanElement | null>;
}

export function useSpeech(conversation: Conversation): Speech {
  const { isLocked, approvals } = conversation;
  const { resetKey, place } = useSpeechDraft(conversation);
  const dispatch = useDispatch();
  const ring = useRef<HTMLSpanElement>(null);
  // Set the level directly on the element, because it changes twenty times a second.
  const onLevel = (level: number) => ring.current?.style.setProperty("--mic-level", level.toFixed(2));

  const dictation = useDictation({
    resetKey,
    read: () => readDraft(place.draftId).text,
    write: (text) => editDraft(place.draftId, { text }),
    onLevel,
    onUntranscribed: (recording) => attachRecording(place.draftId, recordingFile(recording, "dictation")),
  });
  const voiceMessage = useVoiceMessage({
    resetKey,
    onLevel,
    onSend({ transcript, attachment }: VoiceMessage) {
      const text = voiceMessageText(transcript);
      sendVoiceMessage(
        { conversation, dispatch },
        { text, requestText: composeRequestText(text, attachment ? [attachment] : []) },
      );
    },
    onKeep({ transcript, attachment, recording }) {
      if (transcript) appendToDraft(place.draftId, transcript);
      if (attachment) addDraftAttachments(place.draftId, [attachment]);
      else attachRecording(place.draftId, recording);
    },
    onError: (message) => dispatch({ type: "error", message }),
  });
  const canStart = canRecordAudio() && !isLocked && approvals.length === 0 && dictation.status === "idle";
  useVoiceMessageKeys(voiceMessage, canStart || voiceMessage.state !== "idle");
  return { dictation, voiceMessage, ring };
}

/**
 * The draft that receives the speech. A new thread may get its id while the user is speaking: the recording then
 * continues, and `place` identifies the thread's draft.
 */
function useSpeechDraft({ recipient, threadId, draftId }: Conversation) {
  const threadIds = recipient.kind === "bot" ? recipient.bot.tasks.map((task) => task.threadId) : [];
  const [shown, setShown] = useState({ draftId, resetKey: 0, place: { draftId }, threadIds });
  if (shown.draftId !== draftId) {
    const isCreated =
      recipient.kind === "bot" &&
      shown.draftId === botDraftId(recipient.bot.id, "") &&
      !shown.threadIds.includes(threadId);
    setShown(
      isCreated
        ? { ...shown, draftId, threadIds }
        : { draftId, resetKey: shown.resetKey + 1, place: { draftId }, threadIds },
    );
  }
  const { place } = shown;
  useLayoutEffect(() => {
    place.draftId = draftId;
  }, [place, draftId]);
  return shown;
}

/** Ctrl+Shift+D starts and sends a voice message from anywhere in the window; Escape discards it. */
function useVoiceMessageKeys({ state, start, finish, cancel }: VoiceMessageRecorder, isEnabled: boolean): void {
  useEffect(() => {
    if (!isEnabled) return undefined;
    function handleKey(event: KeyboardEvent) {
      if (isPageCovered() || isFrameCoveredByMode()) return;
      const isShortcut =
        (event.ctrlKey || event.metaKey) && event.shiftKey && !event.altKey && shortcutLetter(event) === "d";
      if (isShortcut && !event.repeat) (state === "idle" ? start : finish)();
      else if (event.key === "Escape" && !hasOpenLayer() && (state === "starting" || state === "recording")) cancel();
      else if (!isShortcut) return;
      event.preventDefault();
      event.stopPropagation();
    }
    addEventListener("keydown", handleKey, { capture: true });
    return () => removeEventListener("keydown", handleKey, { capture: true });
  });
}
