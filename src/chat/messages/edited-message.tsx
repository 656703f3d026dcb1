import { useState } from "react";
import type { TextMessage } from "@/lib/records/message";
import { useDispatch } from "@/store";
import { useChatThread } from "../chat-thread";
import { MessageEditBox } from "./message-edit-box";

/** The inline editor for a user message. It stays open until the backend accepts the new version. */
export function EditedMessage({ message: { id, text } }: { readonly message: TextMessage }) {
  const { botId, threadId, startEdit } = useChatThread();
  const dispatch = useDispatch();
  const [isSending, setSending] = useState(false);
  const close = () => startEdit();
  function send(version: string) {
    setSending(true);
    const onError = () => setSending(false);
    dispatch({ type: "editMessage", botId, threadId, messageId: id, text: version, onSent: close, onError });
  }
  return (
    <div className="flex flex-col">
      <MessageEditBox text={text} isSending={isSending} onCancel={close} onSubmit={send} />
    </div>
  );
}
