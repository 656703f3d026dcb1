import { useMemo } from "react";
import { baseName } from "@/lib/attachments/attachment-tags";
import type { MessageRef } from "@/lib/attachments/message-file";
import type { MessageAttachment } from "@/lib/records/message";
import { AttachmentsBlock } from "@/media";
import { collectMediaRefs } from "./linked-files";

export interface MessageAttachmentsProps {
  readonly text: string;
  readonly attachments?: readonly MessageAttachment[];
  readonly message: MessageRef;
  readonly eager?: boolean;
}

const NONE: readonly MessageAttachment[] = [];

/** A reply's attached images and the files that its text links to. */
export function MessageAttachments({ text, attachments = NONE, ...block }: MessageAttachmentsProps) {
  const files = useMemo(() => collectMediaRefs(text), [text]);
  const images = attachments.map(({ path }) => ({ path, name: baseName(path) }));
  return <AttachmentsBlock images={images} files={files} {...block} />;
}
