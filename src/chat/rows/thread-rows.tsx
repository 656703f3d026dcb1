import { useState } from "react";
import { isOwnUserMessage } from "@/lib/conversation/peer-message";
import { isSteer, lastTurnMessage } from "@/lib/conversation/turn-reply";
import type { ChatMessage } from "@/lib/records/message";
import { useAppStore } from "@/store";
import type { TranscriptView } from "../column/transcript-column";
import { lastBotMessage } from "../last-messages";
import { useNewMessagesDivider } from "../new-messages/use-new-messages-divider";
import { anchorWithin, assignMarksToBlocks } from "./block-marks";
import { BlockRows } from "./block-rows";
import { createBlockCutter } from "./transcript-blocks";

export interface ThreadRowsProps {
  readonly threadId: string;
  /** Whether a turn is running. */
  readonly isBusy: boolean;
  /** Whether the last message is still being written. */
  readonly isStreaming: boolean;
  readonly transcript: readonly ChatMessage[];
  /** The user message that is being edited. */
  readonly editedId?: string;
  readonly view: TranscriptView;
}

/**
 * The rows of a thread, of a bot or a group chat. It needs a `ChatThreadContext` and a `TranscriptColumn` around it.
 */
export function ThreadRows({ threadId, isBusy, isStreaming, transcript, editedId, view }: ThreadRowsProps) {
  const { visible, before, isFollowing, focusedId } = view;
  const [cutBlocks] = useState(createBlockCutter);
  const blocks = cutBlocks(visible, before);
  const anchorId = anchorWithin(visible, transcript, useAnchor(isBusy, transcript, isFollowing));
  const routinePrompts = useRoutinePrompts(threadId);
  const isCovered = useAppStore(({ isChatCovered }) => isChatCovered);
  const thread = { threadId, busy: isBusy, isCovered, routinePrompts };
  const divider = useNewMessagesDivider(thread, transcript, isFollowing);
  const last = lastTurnMessage(transcript);
  const marks = assignMarksToBlocks(blocks, {
    anchorId,
    streamingId: isStreaming ? last?.id : undefined,
    lastAnswerId: lastBotMessage(transcript)?.id,
    lastId: last?.id,
    editedId,
    focusedId,
    [divider.isFading ? "formerlyNewId" : "newId"]: divider.id,
  });
  return blocks.map((block, index) => (
    <BlockRows
      key={block.key}
      block={block}
      marks={marks[index] ?? {}}
      beginsFar={!isFollowing && index < blocks.length - 1}
    />
  ));
}

function useRoutinePrompts(threadId: string): readonly string[] | undefined {
  return useAppStore(({ routines, routinesLoadState }) => {
    if (routinesLoadState === "loading") return undefined;
    const reporting = routines.filter(({ resultsThreadId }) => resultsThreadId === threadId);
    return reporting.map(({ prompt, name }) => prompt.trim() || name);
  });
}

/**
 * Returns the id of the user message that started the running turn; rows after it are not collapsed. The anchor
 * outlasts the turn until the user scrolls to the bottom, so that text does not collapse while it is being read.
 */
function useAnchor(isBusy: boolean, transcript: readonly ChatMessage[], isFollowing: boolean): string | undefined {
  const current = isBusy ? turnStartMessage(transcript)?.id : undefined;
  const [anchorId, setAnchorId] = useState(current);
  const isOver = current === undefined && isFollowing;
  if ((current !== undefined || isOver) && current !== anchorId) setAnchorId(current);
  return anchorId;
}

/** The user message that started the latest turn. Messages sent mid-turn do not count. */
export function turnStartMessage(transcript: readonly ChatMessage[]): ChatMessage | undefined {
  return transcript.findLast((message) => isOwnUserMessage(message) && !isSteer(message));
}
