import { ChevronRight, MessagesSquare } from "lucide-react";
import { translate } from "@/lib/language/translate";
import type { PeerExchange } from "@/lib/records/message";
import { BotAvatar } from "@/mascot";
import { useDispatch, useStore } from "@/store";
import { Chip, Tooltip } from "@/ui";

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

/** Links to the bot's conversation with another bot. */
export function PeerExchangeChip({ exchange, name }: { readonly exchange: PeerExchange; readonly name: string }) {
  const { groupId, withBotId, withName, withColor } = exchange;
  const dispatch = useDispatch();
  const { state } = useStore();
  const peer = state().bots.find(({ id }) => id === withBotId) ?? { name: withName, color: withColor };
  return (
    <Tooltip text={translate("chat.openConversationWith", { name: withName })}>
      <Chip
        outlined
        icon={<BotAvatar bot={peer} size={16} state="happy" label="" />}
        onClick={() => dispatch({ type: "select", id: groupId })}
      >
        <span className="truncate text-ink">{name}</span>
        <ChevronRight className="size-3" />
      </Chip>
    </Tooltip>
  );
}
