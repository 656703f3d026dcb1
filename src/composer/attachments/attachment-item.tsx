import { Clipboard, File, Image, StickyNote } from "lucide-react";
import { attachmentUrl } from "@/lib/attachments/attachment-url";
import { formatBytes } from "@/lib/attachments/byte-size";
import { type DraftAttachment, isPendingImage } from "@/lib/attachments/draft-attachment";
import type { ImageAttachment, PendingImage } from "@/lib/attachments/image-attachment";
import type { NoteAttachment } from "@/lib/attachments/note";
import type { PasteAttachment } from "@/lib/attachments/paste";
import { useAvatarImage } from "@/lib/images/avatar-image";
import { translate } from "@/lib/language/translate";
import { lineCountLabel } from "@/lib/text/count-lines";
import type { ImageRef } from "@/media";
import { FileName, FileTypeIcon, Spinner } from "@/ui";
import { AttachmentChip } from "./attachment-chip";

export interface AttachmentItemProps {
  readonly attachment: DraftAttachment;
  readonly onRemove: () => void;
  /** Moves a pasted-text attachment into the message text. */
  readonly onInsert: (paste: PasteAttachment) => void;
  readonly onPreview: (image: ImageRef) => void;
}

export function AttachmentItem({ attachment, onRemove, onInsert, onPreview }: AttachmentItemProps) {
  switch (attachment.kind) {
    case "paste":
      return (
        <AttachmentChip
          kind="paste"
          icon={<Clipboard className="size-3" />}
          title={attachment.text.slice(0, 4000)}
          caption={`${lineCountLabel(attachment.lines)}, ${formatBytes(attachment.size)}`}
          onRemove={onRemove}
        >
          <Paste paste={attachment} onInsert={() => onInsert(attachment)} />
        </AttachmentChip>
      );
    case "image":
      return (
        <AttachmentChip
          kind="image"
          icon={<Image className="size-3" />}
          title={attachment.name}
          caption={
            isPendingImage(attachment) ? translate("composer.attachment.uploading") : formatBytes(attachment.size)
          }
          onRemove={onRemove}
        >
          <ImagePreview image={attachment} onPreview={onPreview} />
        </AttachmentChip>
      );
    case "note":
      return (
        <AttachmentChip
          kind="note"
          icon={<StickyNote className="size-3" />}
          title={[attachment.source, attachment.quote, attachment.comment].filter(Boolean).join("\n")}
          caption={attachment.source}
          onRemove={onRemove}
        >
          <Note note={attachment} />
        </AttachmentChip>
      );
    case "file":
      return (
        <AttachmentChip kind="file" icon={<File className="size-3" />} title={attachment.path} onRemove={onRemove}>
          <div className="flex h-full items-center gap-2.5">
            <FileTypeIcon name={attachment.name} className="size-6" />
            <div className="min-w-0">
              <FileName name={attachment.name} className="font-medium" />
              <p className="text-ink-secondary">{formatBytes(attachment.size)}</p>
            </div>
          </div>
        </AttachmentChip>
      );
  }
}

function Paste({ paste, onInsert }: { readonly paste: PasteAttachment; readonly onInsert: () => void }) {
  return (
    <div className="relative h-full">
      <p
        aria-hidden="true"
        className="mask-linear-180 mask-linear-from-45% h-full overflow-hidden whitespace-pre-wrap break-all font-mono text-2xs text-ink-secondary leading-3.25"
      >
        {paste.text.slice(0, 400)}
      </p>
      <button
        type="button"
        aria-label={translate("composer.attachment.insertAria")}
        onClick={onInsert}
        className="absolute inset-x-0 bottom-0 h-6 rounded-xs bg-card text-ink-secondary transition-opacity hover:text-ink focus-visible:opacity-100 group-hover/chip:opacity-100 pointer-fine:opacity-0"
      >
        {translate("composer.attachment.insert")}
      </button>
    </div>
  );
}

interface ImagePreviewProps {
  readonly image: ImageAttachment | PendingImage;
  readonly onPreview: (image: ImageRef) => void;
}

function ImagePreview({ image, onPreview }: ImagePreviewProps) {
  const { name, path } = image;
  const url = isPendingImage(image) ? image.previewUrl : attachmentUrl(path);
  const { src, error } = useAvatarImage(url);
  return (
    <button
      type="button"
      aria-label={translate("attach.previewAria", { name })}
      title={error}
      disabled={!src}
      onClick={() => onPreview({ src: url, name, saveName: name })}
      className="relative block size-full -outline-offset-2"
    >
      {src && <img src={src} alt="" draggable={false} className="checkerboard size-full rounded-xs object-cover" />}
      {error && <span className="text-danger">{error}</span>}
      {isPendingImage(image) && (
        <span className="absolute inset-0 grid place-items-center bg-scrim">
          <Spinner />
        </span>
      )}
    </button>
  );
}

function Note({ note: { quote, comment, imagePath } }: { readonly note: NoteAttachment }) {
  const { src } = useAvatarImage(imagePath ? attachmentUrl(imagePath) : "");
  return (
    <div className="flex gap-2">
      {src && <img src={src} alt="" className="checkerboard size-12 flex-none rounded-xs object-cover" />}
      <div className="min-w-0 flex-1">
        {quote?.trim() && (
          <blockquote className="mb-1 line-clamp-2 border-control border-s-2 ps-2 text-ink-secondary">
            {quote.trim()}
          </blockquote>
        )}
        <p className="line-clamp-3">{comment}</p>
      </div>
    </div>
  );
}
