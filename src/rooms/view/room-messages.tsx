import type { RefObject } from "react";
import { translate } from "@/lib/language/translate";
import { Button } from "@/ui";
import { LoadingMessages } from "../messages/loading-messages";
import { RoomMessageList } from "../messages/message-list";
import type { RoomSearchState } from "../messages/room-search";
import type { RoomParticipants } from "../people/room-participants";
import { RoomIntro, roomComposerHint } from "./room-intro";
import type { LoadedRoom } from "./use-room";

export interface RoomMessagesProps {
  readonly loaded: LoadedRoom;
  readonly participants: RoomParticipants;
  readonly name: string;
  /** The id of the bot that the room belongs to. */
  readonly projectId: string;
  /** Whether the list is scrolled to its end. See `RoomMessageList`. */
  readonly atBottomRef: RefObject<boolean>;
  readonly newFromSeq: number | undefined;
  readonly search: RoomSearchState | undefined;
  /** Opens the thread of a message. Must be memoised. */
  readonly onOpenThread: (seq: number) => void;
}

/** A room's main conversation. Also renders its loading, error and empty states. */
export function RoomMessages({ loaded, name, projectId, ...list }: RoomMessagesProps) {
  const { room, newest, older, messages, isGroupChat } = loaded;
  const { bots } = list.participants;
  // Wait for the room's record too, because it determines the layout of the messages. Changing the layout later would
  // move the scroll position.
  if (!newest.loaded.value || !room) {
    if (newest.loaded.status !== "failed" || newest.loaded.value) return <LoadingMessages />;
    return (
      <div className="m-auto grid justify-items-center gap-3 p-6 text-center text-ink-secondary">
        {translate("rooms.messagesLoadError")}
        <Button onClick={() => void newest.reload()}>{translate("rooms.retry")}</Button>
      </div>
    );
  }
  const above = older.hasMore ? <OlderControl {...older} /> : renderIntro();
  return <RoomMessageList {...list} messages={messages} above={above} isBubbles={isGroupChat} />;

  function renderIntro() {
    if (!room) return null;
    const host = bots.filter(({ id }) => id === projectId);
    if (!isGroupChat) {
      if ((messages[0]?.seq ?? 1) !== 1) return null;
      const place = host[0] ? ` ${translate("rooms.introBot", { bot: host[0].name })}` : "";
      return <RoomIntro name={`#${name}`} bots={host} text={translate("rooms.intro", { name }) + place} />;
    }
    if (messages.length > 0) return null;
    const seated = bots.filter(({ id }) => room.members.some(({ project_id }) => project_id === id));
    return <RoomIntro name={name} bots={seated.length > 0 ? seated : host} text={roomComposerHint(room)} />;
  }
}

export interface OlderControlProps {
  readonly loading: boolean;
  readonly failed: boolean;
  readonly load: () => Promise<void>;
}

/** The button that loads a page of older messages. */
export function OlderControl({ loading, failed, load }: OlderControlProps) {
  const label = loading ? "rooms.loadingOlder" : failed ? "rooms.loadOlderFailed" : "rooms.loadOlder";
  return (
    <div className="flex justify-center pt-4 pb-2">
      <Button variant="plain" disabled={loading} onClick={() => void load()}>
        {translate(label)}
      </Button>
    </div>
  );
}
