import { stripVoiceMessageNote } from "@shared/voice/voice-message-note";
import { useState } from "react";
import { restorePasteMarks, withoutPasteMarks } from "@/lib/attachments/paste";
import type { KeptInput } from "@/lib/drafts/kept-input";
import type { TextMessage } from "@/lib/records/message";
import { useDispatch } from "@/store";
import { useChatThread } from "../chat-thread";
import { MessageEditBox } from "./message-edit-box";

export interface EditedMessageProps {
  readonly message: TextMessage;
  readonly version: KeptInput<string>;
  /** False for an edit that was left unfinished: its editor must not take the focus. */
  readonly isStartedNow: boolean;
}

/** A sent message's text for its editor, without what the app has added for the agent. */
export function editableText(sent: string): string {
  return withoutPasteMarks(stripVoiceMessageNote(sent)).trimEnd();
}

/** The inline editor for a user message. It stays open until the backend accepts the new version. */
export function EditedMessage({ message: { id, text: sent }, version, isStartedNow }: EditedMessageProps) {
  const { botId, threadId, startEdit } = useChatThread();
  const dispatch = useDispatch();
  const [isSending, setSending] = useState(false);
  function changeText(text: string) {
    if (!isStartedNow) startEdit(id); // otherwise the editor would close when its text equals the sent text again
    version.change(text);
  }
  function closeEditor() {
    version.discard();
    startEdit();
  }
  function sendVersion(edited: string) {
    const text = restorePasteMarks(edited, sent);
    setSending(true);
    const onError = () => setSending(false);
    dispatch({ type: "editMessage", botId, threadId, messageId: id, text, onSent: closeEditor, onError });
  }
  return (
    <div className="flex flex-col">
      <MessageEditBox
        text={version.value}
        takesFocus={isStartedNow}
        isSending={isSending}
        onChange={changeText}
        onCancel={closeEditor}
        onSubmit={sendVersion}
      />
    </div>
  );
}
