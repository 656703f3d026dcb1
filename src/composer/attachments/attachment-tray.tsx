import { useLayoutEffect, useRef, useState } from "react";
import type { DraftAttachment } from "@/lib/attachments/draft-attachment";
import type { PasteAttachment } from "@/lib/attachments/paste";
import { translate } from "@/lib/language/translate";
import { type ImageRef, ImageViewer } from "@/media";
import { Banner } from "@/ui";
import { AttachmentItem } from "./attachment-item";

export interface AttachmentTrayProps {
  readonly attachments: readonly DraftAttachment[];
  /** Explains which files could not be attached, and why. */
  readonly notice: string | null;
  readonly onDismissNotice: () => void;
  readonly onRemove: (attachment: DraftAttachment) => void;
  /** Moves a pasted-text attachment into the message text. */
  readonly onInsert: (paste: PasteAttachment) => void;
}

/** The row of draft attachments above the message text. */
export function AttachmentTray({ attachments, notice, onDismissNotice, onRemove, onInsert }: AttachmentTrayProps) {
  const [image, setImage] = useState<ImageRef>();
  const row = useScrollToAdded(attachments.length);
  return (
    <>
      {notice && (
        <div className="mb-1.5 max-h-[25dvh] overflow-y-auto">
          <Banner tone="warning" closeLabel={translate("composer.failed.dismiss")} onClose={onDismissNotice}>
            {notice}
          </Banner>
        </div>
      )}
      {attachments.length > 0 && (
        <ul
          ref={row}
          aria-label={translate("attach.gallery")}
          className="flex gap-2 overflow-x-auto overscroll-x-contain px-0.5 pt-0.5 pb-2"
        >
          {attachments.map((attachment) => (
            <AttachmentItem
              key={attachment.id}
              attachment={attachment}
              onRemove={() => onRemove(attachment)}
              onInsert={onInsert}
              onPreview={setImage}
            />
          ))}
        </ul>
      )}
      {image && <ImageViewer image={image} onClose={() => setImage(undefined)} />}
    </>
  );
}

/** Scrolls the row to its end when an attachment is added, so that the new one is visible. Returns the row's ref. */
function useScrollToAdded(count: number) {
  const row = useRef<HTMLUListElement>(null);
  const countBefore = useRef(count);
  useLayoutEffect(() => {
    if (count > countBefore.current) row.current?.scrollTo({ left: row.current.scrollWidth });
    countBefore.current = count;
  }, [count]);
  return row;
}
