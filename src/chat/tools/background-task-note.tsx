import { Clock } from "lucide-react";
import { translate } from "@/lib/language/translate";
import { Chip } from "@/ui";

/** Notes that a call started a task that continues in the background. */
export function BackgroundTaskNote() {
  return (
    <span data-testid="background-task" className="contents">
      <Chip outlined icon={<Clock className="size-3.5" />}>
        <span className="text-ink">{translate("toolDetail.background")}</span>
        <span className="truncate">{translate("toolDetail.backgroundHint")}</span>
      </Chip>
    </span>
  );
}
