import { useState } from "react";
import { translate } from "@/lib/language/translate";
import { useNamedAction } from "@/lib/local-api/use-named-action";
import { botsWithRoomsOff, type NamedBot } from "../dialog/rooms-off";
import { roomActionOptions } from "../room-list/room-changes";
import type { RoomControls } from "../view/room-controls";

export interface MemberChanges {
  /** The id of the member, bot or thread that is being changed. */
  readonly busyId: string | undefined;
  readonly error: string;
  /** The bots that could not join because Rooms is off for them. */
  readonly lacking: readonly NamedBot[] | undefined;
  readonly clearLacking: () => void;
  /** Sends a request and reloads the room. `onDone` is called after a success, unless the panel was closed. */
  readonly run: (id: string, request: () => Promise<unknown>, onDone?: () => void) => Promise<void>;
}

/** Adds, renames and removes members, one at a time. */
export function useMemberChanges({ room, onChanged }: RoomControls): MemberChanges {
  const { running, error, clearError, run } = useNamedAction({
    ...roomActionOptions(room.name, "rooms.modeFailed"),
    fallbackError: translate("rooms.addFailed"),
  });
  const [lacking, setLacking] = useState<readonly NamedBot[]>();
  return {
    busyId: running,
    error: lacking ? "" : error,
    lacking,
    clearLacking() {
      setLacking(undefined);
      clearError();
    },
    run(id, request, onDone) {
      setLacking(undefined);
      const requestAndReload = async () => {
        await request().catch((failure) => {
          const off = botsWithRoomsOff(failure, []);
          if (off?.length) setLacking(off);
          throw failure;
        });
        await onChanged();
      };
      return run(id, requestAndReload, onDone);
    },
  };
}
