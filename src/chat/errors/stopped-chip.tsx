import { Square } from "lucide-react";
import { translate } from "@/lib/language/translate";
import { Chip } from "@/ui";
import { RetryButton } from "./turn-error-card";

/** Marks where the user stopped a turn. */
export function StoppedChip({ onRetry }: { readonly onRetry?: () => void }) {
  return (
    <div role="status" className="flex items-center gap-2">
      <Chip outlined icon={<Square className="size-2 fill-current" />}>
        {translate("chatView.stopped")}
      </Chip>
      {onRetry && <RetryButton onRetry={onRetry} />}
    </div>
  );
}
