import { restorePasteMarks, withoutPromptMarks } from "@/lib/attachments/paste";
import type { KeptInput } from "@/lib/drafts/kept-input";
import { useAction } from "@/lib/local-api/use-action";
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
  return withoutPromptMarks(sent).trimEnd();
}

/** The inline editor for a user message. It stays open until the backend accepts the new version. */
export function EditedMessage({ message: { id, text: sent }, version, isStartedNow }: EditedMessageProps) {
  const { botId, threadId, startEdit } = useChatThread();
  const dispatch = useDispatch();
  // Sending can take as long as the computer needs to wake. The key keeps the editor locked if it remounts meanwhile.
  const { isRunning: isSending, run } = useAction({ key: `edit ${id}` });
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
    const edit = { type: "editMessage", botId, threadId, messageId: id, text } as const;
    // The store shows the error, also if the user has left the thread.
    const postEdit = () =>
      new Promise<boolean>((settle) => dispatch({ ...edit, onSent: () => settle(true), onError: () => settle(false) }));
    void run(async () => {
      if (await postEdit()) closeEditor();
    });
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
