import type { RoomMessage } from "@shared/rooms/cloud-rooms";
import { useCallback, useRef, useState } from "react";
import { translate } from "@/lib/language/translate";
import { useIsPhoneLayout } from "@/lib/layout/layout-class";
import { phoneNav } from "@/lib/phone/phone-nav";
import { useDispatch } from "@/store";
import { Banner, Button } from "@/ui";
import { classNames } from "@/ui/class-names";
import { cloudRoomPath, roomErrorProblem } from "../client/request";
import { cloudRooms, useCloudRoomsStore } from "../client/store";
import { roomDraftId } from "../composer/room-draft-id";
import { RoomsOffNotice } from "../dialog/rooms-off";
import { roomSenderDisplay } from "../messages/room-senders";
import { RoomMembersPanel } from "../panels/members-panel";
import { RoomThreadPanel } from "../panels/thread-panel";
import { roomMemberBots } from "../people/room-bots";
import { useRoomParticipants } from "../people/room-participants";
import { RoomAnsweringBar } from "./answering-bar";
import { refuseFiles } from "./refuse-files";
import type { RoomControls } from "./room-controls";
import { RoomFailure } from "./room-failure";
import { RoomFooter } from "./room-footer";
import { RoomHeader } from "./room-header";
import { RoomMessages } from "./room-messages";
import { RoomSearchBar } from "./search-bar";
import { useNewReply } from "./use-new-reply";
import { useReadMark } from "./use-read-mark";
import { useRoom } from "./use-room";
import { useRoomActions } from "./use-room-actions";
import { useRoomSearch } from "./use-room-search";
import { useUnreadOnOpening } from "./use-unread-on-opening";

export interface CloudRoomViewProps {
  /** `thread` is the number of the message whose replies are open. */
  readonly target: { readonly projectId: string; readonly roomId: string; readonly thread: number | null };
}

