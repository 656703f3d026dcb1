import { Bookmark } from "lucide-react";
import { translate } from "@/lib/language/translate";
import { Chip } from "@/ui";

/** Notes that the bot wrote to a memory file, with a hint on how to undo that. */
export function MemorySavedNote({ file }: { readonly file: string }) {
  return (
    <span data-testid="memory-saved" className="contents">
      <Chip outlined icon={<Bookmark className="size-3.5" />}>
        <span className="text-ink">{translate("memoryNote.saved")}</span>·<span className="fact">{file}</span>
        <span className="truncate">{translate("memoryNote.forgetHint")}</span>
      </Chip>
    </span>
  );
}
