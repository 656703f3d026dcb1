import { onSessionsLoaded, onThreadRemoved, onThreadWaitingChange } from "../bots/bot-events";
import { type BotRecord, botIdOf } from "../bots/bot-record";
import { isRoomSeat } from "../bots/registry";
import { onTurnEnd } from "../turns/turn";
import { findRoomSeat, listRooms, onRoomsReplaced } from "./group-chat-list";
import { activeRoomThread } from "./group-chat-records";
import {
  emitGroupFrame,
  emitRoomMessages,
  emitTranscript,
  forgetRoomMessages,
  markFinishedReplyUnread,
  publishSeatActivity,
} from "./publish";
import { pollRunsEarly } from "./relay-runs";
import { emitReplacedGroupChats } from "./replaced-group-chats";
import { adoptListedSeats, loadRoomSeatHistories } from "./seats";

/** Loads the group chats and keeps the UI current. Returns a function that stops it. */
export function startGroupChats(): () => void {
  listRooms(); // marks the bots' seats before the bots are loaded
  const stops = [
    publishSeatActivity(),
    onThreadWaitingChange((_, sessionId) => {
      const room = isRoomSeat(sessionId) && findRoomSeat(sessionId)?.room;
      if (room) emitGroupFrame(room.id);
    }),
    onThreadRemoved((_, sessionId) => {
      const threadId = findRoomSeat(sessionId)?.thread.threadId;
      if (!threadId) return;
      forgetRoomMessages(threadId); // if the bot returns, its answers must be emitted again
      emitTranscript(threadId); // without the bot's answers and its open request, which would lock the message box
    }),
    onRoomsReplaced(emitReplacedGroupChats),
    onSessionsLoaded(loadMissedReplies),
    onTurnEnd(({ threadId }) => isRoomSeat(threadId) && pollRunsEarly()),
    onTurnEnd(({ threadId }, { ok }) => {
      const place = findRoomSeat(threadId);
      if (ok && place) markFinishedReplyUnread(place);
    }),
  ];
  return () => {
    for (const stop of stops) stop();
  };
}

/** Loads replies that the bot may have written in group chats while this page was closed. */
function loadMissedReplies(bot: BotRecord): void {
  adoptListedSeats(bot);
  for (const room of listRooms()) {
    const { threadId, seats } = activeRoomThread(room);
    if (seats[botIdOf(bot)]) void loadRoomSeatHistories(threadId).then(() => emitRoomMessages(threadId));
  }
}
