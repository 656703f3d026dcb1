import { FileText, X } from "lucide-react";
import type { RoutineAttachment } from "@/lib/records/routine";
import { IconButton } from "@/ui";

export interface AttachmentChipsProps {
  readonly attachments: readonly RoutineAttachment[];
  /** Adds a remove button to each chip. */
  readonly onRemove?: (id: string) => void;
}

export function AttachmentChips({ attachments, onRemove }: AttachmentChipsProps) {
  if (attachments.length === 0) return null;
  return (
    <ul className="flex flex-wrap gap-1.5">
      {attachments.map(({ id, name }) => (
        <li key={id} className="flex h-control max-w-65 items-center gap-1.5 rounded-md bg-raised pl-2 text-sm">
          <FileText className="size-3.5 text-ink-secondary" />
          <span className="min-w-0 truncate pr-2" title={name}>
            {name}
          </span>
          {onRemove && (
            <IconButton
              icon={<X className="size-3.5" />}
              label={`Remove ${name}`}
              className="-ml-2"
              onClick={() => onRemove(id)}
            />
          )}
        </li>
      ))}
    </ul>
  );
}
