import type { ToolCall } from "@/lib/records/tool-call";
import { isBackgroundTaskPending } from "@/lib/tools/background-task";
import { type ConnectRequest, connectRequestOf } from "@/lib/tools/connect-request";
import { memoryFileWritten } from "@/lib/tools/memory-file";
import { type HtmlShowPage, htmlShowPageOf } from "./show/html-show-page";

/** The content that a tool call adds to the transcript besides its result. */
export interface FollowUps {
  readonly page?: HtmlShowPage;
  readonly connectRequest?: ConnectRequest;
  readonly memoryFile?: string;
  readonly isInBackground: boolean;
}

/** Cached because a thread has hundreds of calls, which remount as it scrolls. */
const known = new WeakMap<ToolCall, FollowUps>();

export function followUpsOf(tool: ToolCall): FollowUps {
  const found = known.get(tool) ?? {
    page: tool.ok ? htmlShowPageOf(tool) : undefined,
    connectRequest: connectRequestOf(tool),
    memoryFile: memoryFileWritten(tool),
    isInBackground: isBackgroundTaskPending(tool),
  };
  known.set(tool, found);
  return found;
}
