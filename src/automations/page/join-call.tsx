import { fetchLocalApi } from "@/lib/local-api/local-api";
import type { Action } from "@/lib/local-api/use-action";
import { useAppStore, useDispatch } from "@/store";
import { Button } from "@/ui";
import type { CalendarCall } from "../calendar/calendar-item";

export interface JoinCallProps {
  readonly call: CalendarCall;
  readonly onOpenRoom: (id: string) => void;
  readonly isBusy: boolean;
  readonly request: Action["run"];
}

/** Opens the chat of a call's bot or, for several bots, of the group that they meet in. */
export function JoinCall({ call, isBusy, request, onOpenRoom }: JoinCallProps) {
  const dispatch = useDispatch();
  const [botId, ...others] = call.botIds;
  const isKnown = useAppStore(({ bots }) => bots.some(({ id }) => id === botId));
  function joinRoom() {
    let groupId = "";
    const openGroupOfCall = async (attemptId: string) => {
      const path = `/api/calendar-calls/${encodeURIComponent(call.id)}/room`;
      const { group } = await fetchLocalApi<{ group: { readonly id: string } }>(path, { method: "POST", attemptId });
      dispatch({ type: "groupPatched", group });
      groupId = group.id;
    };
    return request(openGroupOfCall, () => onOpenRoom(groupId));
  }
  if (others.length > 0) {
    return (
      <Button variant="accent" disabled={isBusy} onClick={joinRoom}>
        Join group
      </Button>
    );
  }
  return (
    isKnown &&
    botId && (
      <Button variant="accent" onClick={() => onOpenRoom(botId)}>
        Join group
      </Button>
    )
  );
}
