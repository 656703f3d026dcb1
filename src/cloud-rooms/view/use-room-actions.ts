import { reasonOf } from "@shared/errors/reason";
import { useState } from "react";
import { translate } from "@/lib/language/translate";
import { useAction } from "@/lib/local-api/use-action";
import { useStore } from "@/store";
import { fetchCloudRoomsApi, roomErrorProblem } from "../client/request";
import { cloudRooms } from "../client/store";
import type { LoadedRoom } from "./use-room";

interface RoomNotice {
  readonly tone: "accent" | "danger";
  readonly text: string;
}

interface RoomActionsOptions {
  /** The room's path in the rooms API. */
  readonly base: string;
  readonly roomId: string;
  /** The room's name. */
  readonly name: string;
  readonly userId: string;
  /** The bot in which the room lives. */
  readonly botName: string;
  readonly loaded: LoadedRoom;
}

/** What the user can do in a room, and the notice about the last action. */
export function useRoomActions({ base, roomId, name, userId, botName, loaded }: RoomActionsOptions) {
  const { record, newest, isGroupChat } = loaded;
  const { state, dispatch } = useStore();
  const [notice, setNotice] = useState<RoomNotice>();
  const stopping = useAction();
  const joining = useAction();
  const showError = (failure: unknown, fallback: string) =>
    setNotice({ tone: "danger", text: reasonOf(failure) || fallback });

  return {
    notice,
    closeNotice: () => setNotice(undefined),

    /** Rejects if the message was not sent. `replyTo` is the number of the message whose thread it belongs to. */
    async send(text: string, replyTo: number | null): Promise<void> {
      setNotice(undefined);
      try {
        const body = { text, reply_to: replyTo };
        const { paused } = await fetchCloudRoomsApi(`${base}/messages`, { method: "POST", body });
        if (paused === true) setNotice({ tone: "accent", text: translate("rooms.paused") });
      } catch (failure) {
        const isOff = roomErrorProblem(failure) === "disabled";
        const text = isOff
          ? translate("rooms.offFor", { names: botName })
          : reasonOf(failure) || translate("rooms.sendFailed");
        const { activeView, cloudRoom } = state();
        const isOpen = activeView === "room" && cloudRoom?.roomId === roomId;
        if (isOpen) setNotice({ tone: "danger", text });
        else dispatch({ type: "error", message: `#${name} · ${text}` }); // the user has left the room meanwhile
        throw failure;
      }
      await Promise.all([newest.reload(), isGroupChat && record.reload()]);
    },

    /** Stops the bot that is answering. */
    stop: () =>
      stopping.run(async () => {
        setNotice(undefined);
        await fetchCloudRoomsApi(`${base}/stop`, { method: "POST" }).catch((failure) =>
          showError(failure, translate("rooms.stopFailed")),
        );
        await Promise.all([record.reload(), newest.reload()]);
      }),
    isStopping: stopping.isRunning,

    join: () =>
      joining.run(async () => {
        if (!userId) return;
        setNotice(undefined);
        await fetchCloudRoomsApi(`${base}/people/${encodeURIComponent(userId)}`, { method: "PUT" }).catch((failure) =>
          showError(failure, translate("rooms.joinFailed")),
        );
        await Promise.all([cloudRooms.refresh(), record.reload()]);
      }),
    isJoining: joining.isRunning,
  };
}
