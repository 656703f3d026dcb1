import { ChevronRight, MessagesSquare } from "lucide-react";
import { translate } from "@/lib/language/translate";
import type { PeerExchange } from "@/lib/records/message";
import type { ToolCall } from "@/lib/records/tool-call";
import { BotAvatar } from "@/mascot";
import { useStore } from "@/store";
import { Chip, Tooltip } from "@/ui";
import { classNames } from "@/ui/class-names";
import { useChatThread } from "../chat-thread";

export interface ThreadLinkChipProps {
  readonly thread: { readonly botId: string; readonly threadId: string; readonly title: string };
  readonly name: string;
}

/** Links to the thread that a step refers to. */
export function ThreadLinkChip({ thread, name }: ThreadLinkChipProps) {
  const { state, revealThread } = useStore();
  const bot = state().bots.find(({ id }) => id === thread.botId);
  return (
    <Tooltip text={translate("chat.openThread", { title: thread.title })}>
      <Chip
        outlined
        icon={bot ? <BotAvatar bot={bot} size={16} state="happy" label="" /> : <MessagesSquare className="size-3.5" />}
        onClick={() => revealThread(thread)}
      >
        <span className="truncate text-ink">{name}</span>
        <ChevronRight className="size-3" />
      </Chip>
    </Tooltip>
  );
}

/** Links to the conversation that the bot had with another bot. Within that conversation, it is only a label. */
export function PeerExchangeChip({ exchange, tool }: { readonly exchange: PeerExchange; readonly tool: ToolCall }) {
  const { groupId, threadId, withBotId, withName, withColor } = exchange;
  const { group } = useChatThread();
  const store = useStore();
  const { bots, groups } = store.state();
  const peer = bots.find(({ id }) => id === withBotId) ?? { name: withName, color: withColor };
  const avatar = <BotAvatar bot={peer} size={16} state="happy" label="" />;
  if (group?.id === groupId) {
    return (
      <Chip outlined icon={avatar}>
        <span className={classNames("truncate", tool.ok === false ? "text-danger" : "text-ink")}>{tool.name}</span>
      </Chip>
    );
  }
  function openThread() {
    const target = groups.find(({ id }) => id === groupId);
    if (threadId && target?.tasks.some((task) => task.threadId === threadId)) store.selectThread({ threadId });
    else store.dispatch({ type: "select", id: groupId });
  }
  return (
    <Tooltip text={translate(group ? "room.openBot" : "chat.openConversationWith", { name: withName })}>
      <Chip outlined icon={avatar} onClick={openThread}>
        <span className="truncate text-ink">{tool.name}</span>
        <ChevronRight className="size-3" />
      </Chip>
    </Tooltip>
  );
}
