import { ChevronDown } from "lucide-react";
import { type ReactNode, useState } from "react";
import type { AttachedFile } from "@/lib/attachments/attachment-tags";
import type { MessageRef } from "@/lib/attachments/message-file";
import { translate } from "@/lib/language/translate";
import { Chip, FileName } from "@/ui";
import { classNames } from "@/ui/class-names";
import { type AttachmentEntry, attachmentEntries } from "./attachment-entries";
import { type MessageFile, SavedFileChip } from "./files/saved-file-chip";
import { ImageViewer } from "./images/lazy-image-viewer";
import { MessageImage } from "./images/message-image";
import { AudioPlayer } from "./recordings/audio-player";
import { MessageVideo } from "./videos/message-video";
import { VideoPlayer } from "./videos/video-player";

export interface AttachmentsBlockProps {
  readonly images: readonly AttachedFile[];
  readonly files: readonly MessageFile[];
  readonly message?: MessageRef;
  /** Disables lazy loading of its images. */
  readonly eager?: boolean;
  /** Aligns the block to the right, as for a user message. */
  readonly atEnd?: boolean;
}

const SHOWN_AT_FIRST = 4;

/** A message's images, audio, videos and files. */
export function AttachmentsBlock({ images, files, message, eager, atEnd = false }: AttachmentsBlockProps) {
  const [isUnfolded, setUnfolded] = useState(false);
  const [openedPath, setOpenedPath] = useState<string>();
  const entries = attachmentEntries(images, files, message);
  if (entries.length === 0) return null;

  const column = classNames("flex max-w-full flex-col gap-2", atEnd ? "items-end self-end" : "items-start");
  if (entries.every(({ kind }) => kind === "audio" || kind === "uploaded-video")) {
    return (
      <div className={classNames(column, "w-90")}>
        {entries.map((entry) => (
          <Visual key={entry.path} entry={entry} message={message} onOpen={setOpenedPath} />
        ))}
      </div>
    );
  }

  const shown = isUnfolded ? entries : entries.slice(0, SHOWN_AT_FIRST);
  const visuals = shown.filter(({ kind }) => kind !== "file");
  const pictures = entries.filter((entry) => entry.kind === "image");
  const opened = pictures.find(({ path }) => path === openedPath);
  const count = entries.length;
  return (
    <section
      aria-label={count === 1 ? translate("attach.gallerySingle") : translate("attach.galleryCount", { count })}
      className={column}
    >
      {count > 1 && (
        <p aria-hidden className="-mb-0.5 flex gap-1.5 px-0.5 text-ink-secondary text-xs">
          <span className="font-medium">{translate("attach.gallery")}</span>
          {count}
        </p>
      )}
      {visuals.length > 0 && (
        <div className="grid w-90 max-w-full grid-cols-2 items-start gap-x-2 gap-y-3">
          {visuals.map((entry) => (
            <div
              key={entry.path}
              className={entry.kind !== "image" || visuals.length === 1 ? "col-span-full" : "min-w-0"}
            >
              <Visual entry={entry} message={message} eager={eager} onOpen={setOpenedPath} />
            </div>
          ))}
        </div>
      )}
      {visuals.length < shown.length && (
        <div className={classNames("flex max-w-full flex-wrap items-start gap-2", atEnd && "justify-end")}>
          {shown.map(
            (entry) => entry.kind === "file" && <SavedFileChip key={entry.path} file={entry.file} message={message} />,
          )}
        </div>
      )}
      {count > SHOWN_AT_FIRST && (
        <Chip
          icon={<ChevronDown className={classNames("size-3 transition-transform", isUnfolded && "rotate-180")} />}
          aria-expanded={isUnfolded}
          onClick={() => setUnfolded(!isUnfolded)}
        >
          {isUnfolded ? translate("attach.showLess") : translate("attach.showMore", { count: count - SHOWN_AT_FIRST })}
        </Chip>
      )}
      {opened && (
        <ImageViewer
          image={opened.image}
          images={pictures.map(({ image }) => image)}
          onClose={() => setOpenedPath(undefined)}
        />
      )}
    </section>
  );
}

interface VisualProps {
  readonly entry: AttachmentEntry;
  readonly message?: MessageRef;
  readonly eager?: boolean;
  readonly onOpen: (path: string) => void;
}

function Visual({ entry, message, eager, onOpen }: VisualProps): ReactNode {
  switch (entry.kind) {
    case "image":
      return (
        <figure>
          <MessageImage image={entry.image} eager={eager} onPreview={() => onOpen(entry.path)} />
          <figcaption className="flex items-baseline justify-between gap-2 px-0.5 pt-1 text-sm">
            <FileName name={entry.image.name} />
            <span className="text-ink-secondary text-xs">{translate("attach.image")}</span>
          </figcaption>
        </figure>
      );
    case "audio":
      return <AudioPlayer src={entry.src} file={entry.file} message={message} />;
    case "uploaded-video":
      return <VideoPlayer src={entry.src} file={entry.file} message={message} />;
    case "video":
      return <MessageVideo file={entry.file} message={entry.message} />;
    case "file":
      return null;
  }
}
