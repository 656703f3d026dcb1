import { ChevronLeft, ChevronRight, Pencil } from "lucide-react";
import { useState } from "react";
import { extractAttachmentTags } from "@/lib/attachments/attachment-tags";
import { translate } from "@/lib/language/translate";
import type { ChatMessage, TextMessage } from "@/lib/records/message";
import { AttachmentsBlock } from "@/media";
import { useDispatch } from "@/store";
import { IconButton } from "@/ui";
import { MessageEditBox } from "./MessageEditBox";

export interface UserMessageProps {
  readonly message: TextMessage;
  readonly versions?: readonly ChatMessage[];
  readonly botId: string;
  readonly threadId: string;
  /** Only then can a question be asked anew, or another version of it be read. */
  readonly isIdle: boolean;
}

/** What the person wrote, with the way to write it anew and to its other versions. */
export function UserMessage({ message, versions, botId, threadId, isIdle }: UserMessageProps) {
  const dispatch = useDispatch();
  const [isEditing, setEditing] = useState(false);
  const messageId = message.id;
  const { display, images, files } = extractAttachmentTags(message.text);
  const isPlain = images.length + files.length === 0;

  if (isEditing && isIdle) {
    const submit = (text: string) => {
      setEditing(false);
      dispatch({ type: "editMessage", botId, messageId, text });
    };
    return <MessageEditBox text={message.text} onSubmit={submit} onCancel={() => setEditing(false)} />;
  }
  return (
    <div className="flex flex-col items-end gap-1">
      <AttachmentsBlock images={images} files={files} message={{ threadId, messageId }} atEnd />
      <div className="flex w-full items-center justify-end gap-1">
        {isIdle && isPlain && (
          <IconButton
            icon={<Pencil className="size-3.5" />}
            label={translate("chat.editMessage")}
            className="pointer-fine:opacity-0 transition-opacity focus-visible:opacity-100 group-hover/row:opacity-100"
            onClick={() => setEditing(true)}
          />
        )}
        {(display || isPlain) && (
          <p className="bubble-user wrap-break-word max-w-[min(35rem,82%)] whitespace-pre-wrap rounded-xl bg-bubble-user px-3.5 py-2 text-bubble-user-ink text-lg">
            {isPlain ? message.text : display}
          </p>
        )}
      </div>
      {versions && <Versions versions={versions} messageId={messageId} botId={botId} isIdle={isIdle} />}
    </div>
  );
}

interface VersionsProps {
  readonly versions: readonly ChatMessage[];
  readonly messageId: string;
  readonly botId: string;
  readonly isIdle: boolean;
}

function Versions({ versions, messageId, botId, isIdle }: VersionsProps) {
  const dispatch = useDispatch();
  const index = versions.findIndex(({ id }) => id === messageId);
  const [previous, next] = [versions[index - 1], versions[index + 1]];
  const show = (version: ChatMessage | undefined) =>
    version && dispatch({ type: "switchBranch", botId, messageId: version.id });
  return (
    <div className="flex items-center text-ink-secondary text-sm">
      <IconButton
        icon={<ChevronLeft className="size-3.5" />}
        label={translate("chat.previousVersion")}
        disabled={!previous || !isIdle}
        onClick={() => show(previous)}
      />
      <span className="fact">
        {index + 1}/{versions.length}
      </span>
      <IconButton
        icon={<ChevronRight className="size-3.5" />}
        label={translate("chat.nextVersion")}
        disabled={!next || !isIdle}
        onClick={() => show(next)}
      />
    </div>
  );
}
