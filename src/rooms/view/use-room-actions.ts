import { ignored } from "@shared/errors/ignored";
import type { CloudRoomMember } from "@shared/rooms/cloud-rooms";
import { useState } from "react";
import { translate } from "@/lib/language/translate";
import { useAction } from "@/lib/local-api/use-action";
import { fetchCloudRoomsApi, roomErrorProblem } from "../client/request";
import { cloudRooms } from "../client/store";
import { botsWithRoomsOff, type NamedBot } from "../dialog/rooms-off";
import { roomMemberName } from "../people/member-name";
import { mentionedOutsiders, withMentions } from "../people/mention-targets";
import type { RoomParticipants } from "../people/room-participants";
import { joinRoom, roomActionOptions } from "../room-list/room-changes";
import { fetchRoom, type LoadedRoom } from "./use-room";

interface RoomActionsOptions {
  /** The room's path in the rooms API. */
  readonly base: string;
  /** The number of the message whose replies are open. */
  readonly thread: number | null;
  readonly name: string;
  readonly participants: RoomParticipants;
  /** The name of the bot that the room belongs to. */
  readonly botName: string;
  readonly loaded: LoadedRoom;
}

interface SentMessage {
  readonly text: string;
  /** The ids of the people and bots that were in the room. */
  readonly reached: readonly string[];
}

const NOTHING_SENT: SentMessage = { text: "", reached: [] };

