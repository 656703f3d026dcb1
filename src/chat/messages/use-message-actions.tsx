import { Check, Copy, GitBranch, Pencil, Pin, PinOff, RefreshCw, Reply } from "lucide-react";
import type { ReactNode } from "react";
import { isRemoteClient } from "@/lib/bridge/bridge";
import { isOwnUserMessage } from "@/lib/conversation/peer-message";
import { selectReply } from "@/lib/drafts/reply-target";
import { translate } from "@/lib/language/translate";
import type { TextMessage } from "@/lib/records/message";
import { useCloudRoomsEnabled } from "@/lib/rooms/cloud-rooms-switch";
import { useAppStore, useDispatch } from "@/store";
import { useCopy } from "@/ui";
import { useChatThread, useIsTurnOver } from "../chat-thread";
import { useBranchFromHere } from "./use-branch-from-here";
import { useRegenerate } from "./use-regenerate";

export interface MessageAction {
  readonly icon: ReactNode;
  readonly label: string;
  readonly hint?: string;
  readonly run: () => void;
}

export interface ActedMessage {
  readonly message: TextMessage;
  /** The text that the Copy action copies. */
  readonly text: string;
  /** True for a plain-text user message. */
  readonly isEditable: boolean;
  /** Whether this is the bot's last text message. */
  readonly isLastAnswer: boolean;
}

const COPIED_MS = 1200;

/** A message's actions. Those that are currently unavailable are undefined. */
export function useMessageActions({ message, text, isEditable, isLastAnswer }: ActedMessage) {
  const { botId, threadId, draftId, startEdit, group } = useChatThread();
  const dispatch = useDispatch();
  const { isCopied, copy } = useCopy(COPIED_MS);
  const branch = useBranchFromHere(message.id);
  const isTurnOver = useIsTurnOver();
  const regenerate = useRegenerate(isLastAnswer && isTurnOver);
  const pinnedId = useAppStore(({ bots, groups }) =>
    group
      ? groups.find(({ id }) => id === group.id)?.pinnedMessageId
      : bots.find(({ id }) => id === botId)?.tasks.find((task) => task.threadId === threadId)?.pinnedMessageId,
  );
  const isPinned = pinnedId === message.id;
  const isReadOnly = useCloudRoomsEnabled() && group !== undefined;
  const isRemote = isRemoteClient();
  const isReply = !isOwnUserMessage(message);
  const ifOffered = (isOffered: boolean, action: MessageAction) => (isOffered ? action : undefined);

  return {
    isCopied,
    isPinned,
    reply: ifOffered(!isReadOnly, {
      icon: <Reply />,
      label: translate("chat.replyToMessage"),
      hint: translate("chat.reply"),
      run: () => selectReply(draftId, message.id),
    }),
    copy: ifOffered(text.trim() !== "", {
      icon: isCopied ? <Check /> : <Copy />,
      label: translate("chat.copyMessage"),
      run: () => void copy(text),
    }),
    edit: ifOffered(isEditable && isTurnOver && !group, {
      icon: <Pencil />,
      label: translate("chat.editMessage"),
      run: () => startEdit(message.id),
    }),
    regenerate: regenerate && { icon: <RefreshCw />, label: translate("chat.regenerate"), run: regenerate },
    branch: ifOffered(isReply && !isRemote && !group, {
      icon: <GitBranch />,
      label: translate("chat.branch"),
      hint: translate("chat.branchHint"),
      run: branch,
    }),
    pin: ifOffered(!isRemote && !isReadOnly, {
      icon: isPinned ? <PinOff /> : <Pin />,
      label: translate(isPinned ? "chat.unpinMessage" : "chat.pinMessage"),
      hint: translate(isPinned ? "chat.unpinHint" : group ? "room.pinHint" : "chat.pinHint"),
      run() {
        const patch = { pinnedMessageId: isPinned ? "" : message.id };
        if (group) dispatch({ type: "patchGroup", groupId: group.id, patch });
        else dispatch({ type: "updateTask", botId, threadId, patch });
      },
    }),
  };
}
