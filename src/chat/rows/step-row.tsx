import { useMemo } from "react";
import { ConnectRequestCard } from "@/agent-requests";
import { computerSurface } from "@/lib/computer/place";
import type { ActivityMessage } from "@/lib/records/message";
import { toolPlace } from "@/lib/tools/tool-place";
import { useStore } from "@/store";
import { useChatThread } from "../chat-thread";
import { followUpsOf } from "../tools/follow-ups";
import { MemorySavedNote } from "../tools/memory-saved-note";
import { HtmlShow } from "../tools/show/html-show";
import type { HtmlShowContext } from "../tools/show/html-show-frame";
import { ToolActivityRow } from "../tools/tool-activity-row";
import { ReasoningBlock } from "./reasoning-block";
import { PeerExchangeChip, ThreadLinkChip } from "./thread-chips";

/** One activity of the bot: reasoning, a tool call or an exchange with another bot. */
export function StepRow({ message: { id, tool, comm, threadRef } }: { readonly message: ActivityMessage }) {
  const { botId, threadId, showsToolCalls, group } = useChatThread();
  const context = useMemo(
    (): HtmlShowContext =>
      group
        ? { kind: "group", groupId: group.id, threadId: group.threadId, member: { botId, threadId } }
        : { kind: "bot", botId, threadId },
    [botId, threadId, group],
  );
  const store = useStore();
  if (threadRef) return <ThreadLinkChip thread={threadRef} name={tool.name} />;
  if (comm) return <PeerExchangeChip exchange={comm} tool={tool} />;
  if (!showsToolCalls) {
    const { page, connectRequest, memoryFile } = followUpsOf(tool);
    if (page) return <HtmlShow page={page} context={context} />;
    if (connectRequest) return <ConnectRequestCard request={connectRequest} />;
    return memoryFile && <MemorySavedNote file={memoryFile} />;
  }
  if (tool.name === "reasoning") return <ReasoningBlock messageId={id} tool={tool} />;
  // Deliberately not subscribed: moving the thread to another computer must not re-render past steps.
  const bot = store.state().bots.find(({ id }) => id === botId);
  const task = bot?.tasks.find((candidate) => candidate.threadId === threadId);
  const place = bot && toolPlace(tool.name, computerSurface(bot, task));
  return <ToolActivityRow tool={tool} place={place} showContext={context} />;
}
