import { Clock } from "lucide-react";
import { ConnectRequestCard } from "@/agent-requests";
import { translate } from "@/lib/language/translate";
import type { ToolCall } from "@/lib/records/tool-call";
import { Chip } from "@/ui";
import { followUpsOf } from "./follow-ups";
import { MemorySavedNote } from "./memory-saved-note";
import { ServicePreview } from "./preview/lazy-service-preview";
import { HtmlShow } from "./show/html-show";
import type { HtmlShowContext } from "./show/html-show-frame";
import { ToolScreenshot } from "./tool-screenshot";

export interface CallFollowUpsProps {
  readonly tool: ToolCall;
  readonly showContext?: HtmlShowContext;
}

/** The previews, cards and notes that a call produced. They are shown even while its row is collapsed. */
export function CallFollowUps({ tool, showContext }: CallFollowUpsProps) {
  const { page, connectRequest, memoryFile, isInBackground } = followUpsOf(tool);
  const { ok, input, preview, screen } = tool;
  if (!preview && !page && !connectRequest && !memoryFile && !isInBackground && !screen) return null;
  return (
    <div className="mt-1 mb-3 flex flex-col items-start gap-2">
      {/* The key reloads the preview when the call finishes. */}
      {preview && <ServicePreview key={String(ok)} {...preview} command={input} />}
      {page && showContext && <HtmlShow page={page} context={showContext} />}
      {connectRequest && <ConnectRequestCard request={connectRequest} />}
      {memoryFile && <MemorySavedNote file={memoryFile} />}
      {isInBackground && <BackgroundTaskNote />}
      {screen && <ToolScreenshot src={screen} />}
    </div>
  );
}

/** Notes that a call started a task that continues in the background. */
function BackgroundTaskNote() {
  return (
    <span data-testid="background-task" className="contents">
      <Chip outlined icon={<Clock className="size-3.5" />}>
        <span className="text-ink">{translate("toolDetail.background")}</span>
        <span className="truncate">{translate("toolDetail.backgroundHint")}</span>
      </Chip>
    </span>
  );
}