/** The user's actions in a room, and the notice about the last one. */
export function useRoomActions({ base, thread, name, participants, botName, loaded }: RoomActionsOptions) {
  const { room, record, newest, isGroupChat } = loaded;
  const [isPaused, setPaused] = useState(false);
  /** The names of the bots whose answers the last Stop cancelled before they began. */
  const [skipped, setSkipped] = useState("");
  const [lastSent, setLastSent] = useState(NOTHING_SENT);
  /** The names of the bots that joined because the last message mentions them. They do not answer that message. */
  const [joinedBots, setJoinedBots] = useState<readonly string[]>([]);
  const [botsLackingRooms, setBotsLackingRooms] = useState<readonly NamedBot[]>();
  /**
   * The people and bots that the last message mentions, although they are not in the room. Derived on each render,
   * because the list of people may still be loading when the message is sent. Excludes those who received the message
   * and have left the room since.
   */
  const outsiders = mentionedOutsiders(lastSent.text, participants).filter(({ id }) => !lastSent.reached.includes(id));
  const messageFailed = roomActionOptions(name, "rooms.sendFailed");
  // The key keeps the pending state of a message if the user leaves the room and opens it again.
  const sending = useAction<true | undefined>({ key: `message ${base}`, ...messageFailed });
  const replying = useAction<true | undefined>({ key: `message ${base} ${thread}`, ...messageFailed });
  const stopping = useAction<readonly CloudRoomMember[]>(roomActionOptions(name, "rooms.stopFailed"));
  const joining = useAction(roomActionOptions(name, "rooms.joinFailed"));
  const adding = useAction(roomActionOptions(name, "rooms.addFailed"));
  const actions = [sending, replying, stopping, joining, adding];
  const error = actions.find((action) => action.error)?.error;

  function closeNotice() {
    setPaused(false);
    setSkipped("");
    setLastSent(NOTHING_SENT);
    setJoinedBots([]);
    setBotsLackingRooms(undefined);
    for (const action of actions) if (action.error) action.clearError();
  }
  const sendingState = ({ isRunning, run }: typeof sending, replyTo: number | null) => ({
    isSending: isRunning,
    /** Sends a message. `onSent` is awaited, and also called if the user has left the room. */
    send(typed: string, onSent: () => Promise<void> | void) {
      closeNotice();
      const text = withMentions(typed, participants);
      const present = participants.members.filter(({ deleted }) => !deleted);
      const reached = present.flatMap(
        ({ session_id, project_id, user_id }) => (session_id ? project_id : user_id) ?? [],
      );
      return run(
        async (attemptId) => {
          const body = { text, reply_to: replyTo, last_seq: newest.loaded.value?.last_seq };
          const request = { method: "POST", body, attemptId } as const;
          const { paused } = await fetchCloudRoomsApi(`${base}/messages`, request).catch(async (failure) => {
            const problem = roomErrorProblem(failure);
            if (problem === "not-found") await record.reload(); // the screen then says that the room is gone
            throw problem === "disabled" ? new Error(translate("rooms.offFor", { names: botName })) : failure;
          });
          await Promise.all([newest.reload(), isGroupChat && record.reload()]);
          await onSent();
          return paused === true || undefined;
        },
        (paused) => {
          setPaused(paused === true);
          setLastSent({ text, reached });
        },
      );
    },
  });
  const notices = [
    outsiders.length > 0 &&
      translate("rooms.notReached", { names: outsiders.map((outsider) => outsider.name).join(", ") }),
    joinedBots.length > 0 && translate("rooms.mentionAgain", { names: joinedBots.join(", ") }),
    isPaused && translate("rooms.paused"),
    skipped !== "" && translate("rooms.stoppedBefore", { names: skipped }),
  ];
  const text = notices.find((notice) => notice !== false);
  return {
    notice: error ? ({ tone: "danger", text: error } as const) : text && ({ tone: "accent", text } as const),
    closeNotice,
    outsiders,
    /** Adds the mentioned people and bots to the room. The people can then read the message. */
    addOutsiders() {
      setBotsLackingRooms(undefined);
      return adding.run(async () => {
        const requests = outsiders.map(({ kind, id }) =>
          kind === "bot"
            ? fetchCloudRoomsApi(`${base}/bots`, { method: "POST", body: { botId: id, roomName: name } })
            : fetchCloudRoomsApi(`${base}/people/${encodeURIComponent(id)}`, { method: "PUT" }),
        );
        const outcomes = await Promise.allSettled(requests);
        const bots = outsiders.filter(({ kind }) => kind === "bot");
        const joined = bots.filter((bot) => outcomes[outsiders.indexOf(bot)]?.status === "fulfilled");
        setJoinedBots((earlier) => [...earlier, ...joined.map((bot) => bot.name)]);
        await record.reload();
        const failed = outcomes.find((outcome) => outcome.status === "rejected");
        if (!failed) return;
        setBotsLackingRooms(botsWithRoomsOff(failed.reason, bots));
        throw failed.reason;
      });
    },
    /** The bots that could not be added because Rooms is off for them. */
    botsLackingRooms,
    isAdding: adding.isRunning,
    message: sendingState(sending, null),
    reply: sendingState(replying, thread),

    /** Stops the bot that is answering. */
    stop() {
      closeNotice();
      const { members = [], run } = room ?? {};
      return stopping.run(
        async () => {
          // Fetch the newest queue: this page may not know yet which bots answer a message that is being sent.
          const latest = fetchRoom(base).then((current) => current.room.run, ignored("the known queue is used"));
          await fetchCloudRoomsApi(`${base}/stop`, { method: "POST" }).finally(() =>
            Promise.all([record.reload(), newest.reload()]),
          );
          const queued = [run, await latest].flatMap((known) => known?.queued_session_ids ?? []);
          return members.filter(({ session_id: id }) => id !== undefined && queued.includes(id));
        },
        (cancelled) => setSkipped(cancelled.map(roomMemberName).join(", ")),
      );
    },
    isStopping: stopping.isRunning,

    join() {
      closeNotice();
      return joining.run(async () => {
        await joinRoom(base);
        await Promise.all([cloudRooms.reload(), record.reload()]);
      });
    },
    isJoining: joining.isRunning,
  };
}

/** Sends messages from one composer: that of the room or that of the open thread. */
export type RoomSender = ReturnType<typeof useRoomActions>["message"];
