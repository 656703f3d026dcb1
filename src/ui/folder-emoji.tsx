import { Folder } from "lucide-react";

/** A thread folder's emoji, or a folder icon if it has none. */
export function FolderEmoji({ emoji, size = 13 }: { readonly emoji?: string; readonly size?: number }) {
  if (!emoji) return <Folder aria-hidden size={size} className="shrink-0 text-ink-secondary" />;
  return (
    <span
      aria-hidden
      className="inline-flex shrink-0 items-center justify-center leading-none"
      style={{ width: size, fontSize: size }}
    >
      {emoji}
    </span>
  );
}
