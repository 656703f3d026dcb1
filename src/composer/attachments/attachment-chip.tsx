import { X } from "lucide-react";
import type { MouseEvent, ReactNode } from "react";
import type { DraftAttachment } from "@/lib/attachments/draft-attachment";
import { translate } from "@/lib/language/translate";
import { IconButton } from "@/ui";

export interface AttachmentChipProps {
  readonly kind: DraftAttachment["kind"];
  /** A 12 px icon (`size-3`). */
  readonly icon: ReactNode;
  readonly title: string;
  /** Short text beside the label, such as the file size. */
  readonly caption?: string;
  readonly onRemove: () => void;
  readonly children: ReactNode;
}

/** The card around one attachment: preview, type label and remove button. */
export function AttachmentChip({ kind, icon, title, caption, onRemove, children }: AttachmentChipProps) {
  function remove({ currentTarget, detail: clicksInARow }: MouseEvent) {
    const chip = currentTarget.closest("li");
    const neighbour = chip?.nextElementSibling ?? chip?.previousElementSibling;
    // After a click by keyboard (count 0), focus the next remove button: in the message box, a second Enter would send
    // the remaining attachments.
    if (clicksInARow === 0) neighbour?.querySelector<HTMLElement>(":scope > :last-child button")?.focus();
    onRemove();
  }
  return (
    <li
      title={title}
      className="group/chip relative grid w-43 flex-none grid-rows-[4rem_auto] gap-1.5 rounded-md bg-inset p-2 transition-opacity duration-fold starting:opacity-0"
    >
      <div className="min-w-0 overflow-hidden rounded-xs text-sm leading-4">{children}</div>
      <div className="flex min-w-0 items-center gap-1.25 font-medium text-2xs text-ink-secondary tracking-wide">
        <span className="flex-none text-ink-tertiary">{icon}</span>
        {translate(`composer.attachment.${kind}`)}
        <span className="min-w-0 flex-1 truncate text-end tracking-normal">{caption}</span>
      </div>
      <IconButton
        icon={<X className="size-3.5" />}
        label={translate(kind === "paste" ? "composer.attachment.removePaste" : "composer.attachment.removeFile")}
        onClick={remove}
        className="absolute! top-1 right-1 size-6 bg-card shadow-sm transition-opacity focus-visible:opacity-100 group-hover/chip:opacity-100 pointer-fine:opacity-0"
      />
    </li>
  );
}
