import { Paperclip } from "lucide-react";
import { useRef, useState } from "react";
import { attachFiles } from "@/lib/attachments/attach-files";
import type { DraftAttachment } from "@/lib/attachments/draft-attachment";
import { uploadImageAttachment } from "@/lib/attachments/image-attachment";
import type { RoutineAttachment } from "@/lib/records/routine";
import { countOf } from "@/lib/text/count-of";
import { Button, useFilePicker } from "@/ui";
import { AttachmentChips } from "./attachment-chips";
import { BotPicker, type BotPickerProps } from "./bot-picker";

const MAX_ATTACHMENTS = 20;

export function CallGuests({ bots, selected, onChange }: Pick<BotPickerProps, "bots" | "selected" | "onChange">) {
  return (
    <fieldset>
      <legend className="mb-1.5 font-medium">Add guests</legend>
      <BotPicker multiple bots={bots} selected={selected} onChange={onChange} />
      <p className="mt-1.5 text-ink-secondary text-sm">
        {selected.length === 0 ? "No bots" : countOf(selected.length, "bot")} invited to the call.
      </p>
    </fieldset>
  );
}

type Attachments = readonly RoutineAttachment[];

export interface CallAttachmentsProps {
  readonly attachments: Attachments;
  /** Whether several bots get the files. */
  readonly isShared: boolean;
  readonly onChange: (edit: (attachments: Attachments) => Attachments) => void;
  readonly onUploading: (isUploading: boolean) => void;
}

export function CallAttachments({ attachments, isShared, onChange, onUploading }: CallAttachmentsProps) {
  const [openPicker, picker] = useFilePicker((files) => void uploadFiles(files), { multiple: true });
  const uploads = useRef(0);
  const [notice, setNotice] = useState("");

  async function uploadFiles(files: readonly File[]) {
    onUploading(++uploads.current > 0);
    const images: DraftAttachment[] = [];
    try {
      const takeImage = async (file: File) => {
        const image = await uploadImageAttachment(file);
        if (image) images.push(image);
      };
      const attached = await attachFiles(files, { takeImage });
      const added = routineAttachmentsFromUploads([...images, ...attached.attachments]);
      onChange((current) => [...current, ...added].slice(0, MAX_ATTACHMENTS));
      const isFull = attachments.length + added.length > MAX_ATTACHMENTS;
      setNotice(attached.notice ?? (isFull ? `A call can have up to ${MAX_ATTACHMENTS} attachments.` : ""));
    } finally {
      onUploading(--uploads.current > 0);
    }
  }

  return (
    <div className="flex flex-col items-start gap-2">
      {picker}
      <Button icon={<Paperclip />} onClick={openPicker}>
        Add attachment
      </Button>
      <AttachmentChips
        attachments={attachments}
        onRemove={(id) => onChange((current) => current.filter((attachment) => attachment.id !== id))}
      />
      <p className="text-ink-secondary text-sm">
        {isShared
          ? "References will be shared in the group when the event starts."
          : "References stay with the event and are available when you join the group."}
      </p>
      {notice && (
        <p role="status" className="text-sm text-warning">
          {notice}
        </p>
      )}
    </div>
  );
}

/** Converts uploads to the attachments of an event. Omits pasted texts and notes, which belong to messages only. */
function routineAttachmentsFromUploads(uploads: readonly DraftAttachment[]): Attachments {
  return uploads.flatMap((upload) => {
    if (upload.kind !== "image" && upload.kind !== "file") return [];
    const { id, kind, name, path, size } = upload;
    return [{ id, kind, name, path, size }];
  });
}
