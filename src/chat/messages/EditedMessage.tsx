import type { TextMessage } from "@/lib/records/message";
import { useChatThread } from "../chat-thread";
import { MessageEditBox } from "./MessageEditBox";

/** A question that the person is writing anew where it stands. */
export function EditedMessage({ message }: { readonly message: TextMessage }) {
  const { startEdit, editMessage } = useChatThread();
  return (
    <div className="flex flex-col">
      <MessageEditBox
        text={message.text}
        onCancel={() => startEdit()}
        onSubmit={(text) => editMessage(message.id, text)}
      />
    </div>
  );
}
