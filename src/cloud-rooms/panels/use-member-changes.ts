import { reasonOf } from "@shared/errors/reason";
import { useState } from "react";
import { translate } from "@/lib/language/translate";
import { botsWithRoomsOff, type NamedBot } from "../dialog/rooms-off";
import type { RoomControls } from "../view/room-controls";

export interface MemberChanges {
  /** The id of the member, bot or thread that is being changed. */
  readonly busyId: string | undefined;
  readonly error: string;
  /** The bots that could not join because Rooms is off for them. */
  readonly lacking: readonly NamedBot[] | undefined;
  readonly clearLacking: () => void;
  /** Sends a request and reloads the room. Resolves with whether it succeeded. */
  readonly run: (id: string, request: () => Promise<unknown>) => Promise<boolean>;
}

/** Adds, renames and removes members, one at a time. */
export function useMemberChanges({ onChanged }: RoomControls): MemberChanges {
  const [busyId, setBusyId] = useState<string>();
  const [error, setError] = useState("");
  const [lacking, setLacking] = useState<readonly NamedBot[]>();
  async function run(id: string, request: () => Promise<unknown>) {
    setBusyId(id);
    setError("");
    setLacking(undefined);
    try {
      await request();
      await onChanged();
      return true;
    } catch (failure) {
      const off = botsWithRoomsOff(failure, []);
      if (off && off.length > 0) setLacking(off);
      else setError(reasonOf(failure) || translate("rooms.addFailed"));
      return false;
    } finally {
      setBusyId(undefined);
    }
  }
  return { busyId, error, lacking, clearLacking: () => setLacking(undefined), run };
}
