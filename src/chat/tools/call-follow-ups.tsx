import { ConnectRequestCard } from "@/agent-requests";
import type { ToolCall } from "@/lib/records/tool-call";
import { BackgroundTaskNote } from "./background-task-note";
import { followUpsOf } from "./follow-ups";
import { MemorySavedNote } from "./memory-saved-note";
import { ServicePreview } from "./preview/service-preview";
import { type HtmlShowContext, HtmlShowFrame } from "./show/html-show-frame";
import { ToolScreenshot } from "./tool-screenshot";

export interface CallFollowUpsProps {
  readonly tool: ToolCall;
  readonly showContext?: HtmlShowContext;
}

/** What a call leaves in the thread whether or not its row is open. */
export function CallFollowUps({ tool, showContext }: CallFollowUpsProps) {
  const { page, connectRequest, memoryFile, isInBackground } = followUpsOf(tool);
  const { ok, output, screen } = tool;
  // A command that has said nothing yet serves nothing either.
  const preview = ok !== undefined || output ? tool.preview : undefined;
  if (!preview && !page && !connectRequest && !memoryFile && !isInBackground && !screen) return null;
  return (
    <div className="mt-1 mb-3 flex flex-col items-start gap-2">
      {/* The end of the call is worth another look. */}
      {preview && <ServicePreview key={String(ok)} {...preview} />}
      {page && showContext && <HtmlShowFrame page={page} context={showContext} />}
      {connectRequest && <ConnectRequestCard request={connectRequest} />}
      {memoryFile && <MemorySavedNote file={memoryFile} />}
      {isInBackground && <BackgroundTaskNote />}
      {screen && <ToolScreenshot src={screen} />}
    </div>
  );
}
