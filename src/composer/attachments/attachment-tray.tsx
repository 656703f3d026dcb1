import { useLayoutEffect, useRef, useState } from "react";
import type { DraftAttachment } from "@/lib/attachments/draft-attachment";
import type { PasteAttachment } from "@/lib/attachments/paste";
import { type ImageRef, ImageViewer } from "@/media";
import { Banner } from "@/ui";
import { AttachmentItem } from "./attachment-item";

export interface AttachmentTrayProps {
  readonly attachments: readonly DraftAttachment[];
  /** What could not be attached, and why. */
  readonly notice: string | null;
  readonly onDismissNotice: () => void;
  readonly onRemove: (attachment: DraftAttachment) => void;
  /** Puts a pasted text into the message. */
  readonly onInsert: (paste: PasteAttachment) => void;
}

/** What goes with the message, above its text. */
export function AttachmentTray({ attachments, notice, onDismissNotice, onRemove, onInsert }: AttachmentTrayProps) {
  const [image, setImage] = useState<ImageRef>();
  const row = useRowFollowingAdded(attachments.length);
  return (
    <>
      {notice && (
        <div className="mb-1.5 max-h-[25dvh] overflow-y-auto">
          <Banner tone="warning" closeLabel="Dismiss" onClose={onDismissNotice}>
            {notice}
          </Banner>
        </div>
      )}
      {attachments.length > 0 && (
        <ul
          ref={row}
          aria-label="Attachments"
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

/** What is added at the end of a full row would be attached unseen. */
function useRowFollowingAdded(count: number) {
  const row = useRef<HTMLUListElement>(null);
  const countBefore = useRef(count);
  useLayoutEffect(() => {
    if (count > countBefore.current) row.current?.scrollTo({ left: row.current.scrollWidth });
    countBefore.current = count;
  }, [count]);
  return row;
}
