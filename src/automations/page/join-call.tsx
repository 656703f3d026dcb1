import { fetchLocalApi } from "@/lib/local-api/local-api";
import { useAppStore, useDispatch } from "@/store";
import { Button } from "@/ui";
import type { CalendarCall } from "../calendar/calendar-item";

export interface JoinCallProps {
  readonly call: CalendarCall;
  readonly onOpenRoom: (id: string) => void;
  readonly isBusy: boolean;
  readonly request: (work: () => Promise<void>) => Promise<void>;
}

/** Opens the chat of a call's bot or, for several bots, of the group that they meet in. */
export function JoinCall({ call, isBusy, request, onOpenRoom }: JoinCallProps) {
  const dispatch = useDispatch();
  const [botId, ...others] = call.botIds;
  const isKnown = useAppStore(({ bots }) => bots.some(({ id }) => id === botId));
  function joinRoom() {
    return request(async () => {
      const { group } = await fetchLocalApi<{ group: { readonly id: string } }>(
        `/api/calendar-calls/${encodeURIComponent(call.id)}/room`,
        { method: "POST" },
      );
      dispatch({ type: "groupPatched", group });
      onOpenRoom(group.id);
    });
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