/** The screen of a cloud room. Use the room's id as the React key, because the screen's state belongs to one room. */
export default function CloudRoomView({ target }: CloudRoomViewProps) {
  const { projectId, roomId, thread } = target;
  const base = cloudRoomPath(target);
  const dispatch = useDispatch();
  const loaded = useRoom(base);
  const { room, record, newest, messages, lastSeq, isAnswering } = loaded;
  const participants = useRoomParticipants(projectId, room?.members);
  const summary = useCloudRoomsStore(({ rooms }) => rooms.find(({ room_id }) => room_id === roomId));
  const search = useRoomSearch(messages, participants.targets);
  const [areMembersOpen, setMembersOpen] = useState(false);
  const atBottom = useRef(true);

  const { userId, bots } = participants;
  const ownMember = room?.members.find(({ user_id }) => user_id === userId);
  const isMember = ownMember !== undefined || summary !== undefined;
  const canPost = room !== undefined && isMember && room.archived_at === null && room.can_write;
  const name = room?.name ?? summary?.name ?? "";
  const botName = bots.find(({ id }) => id === projectId)?.name;
  const actions = useRoomActions({ base, thread, name, participants, botName: botName ?? name, loaded });
  const page = newest.loaded.value;
  const { readSeq, newFromSeq } = useUnreadOnOpening(page?.messages, summary, userId);
  const roomIds = { project_id: projectId, room_id: roomId };
  const newReply = useNewReply({ room: roomIds, newest: page, messages, readSeq, thread, userId });
  useReadMark(base, roomId, lastSeq, isMember);

  const openThread = useCallback(
    (seq: number | null) => {
      if (seq !== null) setMembersOpen(false);
      dispatch({ type: "openCloudRoom", target: { projectId, roomId, thread: seq } });
    },
    [dispatch, projectId, roomId],
  );
  function leaveRoom() {
    void cloudRooms.reload();
    dispatch({ type: "showChat" });
    phoneNav.openHome();
  }
  const goBack = useIsPhoneLayout() ? leaveRoom : undefined;
  // If the room was deleted, show the failure, because nobody can answer there any more. After any other failure, the
  // last loaded record stays on screen.
  const failure = record.loaded.status === "failed" ? record.loaded.error : undefined;
  if (failure && (!room || roomErrorProblem(failure) === "not-found")) {
    return (
      <RoomFailure
        error={failure}
        name={name}
        bot={{ id: projectId, name: botName ?? name }}
        draftIds={thread === null ? [roomDraftId(roomId)] : [roomDraftId(roomId), roomDraftId(roomId, thread)]}
        onRetry={record.reload}
        onBack={goBack}
      />
    );
  }
  const controls: RoomControls | undefined = room && {
    room,
    id: roomIds,
    base,
    participants,
    canPost,
    onChanged: async () => void (await Promise.all([record.reload(), cloudRooms.reload()])),
    onLeave: leaveRoom,
  };
  const isPanelOpen = controls !== undefined && (thread !== null || areMembersOpen);
  const answeredThread = room?.run.reply_to_seq ?? null;
  const answeringBar = (isElsewhere: boolean) =>
    room &&
    isAnswering && (
      <RoomAnsweringBar
        room={room}
        participants={participants}
        awaited={loaded.awaited}
        isElsewhere={isElsewhere}
        onOpenThread={
          answeredThread !== null && answeredThread !== thread ? () => openThread(answeredThread) : undefined
        }
        onStop={canPost ? actions.stop : undefined}
        isStopping={actions.isStopping}
      />
    );
  const offer = actions.outsiders.length > 0 && (
    <Button busy={actions.isAdding} onClick={actions.addOutsiders}>
      {translate("rooms.addToRoom")}
    </Button>
  );
  const senderName = (message: RoomMessage) =>
    roomSenderDisplay(message, participants.botOf(message.sender_session_id)?.name, undefined).name;
  const noticeBar = actions.notice && (
    <div className="mx-auto w-full max-w-184 px-4 pt-2">
      {actions.botsLackingRooms ? (
        <RoomsOffNotice
          bots={actions.botsLackingRooms}
          actionLabel={translate("rooms.turnOn")}
          onEnabled={actions.addOutsiders}
          onCancel={actions.closeNotice}
        />
      ) : (
        <Banner tone={actions.notice.tone} action={offer} onClose={actions.closeNotice}>
          {actions.notice.text}
        </Banner>
      )}
    </div>
  );
  return (
    <main className="relative flex h-full min-w-0 flex-1 flex-col [--line:var(--color-hairline)]" {...refuseFiles}>
      <RoomHeader
        controls={controls}
        name={name}
        bots={roomMemberBots(summary ?? { project_id: projectId }, bots)}
        isMember={isMember}
        isSearchOpen={search.isOpen}
        areMembersOpen={areMembersOpen}
        onSearch={() => {
          if (thread !== null) openThread(null);
          setMembersOpen(false); // in a narrow window, they would cover the search
          search.toggle();
        }}
        onMembers={() => {
          if (thread !== null) openThread(null);
          setMembersOpen(!areMembersOpen);
        }}
        onBack={goBack}
      />
      <div className="relative flex min-h-0 flex-1 phone:static">
        {/* In a narrow window, a panel covers the room, so Tab must skip it. */}
        <div className={classNames("flex min-w-0 flex-1 flex-col", isPanelOpen && "max-lg:invisible")}>
          {search.isOpen && (
            <RoomSearchBar
              roomName={name}
              hasOlder={loaded.older.hasMore}
              hasReplies={messages.some(({ reply_count }) => reply_count > 0)}
              {...search.bar}
            />
          )}
          <RoomMessages
            loaded={loaded}
            participants={participants}
            name={name}
            projectId={projectId}
            atBottomRef={atBottom}
            newFromSeq={newFromSeq}
            search={search.shown}
            onOpenThread={openThread}
          />
          {newReply && (
            <div className="mx-auto w-full max-w-184 px-4 pt-2">
              <Banner
                tone="accent"
                action={<Button onClick={() => openThread(newReply.thread)}>{translate("rooms.viewThread")}</Button>}
                onClose={newReply.forget}
              >
                {translate("rooms.newReply", { name: senderName(newReply.reply) })}
              </Banner>
            </div>
          )}
          {noticeBar}
          {answeringBar(answeredThread !== null)}
          <div className="composer-dock mx-auto w-full max-w-184 flex-none px-4 pt-2 pb-[max(env(safe-area-inset-bottom),1rem)]">
            <RoomFooter
              room={room}
              roomId={roomId}
              projectId={projectId}
              name={name}
              participants={participants}
              isMember={isMember}
              isJoining={actions.isJoining}
              onJoin={actions.join}
              sender={actions.message}
              onSend={() => {
                atBottom.current = true;
              }}
              isThreadOpen={thread !== null}
            />
          </div>
        </div>
        {controls && thread !== null && (
          <RoomThreadPanel
            key={thread}
            controls={controls}
            rootSeq={thread}
            sender={actions.reply}
            onClose={() => openThread(null)}
            status={
              <>
                {noticeBar}
                {answeredThread === thread && answeringBar(false)}
              </>
            }
          />
        )}
        {controls && thread === null && areMembersOpen && (
          <RoomMembersPanel controls={controls} onClose={() => setMembersOpen(false)} />
        )}
      </div>
    </main>
  );
}
