import { reasonOf } from "@shared/errors/reason";
import { useCallback, useEffect, useRef, useState } from "react";
import { translate } from "@/lib/language/translate";
import { useIsPhoneLayout } from "@/lib/layout/layout-class";
import { useAction } from "@/lib/local-api/use-action";
import { phoneNav } from "@/lib/phone/phone-nav";
import { useDispatch } from "@/store";
import { Banner, Button, Spinner } from "@/ui";
import { rememberMyRoomName } from "../client/my-room-name";
import { cloudRoomPath, fetchCloudRoomsApi, roomErrorProblem } from "../client/request";
import { cloudRooms, useCloudRoomsStore } from "../client/store";
import { RoomComposer } from "../composer/room-composer";
import { RoomMessageList } from "../messages/message-list";
import { RoomMembersPanel } from "../panels/members-panel";
import { RoomThreadPanel } from "../panels/thread-panel";
import { useRoomParticipants } from "../people/room-participants";
import { RoomAnsweringBar } from "./answering-bar";
import type { RoomControls } from "./room-controls";
import { RoomFailure } from "./room-failure";
import { RoomHeader } from "./room-header";
import { RoomEmptyState, RoomIntro, roomComposerHint } from "./room-intro";
import { RoomSearchBar } from "./search-bar";
import { useNewFromSeq } from "./use-new-from-seq";
import { useReadMark } from "./use-read-mark";
import { useRoom } from "./use-room";
import { useRoomSearch } from "./use-room-search";

export interface CloudRoomViewProps {
  /** `thread` is the number of the message whose replies are open. */
  readonly target: { readonly projectId: string; readonly roomId: string; readonly thread: number | null };
}

interface RoomNotice {
  readonly tone: "accent" | "danger";
  readonly text: string;
}

