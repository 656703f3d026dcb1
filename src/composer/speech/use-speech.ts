import { type RefObject, useEffect, useRef } from "react";
import { isFrameCoveredByMode } from "@/lib/app-mode/mode-marker";
import { composeRequestText } from "@/lib/attachments/request-text";
import { addDraftAttachments, appendToDraft, editDraft, readDraft } from "@/lib/drafts/drafts";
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

/** Both ways to speak instead of typing. */
export interface Speech {
  readonly dictation: Dictation;
  readonly voiceMessage: VoiceMessageRecorder;
  /** The element that grows with the input level, through its `--mic-level` property. */
  readonly ring: RefObject<HTMLSpanElement | null>;
}

export function useSpeech(conversation: Conversation): Speech {
  const { draftId, isLocked, approvals } = conversation;
  const dispatch = useDispatch();
  const ring = useRef<HTMLSpanElement>(null);
  // Not a React state: it changes twenty times a second.
  const onLevel = (level: number) => ring.current?.style.setProperty("--mic-level", level.toFixed(2));

  const dictation = useDictation({
    resetKey: draftId,
    read: () => readDraft(draftId).text,
    write: (text) => editDraft(draftId, { text }),
    onLevel,
    onUntranscribed: (recording) => attachRecording(draftId, recordingFile(recording, "dictation")),
  });
  const voiceMessage = useVoiceMessage({
    resetKey: draftId,
    onLevel,
    onSend({ transcript, attachment }: VoiceMessage) {
      const text = voiceMessageText(transcript);
      sendVoiceMessage(
        { conversation, dispatch },
        { text, requestText: composeRequestText(text, attachment ? [attachment] : []) },
      );
    },
    onKeep({ transcript, attachment, recording }) {
      if (transcript) appendToDraft(draftId, transcript);
      if (attachment) addDraftAttachments(draftId, [attachment]);
      else attachRecording(draftId, recording);
    },
    onError: (message) => dispatch({ type: "error", message }),
  });
  useVoiceMessageKeys(voiceMessage, canRecordAudio() && !isLocked && approvals.length === 0);
  return { dictation, voiceMessage, ring };
}

/** Ctrl+Shift+D starts and sends a voice message from anywhere in the window; Escape discards it. */
function useVoiceMessageKeys({ state, start, finish, cancel }: VoiceMessageRecorder, isEnabled: boolean): void {
  useEffect(() => {
    if (!isEnabled) return undefined;
    function handleKey(event: KeyboardEvent) {
      if (isPageCovered() || isFrameCoveredByMode()) return;
      const isShortcut =
        (event.ctrlKey || event.metaKey) && event.shiftKey && !event.altKey && event.key.toLowerCase() === "d";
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
