import { isGroupChatRoom, roomMessagesSchema } from "@shared/rooms/cloud-rooms";
import { type ReactNode, useMemo, useRef } from "react";
import { translate } from "@/lib/language/translate";
import { Button } from "@/ui";
import { UnsentText } from "@/ui/unsent-text";
import { usePolledRoomResource } from "../client/polled-resource";
import { ROOM_LIVE_POLL_MS } from "../client/polling";
import { RoomComposer } from "../composer/room-composer";
import { roomDraftId } from "../composer/room-draft-id";
import { LoadingMessages } from "../messages/loading-messages";
import { RoomMessageList } from "../messages/message-list";
import { RoomMessageRow, replyCountLabel } from "../messages/message-row";
import { firstRoomSenders, roomSenderDisplay } from "../messages/room-senders";
import { ROOM_MESSAGES_PAGE, useOlderRoomMessages } from "../view/older-messages";
import type { RoomControls } from "../view/room-controls";
import { OlderControl } from "../view/room-messages";
import type { RoomSender } from "../view/use-room-actions";
import { SidePanel } from "./side-panel";

export interface RoomThreadPanelProps {
  readonly controls: RoomControls;
  /** The number of the message to which the thread's messages reply. */
  readonly rootSeq: number;
  readonly sender: RoomSender;
  readonly onClose: () => void;
  /** Content that is rendered above the composer. */
  readonly status: ReactNode;
}

/**
 * The replies to one message. Use that message's number as the React key, because the panel's state belongs to one
 * thread.
 */
export function RoomThreadPanel({ controls, rootSeq, sender, onClose, status }: RoomThreadPanelProps) {
  const { base, room, id, participants, canPost } = controls;
  const thread = usePolledRoomResource(
    `${base}/messages?thread=${rootSeq}&limit=${ROOM_MESSAGES_PAGE}`,
    roomMessagesSchema,
    ROOM_LIVE_POLL_MS,
  );
  const atBottom = useRef(true);
  const messages = thread.loaded.value?.messages;
  const root = messages?.find(({ seq }) => seq === rootSeq);
  const older = useOlderRoomMessages(base, thread.loaded.value, rootSeq);
  const replies = useMemo(
    () => [...older.messages, ...(messages ?? []).filter(({ seq }) => seq !== rootSeq)],
    [older.messages, messages, rootSeq],
  );
  const repliers = firstRoomSenders(replies).map(
    (reply) => roomSenderDisplay(reply, participants.botOf(reply.sender_session_id)?.name, undefined).name,
  );
  const title = (
    <>
      {translate("rooms.thread")}
      <span className="truncate font-normal text-ink-secondary text-sm">#{room.name}</span>
      <span className="sr-only">{repliers.join(", ")}</span>
    </>
  );
  return (
    <SidePanel
      label={translate("rooms.thread")}
      title={title}
      closeLabel={translate("rooms.closeThread")}
      className="w-95"
      onClose={onClose}
    >
      {renderReplies()}
      {status}
      {!canPost && (
        <div className="px-4 py-2">
          <UnsentText draftId={roomDraftId(id.room_id, rootSeq)} />
        </div>
      )}
      {canPost && (root || thread.loaded.status === "loading") && (
        <div className="flex-none px-4 pt-2 pb-[max(env(safe-area-inset-bottom),1rem)]">
          <RoomComposer
            draftId={roomDraftId(id.room_id, rootSeq)}
            placeholder={translate("rooms.replyPlaceholder")}
            roomName={room.name}
            projectId={id.project_id}
            participants={participants}
            sender={{
              ...sender,
              send: (text, onSent) => sender.send(text, () => thread.reload().then(onSent)),
            }}
            onSend={() => {
              atBottom.current = true;
            }}
          />
        </div>
      )}
    </SidePanel>
  );

  function renderReplies() {
    if (root) {
      const above = (
        <>
          <div className="border-b pt-2 pb-3">
            <ul>
              <RoomMessageRow
                message={root}
                continuation={false}
                bot={participants.botOf(root.sender_session_id)}
                targets={participants.targets}
                isBubble={false}
                isOwn={false}
              />
            </ul>
            {replies.length > 0 && (
              <p className="mt-2 px-2 text-ink-secondary text-xs">
                {replyCountLabel(Math.max(root.reply_count, replies.length))} {/* older ones load on request */}
              </p>
            )}
          </div>
          {older.hasMore && <OlderControl {...older} />}
        </>
      );
      return (
        <RoomMessageList
          messages={replies}
          participants={participants}
          atBottomRef={atBottom}
          above={above}
          isBubbles={isGroupChatRoom(room)}
          hasDays={false}
        />
      );
    }
    if (thread.loaded.status === "loading") return <LoadingMessages />;
    return (
      <div className="m-auto grid justify-items-center gap-3 p-6 text-center text-ink-secondary">
        {translate("rooms.threadLoadError")}
        <Button onClick={() => void thread.reload()}>{translate("rooms.retry")}</Button>
      </div>
    );
  }
}