/** The screen of a cloud room. Key it by room. */
export default function CloudRoomView({ target }: CloudRoomViewProps) {
  const { projectId, roomId, thread } = target;
  const base = cloudRoomPath(target);
  const dispatch = useDispatch();
  const { room, record, newest, older, messages, lastSeq, isGroupChat, isAnswering } = useRoom(base);
  const participants = useRoomParticipants(projectId, room?.members);
  const summary = useCloudRoomsStore(({ rooms }) => rooms.find(({ room_id }) => room_id === roomId));
  const search = useRoomSearch(messages);
  const [areMembersOpen, setMembersOpen] = useState(false);
  const [notice, setNotice] = useState<RoomNotice>();
  const atBottom = useRef(true);
  const stopping = useAction();
  const joining = useAction();

  const { userId, bots } = participants;
  const ownMember = room?.members.find(({ user_id }) => user_id === userId);
  const isMember = ownMember !== undefined || summary !== undefined;
  const canPost = room !== undefined && isMember && room.archived_at === null && room.can_write;
  const name = room?.name ?? summary?.name ?? "";
  const botName = bots.find(({ id }) => id === projectId)?.name;
  const newFromSeq = useNewFromSeq(newest.data?.messages, summary?.unread ?? 0, userId);
  useReadMark(base, roomId, lastSeq, isMember);
  useEffect(() => rememberMyRoomName(ownMember?.label, userId), [ownMember?.label, userId]);

  const openThread = useCallback(
    (seq: number | null) => {
      if (seq !== null) setMembersOpen(false);
      dispatch({ type: "openCloudRoom", target: { projectId, roomId, thread: seq } });
    },
    [dispatch, projectId, roomId],
  );
  function leave() {
    void cloudRooms.refresh();
    dispatch({ type: "showChat" });
    phoneNav.openHome();
  }
  const showError = (failure: unknown, fallback: string) =>
    setNotice({ tone: "danger", text: reasonOf(failure) || fallback });

  async function send(text: string, replyTo: number | null) {
    setNotice(undefined);
    try {
      const body = { text, reply_to: replyTo };
      const { paused } = await fetchCloudRoomsApi(`${base}/messages`, { method: "POST", body });
      if (paused === true) setNotice({ tone: "accent", text: translate("rooms.paused") });
    } catch (failure) {
      if (roomErrorProblem(failure) === "disabled") {
        setNotice({ tone: "danger", text: translate("rooms.offFor", { names: botName ?? name }) });
      } else showError(failure, translate("rooms.sendFailed"));
      throw failure;
    }
    await Promise.all([newest.reload(), isGroupChat && record.reload()]);
  }
  const stop = () =>
    stopping.run(async () => {
      setNotice(undefined);
      await fetchCloudRoomsApi(`${base}/stop`, { method: "POST" }).catch((failure) =>
        showError(failure, translate("rooms.stopFailed")),
      );
      await Promise.all([record.reload(), newest.reload()]);
    });
  const join = () =>
    joining.run(async () => {
      if (!userId) return;
      setNotice(undefined);
      await fetchCloudRoomsApi(`${base}/people/${encodeURIComponent(userId)}`, { method: "PUT" }).catch((failure) =>
        showError(failure, translate("rooms.joinFailed")),
      );
      await Promise.all([cloudRooms.refresh(), record.reload()]);
    });

  const goBack = useIsPhoneLayout() ? leave : undefined;
  // Other failures keep the known record on screen, but nobody will ever answer in a room that is gone.
  if (record.error && (!room || roomErrorProblem(record.error) === "not-found")) {
    return (
      <RoomFailure
        error={record.error}
        name={name}
        bot={{ id: projectId, name: botName ?? name }}
        onRetry={record.reload}
        onBack={goBack}
      />
    );
  }
  const controls: RoomControls | undefined = room && {
    room,
    id: { project_id: projectId, room_id: roomId },
    base,
    participants,
    canPost,
    onChanged: async () => void (await Promise.all([record.reload(), cloudRooms.refresh()])),
    onLeave: leave,
  };
  const answeredThread = room?.run.reply_to_seq ?? null;
  const answeringBar = (isElsewhere: boolean) =>
    room &&
    isAnswering && (
      <RoomAnsweringBar
        room={room}
        participants={participants}
        isElsewhere={isElsewhere}
        onOpenThread={
          answeredThread !== null && answeredThread !== thread ? () => openThread(answeredThread) : undefined
        }
        onStop={canPost ? stop : undefined}
        isStopping={stopping.isRunning}
      />
    );
  const noticeBar = notice && (
    <div className="mx-auto w-full max-w-184 px-4 pt-2">
      <Banner tone={notice.tone} onClose={() => setNotice(undefined)}>
        {notice.text}
      </Banner>
    </div>
  );
  return (
    <main className="relative flex h-full min-w-0 flex-1 flex-col [--line:var(--color-hairline)]">
      <RoomHeader
        controls={controls}
        name={name}
        isMember={isMember}
        isSearchOpen={search.isOpen}
        areMembersOpen={areMembersOpen}
        onSearch={() => {
          if (thread !== null) openThread(null);
          search.toggle();
        }}
        onMembers={() => {
          if (thread !== null) openThread(null);
          setMembersOpen(!areMembersOpen);
        }}
        onBack={goBack}
      />
      <div className="relative flex min-h-0 flex-1 phone:static">
        <div className="flex min-w-0 flex-1 flex-col">
          {search.isOpen && <RoomSearchBar roomName={name} {...search.bar} />}
          {renderMessages()}
          {noticeBar}
          {answeringBar(answeredThread !== null)}
          <div className="mx-auto w-full max-w-184 flex-none px-4 pt-2 pb-[max(env(safe-area-inset-bottom),1rem)]">
            {renderFooter()}
          </div>
        </div>
        {controls && thread !== null && (
          <RoomThreadPanel
            key={thread}
            controls={controls}
            rootSeq={thread}
            onSend={(text) => send(text, thread)}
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

  function renderMessages() {
    // The record says how messages look. Without it, they would change their layout, and the list its position.
    if (!newest.data || !room) {
      if (!newest.error || newest.data) return <Spinner label={translate("rooms.loadingOlder")} className="m-auto" />;
      return (
        <div className="m-auto grid justify-items-center gap-3 p-6 text-center text-ink-secondary">
          {translate("rooms.messagesLoadError")}
          <Button onClick={() => void newest.reload()}>{translate("rooms.retry")}</Button>
        </div>
      );
    }
    return (
      <RoomMessageList
        messages={messages}
        participants={participants}
        atBottomRef={atBottom}
        above={older.hasMore ? <OlderControl {...older} /> : renderIntro()}
        isBubbles={isGroupChat}
        newFromSeq={newFromSeq}
        search={search.shown}
        onOpenThread={openThread}
      />
    );
  }

  function renderIntro() {
    if (!room) return null;
    if (!isGroupChat) return (messages[0]?.seq ?? 1) === 1 && <RoomIntro name={name} botName={botName} />;
    if (messages.length > 0) return null;
    const seated = bots.filter(({ id }) => room.members.some(({ project_id }) => project_id === id));
    const host = bots.filter(({ id }) => id === projectId);
    return <RoomEmptyState name={name} bots={seated.length > 0 ? seated : host} hint={roomComposerHint(room)} />;
  }

  function renderFooter() {
    const note = (text: string) => <p className="py-2 text-center text-ink-secondary">{text}</p>;
    if (room?.archived_at) return note(translate("rooms.archivedNotice"));
    if (room && !isMember) {
      return (
        <div className="flex items-center gap-3 rounded-xl bg-card p-3.5 inset-ring inset-ring-hairline">
          <p className="min-w-0 flex-1 truncate text-ink-secondary">{translate("rooms.viewing", { name })}</p>
          <Button size="large" variant="accent" busy={joining.isRunning} onClick={join}>
            {translate("rooms.joinRoom")}
          </Button>
        </div>
      );
    }
    if (room && !room.can_write) return note(translate("rooms.readOnly"));
    const hint = room && isGroupChat ? ` · ${roomComposerHint(room)}` : "";
    return (
      <RoomComposer
        draftId={`cloud-room:${roomId}`}
        placeholder={translate("rooms.messageRoom", { name }) + hint}
        roomName={name}
        projectId={projectId}
        participants={participants}
        onSend={(text) => {
          atBottom.current = true;
          return send(text, null);
        }}
      />
    );
  }
}

interface OlderControlProps {
  readonly loading: boolean;
  readonly failed: boolean;
  readonly load: () => Promise<void>;
}

function OlderControl({ loading, failed, load }: OlderControlProps) {
  const label = loading ? "rooms.loadingOlder" : failed ? "rooms.loadOlderFailed" : "rooms.loadOlder";
  return (
    <div className="flex justify-center pt-4 pb-2">
      <Button variant="plain" disabled={loading} onClick={() => void load()}>
        {translate(label)}
      </Button>
    </div>
  );
}
